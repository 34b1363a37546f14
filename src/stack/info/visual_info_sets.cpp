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

const TanDDESet* ItemOf(const iDDE* element, std::int32_t index) {
  const auto* sequence = element ? element->AsSequence() : nullptr;
  return sequence && index >= 0 && index < sequence->Count() ? sequence->At(index).AsItem() : nullptr;
}

// The top level of a file, and behind it the functional groups of one frame, then those that all share.
class FrameAttributes final : public NUV_image_com::IDicomAttributes {
 public:
  FrameAttributes(const TanDDESet& content, std::int32_t frame_index) : places_{AttributeReader(&content)} {
    AddGroups(ItemOf(content.Find(tags::kPerFrameFunctionalGroupsSequence), frame_index));
    AddGroups(ItemOf(content.Find(tags::kSharedFunctionalGroupsSequence), 0));
  }

  Attribute Find(TanTag tag) const override {
    for (const AttributeReader& place : places_) {
      const iDDE* element = place.Find(tag);
      if (element && element->AsBuffer()) return {element->VRText(), place.WideText(tag)};
    }
    return {};
  }

 private:
  void AddGroups(const TanDDESet* groups) {
    if (!groups) return;
    for (const iDDE& group : *groups) {
      if (const TanDDESet* item = ItemOf(&group, 0)) {
        places_.emplace_back(item, places_.front().character_set());
      }
    }
  }

  std::vector<AttributeReader> places_;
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
