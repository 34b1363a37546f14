/*
 * Turns the named files and folders into parallel lists of files and frames, with one entry for
 * each frame. ListSeries reads the header of each file. The images of a folder are grouped by
 * series and freed of copies; then the largest group is chosen and sorted, whereas single files
 * keep the place the user gave them. What can't be used costs a warning, and ListSeries throws
 * only when nothing is left. ListStates sifts presentation states in the same way, WhyUnrelated
 * compares two origins, and WhyRefused reads a file again to explain a refusal.
 */
#include "host/series.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>

#include "element/number_texts.h"
#include "element/registry.h"
#include "file/dicom_file.h"
#include "host/failure.h"
#include "platform/geometry.h"
#include "platform/system/file_system.h"

namespace host {
namespace {

using namespace NUV_dicom;

// The upper half is the group and the lower half the element: 0x0020'000E is (0020,000E).
constexpr TanTag kSOPClassUID = 0x0008'0016;
constexpr TanTag kSOPInstanceUID = 0x0008'0018;
constexpr TanTag kReferencedSeriesSequence = 0x0008'1115;
constexpr TanTag kPatientName = 0x0010'0010;
constexpr TanTag kPatientID = 0x0010'0020;
constexpr TanTag kSeriesInstanceUID = 0x0020'000E;
constexpr TanTag kInstanceNumber = 0x0020'0013;
constexpr TanTag kFrameOfReferenceUID = 0x0020'0052;
constexpr TanTag kConcatenationFrameOffsetNumber = 0x0020'9228;

// The engine shows no image without them.
constexpr TanTag kNeeded[] = {kSOPClassUID,
                              kSOPInstanceUID,
                              tags::kSamplesPerPixel,
                              tags::kPhotometricInterpretation,
                              tags::kColumns,
                              tags::kBitsAllocated,
                              tags::kBitsStored,
                              tags::kHighBit,
                              tags::kPixelRepresentation};

// The engine tells its progress in 16 bits.
constexpr std::int32_t kMostFrames = 0xFFFF;

// Stands for a whole file; ListSeries unfolds it into its frames.
struct ImageFile {
  std::string path;
  std::string series;
  std::string instance;
  std::int32_t number;
  std::int32_t frames_before;  // in the parts of a multi-frame image, which may share its number
  std::int32_t frames;
  std::int32_t bits;
  std::string missing;  // the name of an attribute that the engine needs
  Origin origin;
};
using ImageFiles = std::vector<ImageFile>;

// Throws for what isn't an image.
ImageFile ReadImageFile(const std::string& path) {
  TanDicomFileObject file;
  if (const std::string error = file.ReadFromFileUpToPixelData(path); !error.empty()) throw Failure(error);
  // An absent element gives the same empty text as an empty one, so the search through kNeeded
  // catches both.
  const auto text = [&](TanTag tag) {
    const iDDE* element = file.GetContent().Find(tag);
    return element ? element->Named().AsText() : "";
  };
  const auto integer = [&](TanTag tag) { return NUV_utility::TanStr2Int(text(tag)).ToInt(); };
  // Without rows or pixel data a file is no image and is passed over. If it lacks something of
  // kNeeded it is kept, and the name is noted for WhyRefused.
  if (integer(tags::kRows) < 1 || !file.GetPixelDataLocation()) throw Failure("It holds no image.");
  const auto* missing = std::ranges::find_if(kNeeded, [&](TanTag tag) { return text(tag).empty(); });
  // In the order of the members. The clamp turns a frame count below 1 into 1, so that each image
  // gives at least one entry, and 70000 into 65535.
  return {path,
          text(kSeriesInstanceUID),
          text(kSOPInstanceUID),
          integer(kInstanceNumber),
          integer(kConcatenationFrameOffsetNumber),
          std::clamp(integer(tags::kNumberOfFrames), 1, kMostFrames),
          integer(tags::kBitsAllocated),
          missing == std::end(kNeeded) ? "" : std::string(nuv_dicom_impl::TanDDERegistry().Name(*missing)),
          {text(kPatientName), text(kPatientID), text(kFrameOfReferenceUID)}};
}

// Gives one image or none, so that callers can simply loop over the result.
ImageFiles ImagesOfFile(const std::string& path) try {
  return {ReadImageFile(path)};
} catch (const Failure& failure) {
  Warn(path + ": " + failure.what());
  return {};
}

// Such as a bin with deleted studies.
bool IsHidden(const std::string& name) { return name.starts_with('.'); }

// All levels fill the same map, so a series spread over several folders comes together again.
// Hidden names are dropped only below `folder`: one that the user names himself is still searched.
void SortIntoSeries(const std::filesystem::path& folder, std::map<std::string, ImageFiles>& series) {
  platform::FolderContents contents = platform::SearchFolder(folder.native(), "*");
  for (auto* names : {&contents.files, &contents.folders}) std::erase_if(*names, IsHidden);
  for (const std::string& name : contents.files) {
    for (const ImageFile& image : ImagesOfFile(folder / name)) series[image.series].push_back(image);
  }
  for (const std::string& name : contents.folders) SortIntoSeries(folder / name, series);
}

// Keeps the longest file of each image: others may be cut.
void DropCopies(ImageFiles& images) {
  ImageFiles kept;
  // From instance and number to an index in `kept`; a pointer would not survive the growth of the
  // vector.
  std::map<std::pair<std::string, std::int32_t>, std::size_t> places;
  for (const ImageFile& image : images) {
    // When the key is known, emplace changes nothing and returns the older entry. A longer copy
    // then takes that one's place in the order; at equal length the first stays.
    const auto [known, is_new] = places.emplace(std::pair(image.instance, image.number), kept.size());
    if (is_new) {
      kept.push_back(image);
    } else if (ImageFile& other = kept[known->second];
               platform::FileSize(image.path) > platform::FileSize(other.path)) {
      other = image;
    }
  }
  images = std::move(kept);
}

// Ranks the series of a folder but excludes none: if all have 32 bits, one of them is still
// listed.
bool CanBeShown(const ImageFile& image) { return image.bits == 8 || image.bits == 16; }

// Frames count, not files: one file with 300 frames outweighs 200 files with one each.
std::int64_t FrameCount(const ImageFiles& images) {
  std::int64_t count = 0;
  for (const ImageFile& image : images) count += image.frames;
  return count;
}

ImageFiles ImagesOfFolder(const std::string& folder) {
  std::map<std::string, ImageFiles> series;
  SortIntoSeries(folder, series);
  // The search for the largest below needs at least one entry.
  if (series.empty()) {
    Warn(folder + ": It holds no image.");
    return {};
  }
  // Before the sizes are compared: 100 images stored twice would count as 200 and beat a series of
  // 150.
  for (auto& [uid, images] : series) DropCopies(images);
  // The pair puts what can be shown first: 10 frames of 16 bits win over 500 of 32 bits. The first
  // image speaks for its series; there is one, since a group is made only when an image is added
  // to it.
  ImageFiles& largest = std::ranges::max_element(series, {}, [](const auto& entry) {
                          return std::pair(CanBeShown(entry.second.front()), FrameCount(entry.second));
                        })->second;
  if (series.size() > 1)
    Warn(folder + ": showing the largest that can be shown of " + std::to_string(series.size()) + " series");
  // Parts that share a number follow their offsets, such as 0, 100, 200. Where both are equal, the
  // order of the search stays.
  std::ranges::stable_sort(
      largest, {}, [](const ImageFile& image) { return std::pair(image.number, image.frames_before); });
  return largest;
}

}  // namespace

Series ListSeries(const std::vector<std::string>& paths) {
  Series series;
  for (const std::string& path : paths) {
    std::error_code unreadable;
    // With an error code, a path that doesn't exist throws nothing here; it counts as a file, and
    // reading it gives the warning.
    const bool is_folder = std::filesystem::is_directory(path, unreadable);
    for (const ImageFile& image : is_folder ? ImagesOfFolder(path) : ImagesOfFile(path)) {
      // Still empty until the first image is found, so a path that gave none lends neither name
      // nor origin.
      if (series.name.empty()) {
        series.name = path;
        series.origin = image.origin;
      }
      // Both lists grow together: a file with three frames is entered three times, with frames 0,
      // 1 and 2.
      for (std::int32_t frame = 0; frame < image.frames; ++frame) {
        series.files.push_back(image.path);
        series.frames.push_back(frame);
      }
    }
  }
  if (series.files.empty()) throw Failure("there is no image to show");
  return series;
}

std::string WhyUnrelated(const Origin& a, const Origin& b) {
  // One match is enough, so a name spelled in two ways does no harm while the ID agrees.
  if (a.patient_name != b.patient_name && a.patient_id != b.patient_id) return "two different patients";
  // A missing frame of reference proves no difference.
  const bool both_have_frames = !a.frame_of_reference.empty() && !b.frame_of_reference.empty();
  return both_have_frames && a.frame_of_reference != b.frame_of_reference ? "two frames of reference" : "";
}

std::vector<std::string> ListStates(const std::vector<std::string>& paths) {
  std::vector<std::string> states;
  for (const std::string& path : paths) {
    TanDicomFileObject file;
    std::string error = file.ReadFromFile(path);
    // Looked for only after a successful read, so that an error of the reader keeps its own text.
    if (error.empty() && !file.GetContent().Find(kReferencedSeriesSequence))
      error = "It holds no presentation state.";
    if (error.empty()) {
      states.push_back(path);
    } else {
      Warn(path + ": " + error);
    }
  }
  return states;
}

std::string WhyRefused(const std::string& path) {
  // Not through ImagesOfFile: here a file that is no image throws to the caller, with the reason.
  const ImageFile image = ReadImageFile(path);
  // Asked before the bits, so that a missing Bits Allocated is named as such and not reported as a
  // wrong number of bits.
  if (!image.missing.empty()) return "It has no " + image.missing + '.';
  if (!CanBeShown(image))
    return "The engine shows samples of 8 or 16 bits, not of " + std::to_string(image.bits) + '.';
  return "It is damaged, or a component of the engine is missing.";
}

}  // namespace host
