// The Multi-frame Functional Groups module: an enhanced image, frame by frame. It is only ever read.
#pragma once

#include "module/image/frame_groups.h"

namespace ndl_impl {

// The place of an instance among those over which one image is spread.
class TanConcatination : public ModuleItem<TanConcatination> {
 public:
  static constexpr std::int16_t kUnset = -1;

  TanConcatination() = default;
  TanConcatination(std::string_view uid, std::int32_t frame_offset, std::int16_t number, std::int16_t total)
      : uid_(uid), frame_offset_(frame_offset), number_(number), total_(total) {}

  bool IsEmpty() const { return uid_.empty() || frame_offset_ == kUnset || number_ == kUnset; }
  const std::string& GetConcatenationUID() const { return uid_; }
  std::int32_t GetConcatenationFrameOffsetNumber() const { return frame_offset_; }
  std::int16_t GetInConcatenationNumber() const { return number_; }
  std::int16_t GetInConcatenationTotalNumber() const { return total_; }
  bool Set(std::string_view uid, std::int32_t frame_offset, std::int16_t number, std::int16_t total) {
    return Update(uid, frame_offset, number, total);
  }

  friend bool operator==(const TanConcatination&, const TanConcatination&) = default;

 private:
  std::string uid_;
  std::int32_t frame_offset_ = kUnset;
  std::int16_t number_ = kUnset;
  std::int16_t total_ = kUnset;
};

class TanFunctionalGroups : public ModuleItem<TanFunctionalGroups> {
 public:
  // Unless it has as many frames as it says, one of which isn't empty. Its number, date and time don't count:
  // an anonymized image lacks them, and still needs the rescale and the plane of each frame.
  bool IsEmpty() const;
  std::uint16_t GetNumberOfFrames() const { return header_.number_of_frames; }
  std::int16_t GetSpareNumber() const { return header_.spare_number; }  // no file sets it
  std::int32_t GetInstanceNumber() const { return header_.instance_number; }
  const std::string& GetContentDate() const { return header_.content_date; }
  const std::string& GetContentTime() const { return header_.content_time; }

  TanConcatination& Concatenation() { return concatenation_; }
  const TanConcatination& Concatenation() const { return concatenation_; }
  // Each with the shared groups and its own.
  TanCollection<TanFunctionalGroupMacro>& PerFrame() { return frames_; }
  const TanCollection<TanFunctionalGroupMacro>& PerFrame() const { return frames_; }

  void SetNumberOfFrames(std::uint16_t number) { header_.number_of_frames = number; }
  void SetSpareNumber(std::int16_t number) { header_.spare_number = number; }
  void SetInstanceNumber(std::int32_t number) { header_.instance_number = number; }
  void SetContentDate(std::string_view date) { header_.content_date = date; }
  void SetContentTime(std::string_view time) { header_.content_time = time; }

  // By stack ID as a text, then by the place in the stack, then by that in time; unset places come last.
  // Each frame keeps its number, and equal ones their order.
  TanFunctionalGroups& SortFrames();
  void Clear() { header_ = {}; }  // keeps the concatenation and the frames

  friend bool operator==(const TanFunctionalGroups&, const TanFunctionalGroups&) = default;

 private:
  struct Header {
    std::uint16_t number_of_frames = 0;
    std::int16_t spare_number = -1;
    std::int32_t instance_number = -1;
    std::string content_date;
    std::string content_time;

    friend bool operator==(const Header&, const Header&) = default;
  };

  Header header_;
  TanConcatination concatenation_;
  TanCollection<TanFunctionalGroupMacro> frames_;
};

// The groups of each frame, also of those that count as empty. None when the frames are too many or too
// large, or when a per-frame sequence has another number of items: nobody knows which frame has which.
std::vector<TanFunctionalGroupMacro> ReadGroupsOfFrames(const AttributeReader& data,
                                                        const NUV_dicom::TanDicomFileObject& file,
                                                        std::int32_t frame_count);

void ReadFunctionalGroupsItem(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                              Items<TanFunctionalGroups>& items);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kFunctionalGroups> : ReadOnlyModule {
  using Factory = ItemFactory<TanFunctionalGroups>;
  static constexpr char kTagText[] = "DICOM-MULTI-FRAME-FUNCTIONAL-GROUPS-MODULE";
  static constexpr auto ReadItems = ReadFunctionalGroupsItem;
};

}  // namespace ndl_impl

namespace ndl {

using iCONCATINATION = ndl_impl::TanConcatination;
using iDICOM_FUNCTIONAL_GROUPS = ndl_impl::TanFunctionalGroups;
using TanFunctionalGroupsFactory = ndl_impl::ItemFactory<iDICOM_FUNCTIONAL_GROUPS>;

}  // namespace ndl
