#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "display/instance/frame_layout.h"
#include "export/records/job_folder.h"
#include "include/engine/export_records.h"

namespace ndl {
class TanDICOMInstanceStack;
}

namespace NUV_image {

// Cuts a text that would leave no room for a zero.
template <std::size_t kSize>
void SetTextField(char (&field)[kSize], std::string_view text) {
  std::ranges::fill(field, 0);
  text.copy(field, kSize - 1);
}

// Puts a secondary capture together.
class TgbSCDataBasis {
 public:
  // All bits count as stored, and the photometric text follows from the samples.
  explicit TgbSCDataBasis(const FrameLayout& layout, CaptureKind kind = SC_CAPTURE_VIEW);

  CaptureHeader& header() { return header_; }
  // Throws `std::out_of_range` for an image that the set doesn't have.
  void AddImageId(const ndl::TanDICOMInstanceStack& image_set, std::int32_t image);

  // The block, with zeros for the pixels at its end. Nothing for one of 2 GiB or more.
  std::optional<std::vector<std::uint8_t>> BlankBlock() const;

 protected:
  // The block with these pixels, which must fill the layout, without a copy.
  bool AppendBlock(platform::Bytes pixels, ByteRuns& runs) const;

 private:
  bool AppendHead(ByteRuns& runs) const;

  CaptureHeader header_;
  std::int32_t id_count_ = 0;
  std::vector<TgbSCImageID> ids_;
  std::size_t pixel_bytes_;
};

// Writes it as `StoreFile` does.
class TgbSDDataStore : public TgbSCDataBasis {
 public:
  using TgbSCDataBasis::TgbSCDataBasis;

  bool Store(const std::string& path, platform::Bytes pixels, ByteRuns prefix) const;
  // A whole block for each frame.
  bool StoreMany(const std::string& path, const ByteRuns& frames) const;
};

}  // namespace NUV_image
