// The information objects of a stack. The lists take no lock: they are sized before other threads read them.
#pragma once

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "file/dicom_file.h"
#include "module/collection.h"
#include "stack/info/visual_info_client.h"

namespace NUV_image_impl {

// Owns members that it makes itself, and hands out what `Face` gives of each. An index outside the list
// throws `std::out_of_range`.
template <typename Member, auto Face>
class VisualInfoList {
 public:
  bool IsEmpty() const { return members_.empty(); }
  std::int32_t Count() const { return static_cast<std::int32_t>(members_.size()); }

  auto& At(std::size_t index) const {
    return std::invoke(Face, *members_[ndl_impl::ItemPlace(index, Count())]);
  }
  auto& Front() const { return At(0); }
  auto& Back() const { return At(Count() - 1); }

  // Both take `ndl::kAtEnd`.
  auto& Insert(std::int32_t index) {
    const std::size_t place = ndl_impl::InsertionPlace(index, Count());
    members_.insert(members_.begin() + place, std::make_unique<Member>());
    return At(place);
  }
  void Erase(std::int32_t index) {
    members_.erase(members_.begin() + ndl_impl::ErasurePlace(index, Count()));
  }

  // All members are new afterwards.
  void Resize(std::size_t count) {
    Clear();
    std::generate_n(std::back_inserter(members_), count, [] { return std::make_unique<Member>(); });
  }
  void Clear() { members_.clear(); }

 protected:
  std::vector<std::unique_ptr<Member>> members_;
};

// One object for each image. Without the component, the accessors of the list throw `std::runtime_error`.
class TanVisualDicomInfoObjectSetImpl
    : public VisualInfoList<NUV_image_com::TanDLLClientVisualDICOMInfoObject,
                            &NUV_image_com::TanDLLClientVisualDICOMInfoObject::GetObject> {
 public:
  // Null outside the list and without the component; the second also before the object has its information.
  NUV_image_com::IVisualDicomInfo* Find(std::size_t index) const;
  NUV_image_com::IVisualDicomInfo* FindLoaded(std::size_t index) const;
};

// One set for each extra settings file.
using TanVisualDicomInfoObjectSetCollectionImpl =
    VisualInfoList<TanVisualDicomInfoObjectSetImpl, std::identity{}>;

}  // namespace NUV_image_impl

namespace NUV_image {

using iVISUAL_DICOM_INFO_OBJECT_SET = NUV_image_impl::TanVisualDicomInfoObjectSetImpl;
using iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION = NUV_image_impl::TanVisualDicomInfoObjectSetCollectionImpl;

// Gives the objects of the image at `index` their texts, from a frame of `file`: first those of `extra_sets`,
// each by the extra file of its place, and last that of `set`. Without the component it does nothing.
void LoadVisualInfo(const iVISUAL_DICOM_INFO_OBJECT_SET& set, std::string_view settings_file,
                    const iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION& extra_sets,
                    std::span<const std::string> extra_files, std::size_t index,
                    const NUV_dicom::TanDicomFileObject& file, std::int32_t frame_index);

}  // namespace NUV_image
