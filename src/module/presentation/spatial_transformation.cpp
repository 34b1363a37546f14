/*
 * Reads, writes and copies the rotation and flip of an image. Reading accepts only quarter turns,
 * while the setters and the constructor take any angle except `kUnset`, which marks an empty item.
 */
#include "module/presentation/spatial_transformation.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

constexpr TanTag kImageRotation = 0x0070'0042;

constexpr std::int16_t kRotations[] = {0, 90, 180, 270};
constexpr char kRefused[] = "spatial-transformation-initialization-error";

}  // namespace

TanSpatialTransformation::TanSpatialTransformation(std::int16_t rotation, bool horizontal_flip) {
  if (!Set(rotation, horizontal_flip)) throw std::runtime_error(kRefused);
}

bool TanSpatialTransformation::Set(std::int16_t rotation, bool horizontal_flip) {
  rotation_ = rotation;
  horizontal_flip_ = horizontal_flip;
  // The values are stored even when the result is false, so passing `kUnset` is also how an item
  // gets cleared.
  return !IsEmpty();
}

bool TanSpatialTransformation::SetFrom(const TanSpatialTransformation& other) {
  // A flip left on an empty source is not taken over, so the cleared item has none. The result
  // goes through `error_` together with the message.
  return error_.Report(Set(other.rotation_, other.horizontal_flip_ && !other.IsEmpty()), kRefused);
}

TanSpatialTransformation& TanSpatialTransformation::Assign(const TanSpatialTransformation& other) {
  if (&other != this) SetFrom(other);
  return *this;
}

void ReadSpatialTransformationItems(const AttributeReader& data, Items<TanSpatialTransformation>& items) {
  const auto rotation = data.Number<std::int16_t>(kImageRotation);
  // A missing rotation equals none of the four angles, so this check also ensures that `*rotation`
  // has a value below. An angle such as 45 gives no item.
  if (!data.HasValue(tags::kImageHorizontalFlip) || std::ranges::count(kRotations, rotation) == 0) return;
  AppendUnlessEmpty(items, TanSpatialTransformation(*rotation, IsYes(data.Text(tags::kImageHorizontalFlip))));
}

bool WriteSpatialTransformationItems(AttributeWriter& target, const TanSpatialTransformation& item) {
  return target.Put(tags::kImageHorizontalFlip, YesOrNo(item.GetHorizontalFlip())) &&
         target.Put(kImageRotation, item.GetRotation());
}

}  // namespace ndl_impl
