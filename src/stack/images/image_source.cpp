/*
 * Reads a DICOM file up to its pixel data and answers, frame by frame, where the pixels lie, what
 * they measure and how they are to be presented. `Read` builds the source and `LoadModules`
 * refuses a file whose frames couldn't be shown, so the other methods can count on the modules
 * that are required. Enhanced files also fill `frame_groups_`; `GroupsOf` looks a frame up there,
 * and what it finds goes before or over the values of the whole file. After `Read` the source is
 * no longer changed.
 */
#include "stack/images/image_source.h"

#include "file/file_proxy.h"
#include "module/image/functional_groups.h"
#include "module/presentation/overlay.h"
#include "stack/images/object_identity.h"

namespace ndl {
namespace {

using enum ModuleNumber;
using NUV_dicom::TransferSyntaxKind;

// Those who draw a frame count its bytes in 32 bits.
constexpr std::uint64_t kLargestFrame = 1 << 30;

// Grey and palette images have one sample for each pixel, other colour images three. 12 bits
// stored in 16 with high bit 11 pass; 12 bits allocated don't. An 8-bit grey frame of 32768 x
// 32768 is exactly the largest, and one with 16 bits is refused.
bool MakesAFrame(const TanDICOMImageViewImagePixelMacro& pixels) {
  const std::int32_t bits = pixels.bitsAllocated;
  return pixels.samplesPerPixel == (pixels.IsGrey() || pixels.IsPalette() ? 1 : 3) &&
         (bits == 8 || bits == 16) && pixels.bitsStored >= 1 && pixels.bitsStored <= bits &&
         pixels.highBit < bits && pixels.FrameByteCount() <= kLargestFrame;
}

std::optional<std::uint64_t> SwappedWordsOffset(const NUV_dicom::TanDicomFileObject& file) {
  const auto& location = file.GetPixelDataLocation();
  // Words of 16 bits are swapped in a big-endian file. Pixel data with the VR OB are single bytes
  // and need no swap.
  const bool swapped =
      file.GetContentKind() == TransferSyntaxKind::kExplicitBig && location && location->vr == "OW";
  return swapped ? std::optional(location->value_position) : std::nullopt;
}

// The module gives each uncompressed frame an equal share of the pixel data. Where that is more than a frame
// and its pad byte, the surplus lies behind the last frame.
void LeaveOutSurplus(const NUV_dicom::TanDicomFileObject& file, TanDICIMImageViewPixelData& frame) {
  const auto& location = file.GetPixelDataLocation();
  // The format counts a palette image as three colours, but the file stores one index for each
  // pixel.
  const std::uint64_t size = frame.format.FrameByteCount() / (frame.format.IsPalette() ? 3 : 1);
  // Four frames of 100 bytes in 480 bytes of data get 120 each. That is too much, so frame 2 is
  // placed at 2 * 100 and not at 240. A frame of 3 bytes may have 4, with its pad.
  if (location && !IsCompressed(frame.syntax) && frame.fragments.front().size > size + size % 2) {
    frame.fragments = {{location->value_position + frame.frameNumber * size, size}};
  }
}

// An enhanced file keeps the rescale and the windows with each frame.
ModuleSets TablesOf(const iFUNCTIONAL_GROUP_MACRO& groups) {
  auto modality = std::make_unique<ndl_impl::TanDICOMObjectModuleSet<kModalityLUT>>();
  auto windows = std::make_unique<ndl_impl::TanDICOMObjectModuleSet<kVOILUT>>();
  if (!groups.PixelValueTransformation().IsEmpty())
    modality->Insert(kAtEnd) = groups.PixelValueTransformation();
  for (const iDICOM_VOI_LUT& window : groups.FrameVOILUTs()) windows->Insert(kAtEnd) = window;
  ModuleSets sets;
  // An empty set would hide that of the file, which comes behind it. Left out, it lets a frame
  // without a rescale of its own use the file's.
  if (!modality->IsEmpty()) sets.push_back(std::move(modality));
  if (!windows->IsEmpty()) sets.push_back(std::move(windows));
  return sets;
}

// `sets` has the planes over the first frame. Those that lie over every frame aren't read again.
std::shared_ptr<iDICOM_OBJECT_MODULE_SET_GENERAL> OverlaysOf(const ndl_impl::AttributeReader& data,
                                                             const ModuleSets& sets, std::int32_t frame) {
  auto set = std::make_shared<ndl_impl::TanDICOMObjectModuleSet<kOverlay>>();
  if (const auto* planes = FindModuleSet<kOverlay>(sets)) {
    for (const iDICOM_OVERLAY& plane : *planes) {
      if (!ndl_impl::HasOverlayFrames(data, plane.GetPlaneIndex())) set->Insert(kAtEnd) = plane;
    }
  }
  ndl_impl::Items<iDICOM_OVERLAY> frames;
  ndl_impl::ReadOverlayFrames(data, frames, frame);
  // The planes that belong to this frame follow those that lie over every frame.
  for (const auto& item : frames) set->Insert(kAtEnd) = std::move(*item);
  return set;
}

}  // namespace

std::unique_ptr<ImageSource> ImageSource::Read(const std::string& name) {
  auto source = std::make_unique<ImageSource>();
  // Taken before the file is read, so that a change during the read can't pass for the version
  // that was read.
  const auto version = platform::GetFileVersion(name);
  if (NUV_dicom::GetDICOMFileObjectProxy()->ReadUpToPixelData(name, source->file_) != NUV_dicom::kProxyOk)
    return nullptr;
  source->identity_ = std::make_shared<ObjectIdentity>(name, version, source->file_);
  return source->LoadModules() ? std::move(source) : nullptr;
}

bool ImageSource::LoadModules() {
  Set<kImagePixel> pixels;
  if (!pixels.Load(file_) || !pixel_macro_.Assign(pixels.Front()) || !MakesAFrame(pixel_macro_)) return false;
  if (!general_image_.Load(file_) || !sop_common_.Load(file_) || !pixel_data_.Load(file_)) return false;
  // Planes and multi-frame data may be missing, so their results aren't checked. `PlaneOf` and
  // `ViewOf` test for them.
  planes_.Load(file_);
  multi_frame_.Load(file_);
  ultrasound_regions_ = std::make_shared<const TanDICOMImageViewMeasurementRegions>(
      ReadUltrasoundRegions(ndl_impl::AttributeReader(&file_.GetContent())));
  ReadPresentationModuleSets(presentation_modules_, file_);
  // A capture in colour may have kept the windows of the grey image that it shows.
  if (!pixel_macro_.IsGrey())
    std::erase_if(presentation_modules_, [](const auto& set) { return set->GetModuleNumber() == kVOILUT; });
  // Frames and modules are weighed together: many windows are acceptable for a few frames but not
  // for thousands.
  return CanBeListedBy(FrameCount(), presentation_modules_) && LoadFrameGroups();
}

// Not through their module, which takes only CT, MR and 3D X-ray images that have every group. False when
// they can't be read: stored values would pass for rescaled ones.
bool ImageSource::LoadFrameGroups() {
  using namespace NUV_dicom::tags;
  const ndl_impl::AttributeReader data(&file_.GetContent());
  if (!data.Has(kSharedFunctionalGroupsSequence) && !data.Has(kPerFrameFunctionalGroupsSequence)) return true;
  // A file that doesn't give its number of frames has one.
  frame_groups_ = ndl_impl::ReadGroupsOfFrames(data, file_, data.Integer(kNumberOfFrames).value_or(1));
  return !frame_groups_.empty();
}

std::optional<TanDICOMImageView> ImageSource::ViewOf(std::int32_t frame) const {
  // In an enhanced file a frame without groups is refused too, though it has pixels: its rescale
  // would be unknown.
  if (frame < 0 || frame >= FrameCount() || (!frame_groups_.empty() && !GroupsOf(frame))) return std::nullopt;
  TanDICOMImageView view;
  if (!view.pixelData.Set(pixel_data_.Front().At(frame), frame)) return std::nullopt;
  view.pixelData.objectIdentity = identity_;
  view.pixelData.format = pixel_macro_;
  view.pixelData.swappedWordsOffset = SwappedWordsOffset(file_);
  // Needs the format set above, from which it works out the size of a frame.
  LeaveOutSurplus(file_, view.pixelData);
  view.imagePlane = PlaneOf(frame);
  view.generalImage = {.present = true, .lossyCompressed = general_image_.Front().IsLossyCompressed()};
  // The frame times are asked for only within the number of frames that their module knows, which
  // may differ from that of the pixel data. Enhanced files get none here.
  if (frame_groups_.empty() && !multi_frame_.IsEmpty() && frame < multi_frame_.Front().GetNumberOfFrames()) {
    view.frameTime = multi_frame_.Front().GetFrameTimeAt(frame);
  }
  return view;
}

TanDICOMImageViewImagePlane ImageSource::PlaneOf(std::int32_t frame) const {
  TanDICOMImageViewImagePlane plane;
  // A single plane serves all frames, and so does the first for a frame out of range, even -1. The
  // groups of an enhanced frame are then laid over it.
  if (!planes_.IsEmpty()) plane.Assign(planes_.At(frame >= 0 && frame < planes_.Count() ? frame : 0));
  if (const iFUNCTIONAL_GROUP_MACRO* groups = GroupsOf(frame)) plane.Assign(groups->ImagePlane());
  return plane;
}

std::shared_ptr<const TanDICOMImageViewMeasurementRegions> ImageSource::RegionsOf(std::int32_t frame) const {
  // `LoadModules` sets the pointer, even to an empty list, so it isn't null here.
  if (!ultrasound_regions_->empty()) return ultrasound_regions_;
  return std::make_shared<const TanDICOMImageViewMeasurementRegions>(
      WholeImageRegion(ndl_impl::AttributeReader(&file_.GetContent()), pixel_macro_, PlaneOf(frame)));
}

ModuleSets ImageSource::PresentationModulesOf(std::int32_t frame) const {
  const iFUNCTIONAL_GROUP_MACRO* groups = GroupsOf(frame);
  ModuleSets sets = groups ? TablesOf(*groups) : ModuleSets();
  // The tables of the frame go first, ahead of those of the file.
  sets.insert(sets.end(), presentation_modules_.begin(), presentation_modules_.end());
  if (const ndl_impl::AttributeReader data(&file_.GetContent()); ndl_impl::HasOverlayFrames(data)) {
    // Replaces the planes read for the first frame. `sets` is a list of its own, so
    // `presentation_modules_` keeps them, and `OverlaysOf` takes from there the planes that every
    // frame shares.
    std::erase_if(sets, [](const auto& set) { return set->GetModuleNumber() == kOverlay; });
    sets.push_back(OverlaysOf(data, presentation_modules_, frame));
  }
  return sets;
}

const iFUNCTIONAL_GROUP_MACRO* ImageSource::GroupsOf(std::int32_t frame) const {
  // For an ordinary file the list is empty, so each frame gives null and the callers fall back on
  // the file.
  return frame >= 0 && frame < std::ssize(frame_groups_) ? &frame_groups_[frame] : nullptr;
}

}  // namespace ndl
