// Two viewers that send to each other while one of them closes.
#include <gtest/gtest.h>

#include <latch>

#include "tests/test_host.h"

namespace NUV_image {
namespace {

using namespace platform;

constexpr int kRounds = 5;
constexpr int kBursts = 20;

// It blends the other's pictures and sends its own, and hands every record on to its engine.
class Partner {
 public:
  Partner() {
    EXPECT_TRUE(host_.Load(std::vector<std::string>(4, SAMPLE_FOLDER "/test_files/CT_small.dcm")));
  }

  WindowHandle window() const { return host_.window.handle(); }

  void Couple(WindowHandle other) {
    const PaletteRecord palette{};
    const CopyData data{static_cast<std::uint32_t>(Record::kPalette), BytesOf(palette)};
    host_.engine->HandleCopyData(WM_COPYDATA, 0, &data);
    host_.Attach();
    host_.Post(Command::kMprFusionPartner, true, 0);
    host_.Post(Command::kSetFusionWindow, 0, secondary_.handle());
    host_.Post(Command::kSetPartner, other, secondary_.handle());
  }

  void Flood(WindowHandle other) {
    for (int burst = 0; burst < kBursts; ++burst) {
      for (const Command command : {Command::kSendView, Command::kSendPlanes, Command::kSendVolumeBox})
        host_.Post(command, 0, other);
      host_.Post(Command::kLinkedPlane);
      host_.Post(Command::kRedraw);
    }
  }

  void AwaitPicture() {
    while (!has_picture_) PumpMessages(kPause);
  }
  bool Close() { return host_.engine->Close(); }
  void Finish() { host_.Barrier(); }

 private:
  static constexpr std::chrono::milliseconds kPause{10};

  LParam Receive(const Message& message) {
    if (!message.Is(WM_COPYDATA)) return 0;
    const CopyData& data = CopyData::Of(message);
    has_picture_ |= Record{LowWord(data.kind)} == Record::kCellPicture;
    return host_.engine->HandleCopyData(WM_COPYDATA, message.wparam, &data);
  }

  bool has_picture_ = false;
  const Window secondary_{OffScreen{{130, 130}}, {}};
  TestHost host_{{130, 130}, std::bind_front(&Partner::Receive, this)};
};

TEST(CoupledViewers, OneClosesOnTheThreadOfBoth) {
  for (int round = 0; round < kRounds; ++round) {
    Partner leaving, staying;
    leaving.Couple(staying.window());
    staying.Couple(leaving.window());
    leaving.Flood(staying.window());
    staying.Flood(leaving.window());
    leaving.AwaitPicture();
    EXPECT_TRUE(leaving.Close());
    staying.Finish();
    EXPECT_TRUE(staying.Close());
  }
}

TEST(CoupledViewers, OneClosesOnAThreadOfItsOwn) {
  for (int round = 0; round < kRounds; ++round) {
    std::array<WindowHandle, 2> windows;
    std::latch both_there(windows.size());
    const auto run = [&](bool leaves) {
      Partner partner;
      windows[leaves] = partner.window();
      both_there.arrive_and_wait();
      partner.Couple(windows[!leaves]);
      partner.Flood(windows[!leaves]);
      leaves ? partner.AwaitPicture() : partner.Finish();
      EXPECT_TRUE(partner.Close());
    };
    const std::jthread leaving(run, true), staying(run, false);
  }
}

}  // namespace
}  // namespace NUV_image
