// The pass that computes the projections of the navigation view.
#include "mpr/operations_clients.h"
#include "mpr/stack_volume.h"
#include "operation/mpr/navigation.h"

namespace NUV_image {
namespace {

class TgbSequenceThreadOperation {
 public:
  // Borrows both.
  TgbSequenceThreadOperation(TgbMPRNavigationControl& control, components::IObliqueOperations& operations)
      : control_(control), obliques_(control.GetObliques()), operations_(operations) {}

  // Every projection gets one level before any gets the next. They keep what they have when it ends early.
  bool Run() const {
    obliques_.SetDone(false);
    // That forgets a request to stop, also one that has come since this operation began.
    if (IsQueued(EngineMessage::kStop)) obliques_.RequestStop();
    const StackVolume stack(control_);
    control_.view().window = GreyWindow::Between(stack.values().minimum, stack.values().maximum);
    if (!operations_.SetVolume(stack.description())) return false;

    for (std::int32_t level = 0; level <= TgbObliqueBuffer::kFinalLevel; ++level) {
      for (std::int32_t index = 0; index < obliques_.Count() && !obliques_.IsStopRequested(); ++index) {
        if (!Refine(index, level, stack.description().is_signed)) return false;
        if (level == 0 && index == 0) control_.RequestUpdate();
      }
    }
    obliques_.SetDone(true);
    return true;
  }

 private:
  bool Refine(std::int32_t index, std::int32_t level, bool is_signed) const {
    TgbObliqueBuffer& buffer = *obliques_.At(index);
    buffer.angle = index * control_.GetAngleStep();
    if (!operations_.SetPlane(control_.GetProjection(buffer.angle))) return false;
    std::uint16_t* output = buffer.plane.Resize({operations_.GetWidth(), operations_.GetHeight()}, is_signed);
    const bool done = operations_.ComputePass(output, level) &&
                      (level < TgbObliqueBuffer::kFinalLevel ||
                       (operations_.FinalPass(output, level) && operations_.Finish(output)));
    if (done) buffer.level = level;
    return done;
  }

  TgbMPRNavigationControl& control_;
  TgbObliques& obliques_;
  components::IObliqueOperations& operations_;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kMprSequence>::Execute(const OperationSetting&) {
  TgbComObliqueOperationsClient client;
  return client.Create() && TgbSequenceThreadOperation(control, *client.GetOperationsInterface()).Run();
}

}  // namespace NUV_image
