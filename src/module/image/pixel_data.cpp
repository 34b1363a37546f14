/*
 * Turns the pixel data of one stored object into frames of byte ranges, and passes names, loading
 * and unloading on to them. ReadPixelData checks the bit depth, builds an item that knows its
 * object by name and transfer syntax, and gives it one frame for each layout found; samples are
 * read later, by LoadAll. The sample type is fixed at construction and handed to each inserted
 * frame.
 */
#include "module/image/pixel_data.h"

#include "module/image/frame_layout.h"

namespace ndl_impl {
namespace {

using NUV_dicom::TransferSyntaxKind;

bool IsSampleDepth(std::uint16_t bits_allocated) { return bits_allocated == 8 || bits_allocated == 16; }

ndl::SampleType SampleTypeOf(std::string_view transfer_syntax_uid, std::uint16_t bits_allocated,
                             bool is_signed) {
  const TransferSyntaxKind kind = NUV_dicom::KindOfUID(transfer_syntax_uid);
  // For other syntaxes the depth isn't looked at: 12 bits give one unsigned byte per sample there,
  // but throw for a native one.
  if (kind != TransferSyntaxKind::kImplicitLittle && kind != TransferSyntaxKind::kExplicitLittle) return {};
  if (!IsSampleDepth(bits_allocated)) throw std::runtime_error("PIXEL-DATA-initializetion-error");
  return {.size = bits_allocated / 8, .is_signed = is_signed};
}

}  // namespace

TanPixelDataObject::TanPixelDataObject(std::string_view object_name, std::string_view transfer_syntax_uid,
                                       std::uint16_t bits_allocated, std::uint16_t pixel_representation)
    : PixelDataList(SampleTypeOf(transfer_syntax_uid, bits_allocated, pixel_representation != 0), object_name,
                    transfer_syntax_uid) {}

bool TanPixelDataObject::Create(std::string_view object_name, std::string_view transfer_syntax_uid,
                                std::uint16_t bits_allocated, std::uint16_t pixel_representation) {
  // The new object is complete before it replaces this one, so refused values leave the frames and
  // references to them alone.
  const auto made = ndl::TanPixelDataFactory::Create(object_name, transfer_syntax_uid, bits_allocated,
                                                     pixel_representation);
  if (made) *this = std::move(*made);
  return made != nullptr;
}

TanPixelDataFrameImpl& TanPixelDataObject::Insert(std::int32_t index) {
  // Has to come first: `*type_` below must not be read while the optional is empty.
  RequireObject();
  return Place(index, {*type_, object_name_, transfer_syntax_uid_});
}

void TanPixelDataObject::SetObjectName(std::string_view name) {
  if (type_) object_name_ = name;
  for (auto& frame : pieces_) frame.SetObjectName(object_name_);
}

void TanPixelDataObject::SetTransferSyntaxUID(std::string_view uid) {
  if (type_) transfer_syntax_uid_ = uid;
  for (auto& frame : pieces_) frame.SetTransferSyntaxUID(transfer_syntax_uid_);
}

bool TanPixelDataObject::LoadAll() {
  bool loaded = !IsVoid();
  // `&=` doesn't short-circuit, so the frames after a failed one are loaded as well.
  for (auto& frame : pieces_) loaded &= frame.Load();
  return loaded;
}

void TanPixelDataObject::UnloadAll() {
  for (auto& frame : pieces_) frame.Unload();
}

void ReadPixelData(const AttributeReader& data, const NUV_dicom::TanDicomFileObject& file,
                   Items<TanPixelDataObject>& items) {
  const std::uint16_t bits_allocated = data.Number<std::uint16_t>(tags::kBitsAllocated).value_or(0);
  // A missing depth arrives here as 0 and ends the reading before the constructor, which would
  // throw for a native syntax.
  if (!IsSampleDepth(bits_allocated)) return;
  const std::int32_t count = data.Integer(tags::kNumberOfFrames).value_or(1);
  TanPixelDataObject item(file.GetFileName(), file.GetTransferSyntaxUID(), bits_allocated,
                          data.Number<std::uint16_t>(tags::kPixelRepresentation).value_or(0));
  for (const FrameLayout& layout : LayOutFrames(file, count)) item.Insert(ndl::kAtEnd).SetLayout(layout);
  AppendUnlessEmpty(items, std::move(item));
}

}  // namespace ndl_impl
