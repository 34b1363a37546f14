#include "stack/info/visual_info_sets.h"

#include "module/attribute_reader.h"

namespace NUV_image_impl {

NUV_image_com::IVisualDicomInfo* TanVisualDicomInfoObjectSetImpl::Find(std::size_t index) const {
  return index < members_.size() ? members_[index]->FindObject() : nullptr;
}

NUV_image_com::IVisualDicomInfo* TanVisualDicomInfoObjectSetImpl::FindLoaded(std::size_t index) const {
  auto* info = Find(index);
  return info && info->HasInformation() ? info : nullptr;
}

}  // namespace NUV_image_impl

namespace NUV_image {
namespace {

using namespace NUV_dicom;
using ndl_impl::AttributeReader;
using NUV_image_com::DefaultLines;

// Until the image is shown.
constexpr auto kFirstTextRect = platform::Rect::At({1, 1}, {64, 64});

constexpr TanTag kSliceLocation = 0x0020'1041;

// The functional groups of one frame of a file, behind them those that all share, and last the top level.
class FrameAttributes final : public NUV_image_com::IDicomAttributes {
 public:
  FrameAttributes(const TanDDESet& content, std::int32_t frame_index) : file_(&content) {
    AddGroups(file_.Item(tags::kPerFrameFunctionalGroupsSequence, frame_index));
    AddGroups(file_.Item(tags::kSharedFunctionalGroupsSequence, 0));
  }

  Attribute Find(TanTag tag) const override {
    for (const AttributeReader& group : groups_) {
      if (Attribute found = Read(group, tag); !found.text.empty()) return found;
    }
    // No group has one. What an enhanced file has beside them is the first frame's.
    return tag == kSliceLocation && !groups_.empty() ? Attribute() : Read(file_, tag);
  }

 private:
  static Attribute Read(const AttributeReader& place, TanTag tag) {
    const iDDE* element = place.Find(tag);
    return element && element->AsBuffer() ? Attribute{element->VRText(), place.WideText(tag)} : Attribute();
  }

  // A private group may hold a whole data set, such as that of another image.
  void AddGroups(const AttributeReader& groups) {
    if (groups.IsEmpty()) return;
    for (const iDDE& group : *groups.set()) {
      if (!IsPrivate(group.Tag())) groups_.push_back(groups.FirstItem(group.Tag()));
    }
  }

  const AttributeReader file_;
  std::vector<AttributeReader> groups_;
};

}  // namespace

void LoadVisualInfo(const iVISUAL_DICOM_INFO_OBJECT_SET& set, std::string_view settings_file,
                    const iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION& extra_sets,
                    std::span<const std::string> extra_files, std::size_t index,
                    const TanDicomFileObject& file, std::int32_t frame_index) {
  const FrameAttributes attributes(file.GetContent(), frame_index);
  const auto load = [&](const iVISUAL_DICOM_INFO_OBJECT_SET& objects, std::string_view path,
                        DefaultLines defaults) {
    if (auto* info = objects.Find(index)) info->Load(kFirstTextRect, path, defaults, attributes);
  };
  for (std::size_t i = 0; i < extra_files.size(); ++i)
    load(extra_sets.At(i), extra_files[i], DefaultLines::kNone);
  load(set, settings_file, DefaultLines::kUsual);
}

}  // namespace NUV_image
