/*
 * Builds the images of a stack from a list of files and frame numbers, and fills each image in
 * when it is first needed. `Initialize` takes the description, the presentation states and a
 * common PET scale from the files, makes an empty image for each file name and prepares the few
 * that are needed at once; the others wait for `PrepareImage`. That opens the source, compares its
 * pixels with those of the first image and hands view and source to `SetUpImage`, which marks the
 * image complete. The order in `Initialize` matters, since preparing an image reads the
 * description, the scale, the states and the texts.
 */
#include "stack/images/image_set.h"

#include "platform/system/swallowed.h"
#include "stack/images/start_image.h"
#include "stack/states/state_building.h"

namespace ndl {
namespace {

SetDescription DescribeSet(const ImageSource& first, std::int32_t frame) {
  const ndl_impl::AttributeReader attributes(&first.file().GetContent());
  return {.pixelMacro = first.pixelMacro(),
          .sopClassUID = first.sopCommon().GetSOPClassUID(),
          .frameOfReferenceUID = first.sopCommon().GetFrameOfReferenceUID(),
          .measurementRegions = *first.RegionsOf(frame),
          .hybridInfo = ReadHybridInfo(attributes),
          .petScale = {}};
}

bool IsPet(const ImageSource& source) { return source.file().GetModality() == "PT"; }

// What the viewer takes from the first image for all of them.
auto ShapeOf(const TanDICOMImageViewImagePixelMacro& pixels) {
  // One differing member is enough to refuse an image. `bitsStored` isn't among them: 12 and 16
  // bits stored in 16 allocated count as the same shape.
  return std::tuple(pixels.columns, pixels.rows, pixels.samplesPerPixel, pixels.bitsAllocated,
                    pixels.IsPalette(), pixels.photometric == Photometric::kMonochrome1);
}

// `modules` are those of one of its frames.
ValueSpread SpreadOf(const ImageSource& source, const ModuleSets& modules) {
  const auto* modality = FindModuleSet<ModuleNumber::kModalityLUT>(modules);
  return ValueSpread::Of(modality ? &modality->Front() : nullptr, source.pixelMacro());
}

ValueScale ChooseScaleOfPet(SourceFiles& sources, std::int32_t count,
                            const TanDICOMImageViewImagePixelMacro& set) {
  std::vector<ValueSpread> images, unscaled;
  for (std::int32_t index = 0; index < count; ++index) {
    const auto frame = sources.FrameNumberOf(index);
    const ImageSource* source = frame ? sources.Open(index) : nullptr;
    // Images that `PrepareImage` would refuse have no say in the common scale. Those of another
    // modality get a scale of their own in `SetUpImage`.
    if (!source || !IsPet(*source) || ShapeOf(source->pixelMacro()) != ShapeOf(set)) continue;
    const ModuleSets modules = source->PresentationModulesOf(*frame);
    const bool is_scaled = FindModuleSet<ModuleNumber::kModalityLUT>(modules);
    (is_scaled ? images : unscaled).push_back(SpreadOf(*source, modules));
  }
  // An empty slice may have a slope of 0, which is none. It has no say beside the others.
  return ValueScale::For(images.empty() ? unscaled : images, set.bitsAllocated);
}

}  // namespace

bool TanDICOMInstanceStackImageSet::Initialize(const ImageSetFiles& files,
                                               const std::string& program_folder) try {
  if (files.fileNames.empty() || files.frameNumbers.empty()) return false;
  sources_ = SourceFiles(files);
  const ImageSource* first = sources_.Open(0);
  if (!first) return false;
  description_ = DescribeSet(*first, files.frameNumbers.front());
  presentation_states_ = ReadPresentationStates(files.presentationStateFiles);
  // Must come before any image is prepared: erasing moves the states that remain, and the images
  // point into them.
  std::erase_if(presentation_states_,
                [&](const ModuleSets& state) { return !CanBeListedBy(std::ssize(files.fileNames), state); });
  // The file names set the count. There may be fewer frame numbers, and an image without one is
  // refused later by `PrepareImage`.
  for (std::int32_t index = 0; index < std::ssize(files.fileNames); ++index) {
    images_.emplace_back(description_, [this, index] { request_image_(index); });
  }
  // Needs `images_` for `Count()`, and must precede the first `PrepareImage`, which would
  // otherwise give a PET image a scale of its own.
  if (IsPet(*first) && pixelMacro().IsGrey())
    description_.petScale = ChooseScaleOfPet(sources_, Count(), pixelMacro());
  texts_.Reset(program_folder, Count());
  // An empty optional compares less than any number, so the first test also keeps it from being
  // dereferenced. A start of 4 in a set of 4 images leaves the current image at 0.
  const auto start = SelectStartImage(first->PresentationModulesOf(files.frameNumbers.front()));
  if (start >= 0 && start < Count()) current_image_ = *start;

  // The second image gives the set its slice distance and its frame rate.
  bool has_an_image = false;
  // The index is checked first because `At` throws beyond the end. A repeated index costs nothing
  // once its image is complete.
  for (const std::int32_t index : {0, 1, current_image_})
    has_an_image |= index < Count() && PrepareImage(index);
  // With the last one, that distance is true for all.
  PrepareImage(Count() - 1);
  return has_an_image;
} catch (const std::exception&) {
  platform::ReportSwallowed();
  return false;
}

void TanDICOMInstanceStackImageSet::Clear() {
  // The images go before the states that they point into.
  images_.clear();
  presentation_states_.clear();
  texts_ = {};
  sources_ = {};
  hybrid_shift_.Set(0, 0, false);
  current_image_ = 0;
  description_ = {};
}

bool TanDICOMInstanceStackImageSet::PrepareImage(std::int32_t index) {
  TanDICOMInstanceStackImage& image = At(index);
  if (image.IsComplete()) return true;
  const auto frame = sources_.FrameNumberOf(index);
  const ImageSource* source = frame ? sources_.Open(index) : nullptr;
  if (!source || ShapeOf(source->pixelMacro()) != ShapeOf(pixelMacro())) return false;
  auto view = source->ViewOf(*frame);
  if (!view) return false;
  // The texts are loaded before the image is marked complete, so whoever finds it complete finds
  // its texts too.
  texts_.Load(index, source->file(), *frame);
  SetUpImage(image, std::move(*view), *source);
  // Comes last, as `source` is in use up to here.
  sources_.Release(index);
  return true;
}

void TanDICOMInstanceStackImageSet::SetUpImage(TanDICOMInstanceStackImage& image, TanDICOMImageView view,
                                               const ImageSource& source) {
  // Taken from `view` before it is moved into the image below.
  const ImageFacts facts = {.class_uid = source.sopCommon().GetSOPClassUID(),
                            .instance_uid = source.sopCommon().GetSOPInstanceUID(),
                            .frame_index = view.pixelData.frameNumber,
                            .frames_in_file = source.FrameCount(),
                            .is_lossy_jpeg = view.IsLossyJPEG()};
  // Held to the end, so that others who take the lock find the image either untouched or finished.
  const auto lock = image.Lock();
  image.Records.clear();  // of a try that ran out of memory
  image.modules_ = source.PresentationModulesOf(facts.frame_index);
  if (pixelMacro().IsGrey()) {
    const ValueSpread values = SpreadOf(source, image.modules_);
    image.scale_ = description_.petScale && IsPet(source)
                       ? *description_.petScale
                       : ValueScale::For({&values, 1}, pixelMacro().bitsAllocated);
  }
  BuildPresentationStates(image, image.modules_, presentation_states_, facts);
  SortPresentationStates(image);
  image.regions_ = source.RegionsOf(facts.frame_index);
  image.view_ = std::move(view);
  // Set last: if a step above throws, the image stays incomplete and the next `PrepareImage`
  // starts again.
  image.complete_ = true;
}

}  // namespace ndl
