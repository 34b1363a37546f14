// The Pixel Data module: where in the stored object the bytes of each frame lie. It is only ever read.
#pragma once

#include "module/image/pixel_frame.h"
#include "module/module.h"

namespace ndl_impl {

// The frames of one object. It holds no samples until frames are loaded, and a copy holds none.
class TanPixelDataObject : public PixelDataList<TanPixelDataFrameImpl> {
 public:
  // Of no object: it can take neither frames nor names.
  TanPixelDataObject() = default;
  // Without frames so far. Samples of the two native little-endian syntaxes have 8 or 16 bits, or this throws
  // `std::runtime_error`; those of any other syntax count as unsigned bytes.
  TanPixelDataObject(std::string_view object_name, std::string_view transfer_syntax_uid,
                     std::uint16_t bits_allocated, std::uint16_t pixel_representation);

  // Becomes such a new one. False and unchanged when the values are refused.
  bool Create(std::string_view object_name, std::string_view transfer_syntax_uid,
              std::uint16_t bits_allocated, std::uint16_t pixel_representation);
  void Release() { *this = {}; }
  void Assign(const TanPixelDataObject& other) { *this = other; }

  TanPixelDataObject& Frames() { return *this; }
  const TanPixelDataObject& Frames() const { return *this; }
  // A new frame without fragments, before `index` or `kAtEnd`.
  TanPixelDataFrameImpl& Insert(std::int32_t index);

  // For all frames too.
  void SetObjectName(std::string_view name);
  void SetTransferSyntaxUID(std::string_view uid);

  // Tries every frame. True when there are some and all were read.
  bool LoadAll();
  void UnloadAll();
};

// It is enough that `file` was read up to its pixel data. The headers of compressed fragments are then
// fetched through the file proxy.
void ReadPixelData(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                   Items<TanPixelDataObject>& items);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kPixelData> : ReadOnlyModule {
  using Factory = ItemFactory<TanPixelDataObject>;
  static constexpr char kTagText[] = "DICOM-PIXEL-DATA-MODULE";
  static constexpr auto ReadItems = ReadPixelData;
};

}  // namespace ndl_impl

namespace ndl {

using iPIXEL_DATA = ndl_impl::TanPixelDataObject;
using iPIXEL_DATA_FRAME_SET = ndl_impl::PixelDataList<iPIXEL_DATA_FRAME>;
using TanPixelDataFactory = ndl_impl::ItemFactory<iPIXEL_DATA>;

}  // namespace ndl
