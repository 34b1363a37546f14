// Holding what a partner says of its stack against our own.
#pragma once

#include <span>

#include "include/engine/records.h"
#include "operation/coupling/stack_geometry.h"

namespace NUV_image {

// A partner takes its leave with a record without an image.
inline bool HasLeft(const IMAGE_PLANE_DATA& partner) { return partner.height <= 0; }

class TgbTwoStacksGeometryChecker : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // Where either has no frame of reference, they count as having the same.
  bool SharesFrameWith(const IMAGE_PLANE_DATA& partner) const;
  // The two stacks of a hybrid study have frames of reference of their own: only their tables tell how they
  // lie to each other.
  bool IsOtherHalfOfHybrid(const TandemRecord& partner) const;
  // By how many mm, to the right and down, the pixels of that image must move for its middle to show what the
  // partner has in the middle at that level. 0 unless the two are parallel, and more than half a pixel apart;
  // and where the partner does the shifting.
  platform::RealPoint ShiftOfImage(const IMAGE_PLANE_DATA& partner, std::int32_t stack_index) const;
  // The same for the middles of the two volumes.
  platform::RealPoint ShiftOfVolume(const IMAGE_PLANE_DATA& partner) const;

 private:
  platform::RealPoint VisibleShift(PatientVector gap, const ImageRectangle& image) const;
};

class TgbLinkedStackParallelPlane : private StackGeometry {
 public:
  using StackGeometry::StackGeometry;

  // The stack index of the parallel image on show whose centre is nearest to that of the run's `slice`. -1
  // when none is nearer than an image is wide. Of several at one place it is the one like `shown`.
  std::int32_t FindNearestImage(const IMAGE_PLANE_DATA& run, std::int32_t slice,
                                std::span<const std::int32_t> on_show, std::int32_t shown) const;
};

// A partner's view for our images, whose rows may run otherwise: its pan goes the same way through the
// patient.
ViewStateRecord ViewForOwn(ViewStateRecord view, const IMAGE_PLANE_DATA& partner, const StackGeometry& own);

// Where a partner is. It travels to the listener with `Command::kFollowPartner`.
struct PartnersPlace : platform::MessageObject {
  PartnersPlace(const ViewStateRecord& its_view, const std::optional<IMAGE_PLANE_DATA>& its_stack)
      : view(its_view), stack(its_stack) {}

  ViewStateRecord view;
  // Of its tandem record: without that both count as parallel, and as running the same way.
  std::optional<IMAGE_PLANE_DATA> stack;
};

struct TandemScroll {
  std::int32_t image = 0;
  // Where the partner has gone beyond our stack: its image at the end that we have reached.
  std::optional<std::int32_t> partners_image;
};

// The one of our images on show that is at the place of the partner's. Nothing when there is none: the stacks
// aren't parallel, the place lies in a gap, or beyond our stack and the partner can't be sent back. Of
// several at one place it is the one like the partner's, or else like `shown`: say, with that b-value.
std::optional<TandemScroll> FindPartner(const PartnersPlace& partner, const StackGeometry& own,
                                        std::span<const std::int32_t> on_show, std::int32_t shown);

}  // namespace NUV_image
