/*
 * Writes a stack of parallel slices as MPR records, one file for each. `Execute` checks the
 * request, holds the VOI tables off, reads the volume and finds the plane; `StackCreation` then
 * turns the extents into a first offset and a step and moves the plane along its normal. One
 * record serves all slices: `Describe` fills what they share, and `WriteSlice` the position, the
 * offset and the pixels. The slice size must be known before `Describe`, which makes the pixel
 * buffer from it.
 */
#include "export/reslice/stack_creation.h"

#include <algorithm>

#include "export/records/job_folder.h"
#include "export/records/mpr_data.h"
#include "export/reslice/current_plane.h"
#include "export/temporary_vois.h"
#include "mpr/views/control.h"

namespace NUV_image {
namespace {

using components::CuttingPlane;
using components::Vector;
using NUV_pelorin::TanPoint3d;
using NUV_pelorin::TanSecondaryMprData;

constexpr JobTexts kStatusTexts{.cancelled = "Cancel the stack creation process",
                                .succeeded = "Stack creation process was successfully completed",
                                .failed = "Stack creation process error"};

bool IsSound(const StackCreationRequest& request) {
  // A single slice lies on the plane itself and needs no extents.
  if (request.count <= 1) return request.count == 1;
  return request.spacing > 0 && request.first_extent + request.second_extent > 0 &&
         std::isfinite(std::abs(request.first_extent) + std::abs(request.second_extent));
}

TanPoint3d ToRecord(const Vector& v) { return {v[kAxisX], v[kAxisY], v[kAxisZ]}; }

// Whether the request's first extent lies against the normal. The host counts by the line that it sees.
bool SwapsExtents(const CurrentPlane& current) {
  const Vector& normal = current.plane().normal;
  // An empty `turned_in()` differs from every view, so the unturned coronal plane comes in here
  // and swaps. The unturned sagittal one goes on to the last test, where its z of 0 swaps nothing.
  if (current.base() == kCoronalView && current.turned_in() != kSagittalView)
    return normal[kAxisY] >= -kPlaneTolerance;
  if (current.base() == kSagittalView && current.turned_in() == kAxialView)
    return normal[kAxisY] > kPlaneTolerance;
  return normal[kAxisZ] < -kPlaneTolerance;
}

// A stack begins at the patient's left, front or head. Whether that is where `normal` points.
bool StartsAhead(const Vector& normal) {
  const double left = normal[kAxisX], front = -normal[kAxisY], head = normal[kAxisZ];
  // The largest part decides and must be positive: (0.1, -0.9, 0.4) points to the front. Where two
  // parts are equally large neither leads, and the answer is no.
  const auto leads = [](double a, double b, double c) { return a > std::max(std::abs(b), std::abs(c)); };
  return leads(left, front, head) || leads(front, head, left) || leads(head, left, front);
}

// In mm along the normal.
struct Offsets {
  double first = 0;
  double step = 0;
};

class StackCreation {
 public:
  // Keeps references, so the control, the volume and the plane must outlive it.
  StackCreation(const TgbDrawMPRControl& control, const StackVolume& volume, const CurrentPlane& current)
      : control_(control),
        volume_(volume.description()),
        current_(current),
        shape_(control.shape()),
        thickness_(control.GetThickness(kObliqueView)) {}

  bool CreateSlices(const StackCreationRequest& request, const JobFolder& folder) {
    current_.component().SetSignedOutput(volume_.is_signed);
    if (!current_.component().GetSliceSize(size_)) return false;
    Describe();
    const auto [first, step] = OffsetsOf(request);
    // A cancelled job leaves the loop without counting as a failure here. Each offset is worked
    // out from the first, so that rounding doesn't add up.
    for (std::int32_t number = 0; number < request.count && !folder.IsCancelled(); ++number) {
      if (!WriteSlice(first + number * step, folder.RecordPath(number))) return false;
    }
    return true;
  }

 private:
  // The first slab stays inside the volume; the step stays as it was asked for.
  Offsets OffsetsOf(const StackCreationRequest& request) const {
    if (request.count == 1) return {};
    double ahead = std::abs(request.first_extent), behind = std::abs(request.second_extent);
    if (SwapsExtents(current_)) std::swap(ahead, behind);
    // Extents of 30 and 10 mm with 5 slices make a step of 10, from -10 to 30 or from 30 down to
    // -10. With room for 20 and a slab of 4 mm the latter begins at 18 and ends at -22.
    const double step = (ahead + behind) / (request.count - 1);
    const auto within = [&](double extent, double room) {
      // Where half the slab is more than the room, the stack starts at the plane itself.
      return std::max(0.0, std::min(extent, room - thickness_ / 2));
    };
    if (StartsAhead(shape_.DirectionInPatient(current_.plane().normal)))
      return {within(ahead, current_.range().positive), -step};
    return {-within(behind, current_.range().negative), step};
  }

  // What all slices share. They have words also where the images have bytes.
  void Describe() {
    const bool inverse = control_.GetModule().GetPhotometricCode() == PhotometricCode::kMonochrome1;
    auto& numbers = record_.description.numbers;
    numbers = {.samples_per_pixel = 1, .bits_allocated = 16, .pixel_representation = volume_.is_signed};
    numbers.rows = size_.height;
    numbers.columns = size_.width;
    // Images of 8 bits give 8 stored bits with high bit 7, in words of 16.
    numbers.bits_stored = volume_.bits_allocated;
    numbers.high_bit = volume_.bits_allocated - 1;
    record_.description.photometric_interpretation = inverse ? "MONOCHROME1" : "MONOCHROME2";
    record_.plane.orientation = {ToRecord(shape_.DirectionInPatient(current_.plane().right)),
                                 ToRecord(shape_.DirectionInPatient(current_.plane().down))};
    record_.plane.spacing = {volume_.column_spacing, volume_.row_spacing};
    record_.plane.thickness = thickness_;
    record_.sources.count = volume_.count;
    record_.window = {control_.view().window.width, control_.view().window.centre};
    record_.pixels.resize(size_.Area() * sizeof(std::uint16_t));
  }

  bool WriteSlice(double offset, const std::string& path) {
    // A fresh copy each time, so that offsets don't add up. The component keeps the moved plane.
    CuttingPlane plane = current_.plane();
    plane.centre = plane.centre + plane.normal * offset;
    // From the centre of the first pixel to that of the last: 5 columns of 2 mm span 8 mm, so the
    // position lies 4 mm back along the row.
    const Vector diagonal = plane.right * ((size_.width - 1) * volume_.column_spacing) +
                            plane.down * ((size_.height - 1) * volume_.row_spacing);
    record_.plane.position = ToRecord(shape_.PointInPatient(plane.centre - diagonal * 0.5));
    record_.plane.offset = offset;

    auto* samples = reinterpret_cast<std::uint16_t*>(record_.pixels.data());
    current_.component().SetPlane(plane);
    return current_.component().ComputeSlice(volume_.slices, volume_.mode, thickness_, samples, size_) &&
           WriteMprDataRecords(record_, path);
  }

  const TgbDrawMPRControl& control_;
  const components::VolumeDescription& volume_;
  const CurrentPlane& current_;
  const VolumeShape& shape_;
  const double thickness_;
  platform::Size size_;
  TanSecondaryMprData record_;
};

}  // namespace

bool IMAGE_ENGINE_OPERATION<EngineMessage::kStackCreation>::Execute(const OperationSetting& setting) {
  const JobFolder job_folder(folder, setting.job_cancelled);
  return job_folder.Run(kStatusTexts, [&] {
    if (!mpr_control || !IsSound(request)) return false;
    // Made before the volume and gone after it, so that no VOI table comes in while slices are
    // cut.
    const TemporaryVois modality_values(setting.module(), Vois::kSuspended);  // MPR mode may have ended
    const StackVolume volume(*mpr_control);
    if (!volume.IsComplete()) return false;
    const ValueRange values = volume.values();
    // Pixels outside the volume get the low end of the default window, held within the volume's
    // range of values.
    const auto current = CurrentPlane::Of(
        *mpr_control, std::clamp(setting.module().GetDefaultWindowLow(), values.minimum, values.maximum));
    return current && StackCreation(*mpr_control, volume, *current).CreateSlices(request, job_folder);
  });
}

}  // namespace NUV_image
