// The Display Shutter module: the shapes outside of which an image is hidden.
#pragma once

#include <array>

#include "module/module.h"
#include "module/presentation/points.h"

namespace ndl {

enum class ShutterShape : std::uint8_t { kRectangular, kCircular, kPolygonal, kBitmap, kNone = 255 };

// What is shown in place of the hidden pixels. Zeros stand for "not given".
struct ShutterPresentation {
  std::uint16_t grey = 0;
  std::array<std::uint16_t, 3> color{};  // L, a, b

  friend bool operator==(const ShutterPresentation&, const ShutterPresentation&) = default;
};

}  // namespace ndl

namespace ndl_impl {

// One shape. Its vertices are the image pixels that the file names:
//   rectangular  the top left and the bottom right corner
//   circular     the centre, and a point of the circle in the same row
//   polygonal    three or more
//   bitmap       none: it is the overlay with the plane index `GetOverlayIndex`
class TanShutter : public ModuleItem<TanShutter> {
 public:
  using Points = std::span<const Tan2DPoint<int>>;
  static constexpr std::int32_t kNoOverlay = -1;

  TanShutter() = default;
  // These throw `std::runtime_error` when the last argument doesn't suit the shape.
  TanShutter(ndl::ShutterShape shape, ndl::ShutterPresentation presentation, Points vertices);
  TanShutter(ndl::ShutterShape shape, ndl::ShutterPresentation presentation, std::int32_t overlay_index);

  bool IsEmpty() const { return vertices_.IsEmpty() && overlay_index_ == kNoOverlay; }
  ndl::ShutterShape GetShape() const { return shape_; }
  std::int32_t GetOverlayIndex() const { return overlay_index_; }
  Tan2DPointSet<int>& Vertices() { return vertices_; }
  const Tan2DPointSet<int>& Vertices() const { return vertices_; }
  ndl::ShutterPresentation& Presentation() { return presentation_; }
  const ndl::ShutterPresentation& Presentation() const { return presentation_; }

  // False and unchanged where the constructors throw.
  bool SetRectangular(ndl::ShutterPresentation presentation, Points corners);
  bool SetCircular(ndl::ShutterPresentation presentation, Points centre_and_rim);
  bool SetPolygonal(ndl::ShutterPresentation presentation, Points vertices);
  bool SetBitmap(ndl::ShutterPresentation presentation, std::int32_t overlay_index);

  // An empty shutter clears this one. True when the two are equal afterwards.
  bool SetFrom(const TanShutter& other);
  void Assign(const TanShutter& other);

  friend bool operator==(const TanShutter&, const TanShutter&) = default;

 private:
  ndl::ShutterShape shape_ = ndl::ShutterShape::kNone;
  ndl::ShutterPresentation presentation_;
  Tan2DPointSet<int> vertices_;
  std::int32_t overlay_index_ = kNoOverlay;
};

// An item for each shape that is named and complete, in their order. A bitmap stands alone: it is read only
// as the first shutter, and is then the last.
void ReadShutterItems(const AttributeReader& data, Items<TanShutter>& items);
// Adds the item's shape to those that the target names. A bitmap replaces them.
bool WriteShutterItems(AttributeWriter& target, const TanShutter& item);

template <>
struct TanDICOMObjectModule<ndl::ModuleNumber::kShutter>
    : TanDICOMObjectModuleSetFromIOD<tags::kShutterShape, ReadShutterItems, WriteShutterItems> {
  using Factory = ItemFactory<TanShutter>;
  static constexpr char kTagText[] = "DICOM-SHUTTERS-MODULE";

  // Afterwards the target names the shapes of `set` and no others.
  static bool WriteItems(AttributeWriter& target,
                         const ndl::DICOM_OBJECT_MODULE_SET_INTERFACE<TanShutter>& set);
};

}  // namespace ndl_impl

namespace ndl {

using iSHUTTER = ndl_impl::TanShutter;
using TanShuttersFactory = ndl_impl::ItemFactory<iSHUTTER>;

}  // namespace ndl
