// The Overlay Plane module: one-bit pictures that lie over an image, one in each of the groups 6000 to 601E.
#pragma once

#include <atomic>
#include <string>
#include <string_view>

#include "module/module.h"
#include "module/presentation/overlay_data.h"

namespace ndl {

// What an overlay has beside its pixels.
struct OverlayAttributes {
  static constexpr std::int32_t kNoPlane = -1;

  char type = 0;  // 'G' for graphics, 'R' for a region of interest
  // The image pixel under the plane's first one, counted from 1.
  std::int16_t origin_row = 0;
  std::int16_t origin_column = 0;
  std::string description{};
  std::string label{};
  std::int32_t plane_index = kNoPlane;  // 0 for the group 6000, 1 for 6002...: how a bitmap shutter names it
};

}  // namespace ndl

namespace ndl_impl {

// Its rows, columns and origin are those of the box round its set pixels, not those of the whole plane.
class TanDICOMOverlay : public ModuleItem<TanDICOMOverlay> {
 public:
  bool IsEmpty() const { return data_.IsEmpty(); }
  char GetType() const { return attributes_.type; }
  const std::string& GetDescription() const { return attributes_.description; }
  const std::string& GetLabel() const { return attributes_.label; }
  std::int32_t GetPlaneIndex() const { return attributes_.plane_index; }
  std::int32_t GetRows() const { return data_.GetHeight(); }
  std::int32_t GetColumns() const { return data_.GetWidth(); }
  std::int16_t GetOriginRow() const { return attributes_.origin_row + data_.GetTop(); }
  std::int16_t GetOriginColumn() const { return attributes_.origin_column + data_.GetLeft(); }
  std::int64_t GetPixelCount() const { return data_.GetPixelCount(); }
  std::int64_t GetPackedSize() const { return data_.GetPackedSize(); }
  std::int64_t GetEncodedSize() const { return data_.GetEncodedSize(); }

  // Into `GetPixelCount` bytes of 0 or 1, and packed into `GetPackedSize` bytes. They set the last error.
  bool GetBitmap8(platform::MutableBytes bytes) const;
  bool GetBitmap1(platform::MutableBytes bits) const;
  std::string_view GetLastError() const { return failed_.value ? "overlay-error" : ""; }

  // False and empty where those of `TanOverlayData` are.
  bool SetFromBits(ndl::OverlayAttributes attributes, platform::Bytes bits, platform::Size size);
  bool SetFromWords(ndl::OverlayAttributes attributes, platform::Bytes words, platform::Size size,
                    int bit_position);
  bool SetFromTriples(ndl::OverlayAttributes attributes, platform::Bytes triples, platform::Size size);

 private:
  bool Adopt(ndl::OverlayAttributes attributes, bool encoded);
  bool Report(bool decoded) const;

  ndl::OverlayAttributes attributes_;
  TanOverlayData data_;
  mutable Uncopied<std::atomic<bool>> failed_;
};

}  // namespace ndl_impl

namespace ndl {

using iDICOM_OVERLAY = ndl_impl::TanDICOMOverlay;

struct TanDICOMOverlayFactory : ndl_impl::ItemFactory<iDICOM_OVERLAY> {
  static ntl::auto_ptr<Item> CreateFromBits(const OverlayAttributes& attributes, platform::Bytes bits,
                                            platform::Size size);
  static ntl::auto_ptr<Item> CreateFromWords(const OverlayAttributes& attributes, platform::Bytes words,
                                             platform::Size size, int bit_position);
};

}  // namespace ndl

namespace ndl_impl {

// Whether that plane has frames of its own, each over another frame of the image; and whether any has.
bool HasOverlayFrames(const AttributeReader& data, std::int32_t plane_index);
bool HasOverlayFrames(const AttributeReader& data);
// The planes over the first frame. Without Overlay Data a plane is one bit of the pixel data, if `data` holds
// that uncompressed.
void ReadOverlayPlanes(const AttributeReader& data, Items<TanDICOMOverlay>& items);
// Only those with frames of their own, over any frame, from 0.
void ReadOverlayFrames(const AttributeReader& data, Items<TanDICOMOverlay>& items, std::int32_t frame);
// Into the group that it came from, where a shutter looks for it; if that is taken, into the first free one.
bool WriteOverlayPlane(AttributeWriter& target, const TanDICOMOverlay& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kOverlay> {
  using Factory = ndl::TanDICOMOverlayFactory;
  static constexpr char kTagText[] = "DICOM-OVERLAY-MODULE";

  static void ReadItems(const AttributeReader& data, const NUV_dicom::TanDicomFileObject&,
                        Items<TanDICOMOverlay>& items) {
    ReadOverlayPlanes(data, items);
  }
  static bool WriteItems(AttributeWriter& target, const auto& set) {
    return WriteToIOD(target, set, WriteOverlayPlane);
  }
};

}  // namespace ndl_impl
