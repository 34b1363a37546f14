/*
 * Writes small DICOM series into a scratch folder and keeps lists of their paths and frame
 * numbers. The slice functions describe one image each as a set of attributes, and Volume writes
 * six of them. Other builders add presentation states, damage some files, or list one file many
 * times, and two of the series come from sample files that are only read. FilesOf makes the whole
 * table at its first call and returns references into it from then on.
 */
#include "tests/random_host/series.h"

#include <numeric>

#include "module/tags.h"
#include "tests/image_files.h"

namespace random_host {
namespace {

using namespace NUV_dicom::tags;
using std::to_string;

constexpr int kColumnCount = 40, kRowCount = 32, kSlices = 6, kLongCount = 60;
constexpr char kImageClass[] = "1.2.840.10008.5.1.4.1.1.7";

const ScratchFolder& Folder() {
  // First needed while the table in FilesOf is being built, so it is complete before that table
  // and destroyed after it.
  static const ScratchFolder folder;
  return folder;
}

std::string Write(const Attributes& content) {
  // Gives each file a name of its own, so no series overwrites a file of another.
  static int count = 0;
  return WriteDicomFile(Folder(), to_string(++count), content);
}

// No two frames look alike, and none like itself when it is turned or mirrored.
std::string Values(int first_frame, int frames = 1) {
  // For x = 10, y = 3 and frame 2 the value is 200 + 27 + 2 * 3 * 2 % 500 = 239. In frame 0 the
  // last term vanishes and a plain slope remains.
  std::string values;
  for (int frame = first_frame; frame < first_frame + frames; ++frame) {
    for (int y = 0; y < kRowCount; ++y) {
      for (int x = 0; x < kColumnCount; ++x)
        values += to_string(20 * x + 9 * y + x / 4 * y * frame % 500) + '\\';
    }
  }
  return values;
}

// Axial and WriteState must both take it from here, or the states would refer to images that don't
// exist.
std::string UidOf(int slice) { return "1.2.3." + to_string(slice); }

Attributes Axial(int slice) {
  // The slices lie at z = 0 to 15, 3 mm apart. A stored value of 700 becomes 200 by the rescaling,
  // which is the centre of the first window.
  return GreyImage(kColumnCount, kRowCount, Values(slice)) +
         Attributes{{kSOPInstanceUID, UidOf(slice)},
                    {kModality, "CT"},
                    {kImagePositionPatient, "-20\\-16\\" + to_string(3 * slice)},
                    {kImageOrientationPatient, "1\\0\\0\\0\\1\\0"},
                    {kPixelSpacing, "1\\1"},
                    {kRescaleIntercept, "-500"},
                    {kRescaleSlope, "1"},
                    {kWindowCenter, "200\\0"},
                    {0x0028'1051, "1200\\300"}};
}

Attributes Shifted(int slice) {
  // Relies on a tag that is given again after the + replacing the earlier one. Here z runs from 20
  // down to -5.
  return Axial(slice) + Attributes{{kImagePositionPatient, "-20\\-20\\" + to_string(20 - 5 * slice)},
                                   {kPixelSpacing, "2\\1.5"}};
}

Attributes Sagittal(int slice) {
  // The 1280 values are words of 16 bits, and each serves as two pixels of 8 bits: 2560 in all, or
  // 80 * 32. At 0.5 mm to a column the image is still 40 mm wide.
  return GreyImage(2 * kColumnCount, kRowCount, Values(slice)) +
         Attributes{{kPhotometricInterpretation, "MONOCHROME1"},
                    {kImagePositionPatient, to_string(2 * slice) + "\\-20\\25"},
                    {kImageOrientationPatient, "0\\1\\0\\0\\0\\-1"},
                    {kPixelSpacing, "1\\0.5"},
                    {kBitsAllocated, "8"},
                    {kBitsStored, "8"},
                    {kHighBit, "7"}};
}

Attributes Thread(int slice) {
  // Two pixels, one 200 mm below the other, in a column that is 0.001 mm wide.
  return Axial(slice) + GreyImage(1, 2, "7\\900") + Attributes{{kPixelSpacing, "200\\0.001"}};
}

Attributes Ultrasound(int slice) {
  // The region spans columns 4 to 30 and rows 4 to 28. A column counts 0.1 cm and a row 0.2 cm, so
  // the same number of pixels is twice as long downwards.
  const Attributes region{{0x0018'6018, "4"}, {0x0018'601A, "4"}, {0x0018'601C, "30"},  {0x0018'601E, "28"},
                          {0x0018'6024, "3"}, {0x0018'6026, "3"}, {0x0018'602C, "0.1"}, {0x0018'602E, "0.2"}};
  Attributes image =
      GreyImage(kColumnCount, kRowCount, Values(slice)) +
      Attributes{
          {kModality, "US"}, {kPhotometricInterpretation, "PALETTE COLOR"}, Sequence(0x0018'6011, {region})};
  // The tags for red, green and blue follow one another. The 1280 entries in the descriptor must
  // match the 40 * 32 values of one frame.
  for (const NUV_dicom::TanTag colour : {0, 1, 2}) {
    image.emplace_back(kRedPaletteDescriptor + colour, "1280\\0\\16", "US");
    image.emplace_back(kRedPaletteData + colour, Values(colour), "OW");
  }
  return image;
}

Series Volume(Attributes (*slice_of)(int)) {
  // One frame number for each file, all of them 0.
  Series series{{}, std::vector<std::int32_t>(kSlices)};
  for (int slice = 0; slice < kSlices; ++slice) series.files.push_back(Write(slice_of(slice)));
  return series;
}

// Stripes, over the top left of the image.
Attributes Overlay() {
  // Each of the four rows has sixteen pixels of one bit and so takes one 16-bit word. The layer
  // bears the name that Annotations uses.
  return {{0x6000'0010, "4", "US"},     {0x6000'0011, "16", "US"},
          {0x6000'0040, "G", "CS"},     {0x6000'0050, "3\\5", "SS"},
          {0x6000'0100, "1", "US"},     {0x6000'0102, "0", "US"},
          {0x6000'1001, "LAYER", "CS"}, {0x6000'3000, "3855\\3855\\255\\255", "OW"}};
}

Attributes Graphic(const char* type, const std::string& points, const char* filled) {
  // Three separators mean four numbers and so two points: (3 + 1) / 2 = 2.
  const auto count = (std::ranges::count(points, '\\') + 1) / 2;
  return {{0x0070'0005, "PIXEL"}, {0x0070'0020, "2"},  {0x0070'0021, to_string(count)},
          {0x0070'0022, points},  {0x0070'0023, type}, {0x0070'0024, filled}};
}

Attribute Annotations() {
  const std::vector graphics{Graphic("CIRCLE", "20\\16\\26\\16", "N"), Graphic("POINT", "5\\6", "N"),
                             Graphic("POLYLINE", "2\\2\\12\\3\\6\\9\\2\\2", "Y"),
                             Graphic("INTERPOLATED", "30\\2\\34\\9\\38\\4", "N"),
                             Graphic("ELLIPSE", "20\\20\\36\\28\\29\\22\\27\\26", "Y")};
  const Attributes text{
      {0x0070'0004, "PIXEL"}, {0x0070'0006, "here"}, {0x0070'0014, "9\\22"}, {0x0070'0015, "Y"}};
  return Sequence(kGraphicAnnotationSequence, {{{0x0070'0002, "LAYER"},
                                                Sequence(kTextObjectSequence, {text}),
                                                Sequence(kGraphicObjectSequence, graphics)}});
}

Attribute DisplayedArea(const char* mode) {
  return Sequence(
      kDisplayedAreaSelectionSequence,
      {{{0x0070'0052, "3\\2"}, {0x0070'0053, "36\\30"}, {0x0070'0100, mode}, {0x0070'0101, "1\\1"}}});
}

Attribute Table(NUV_dicom::TanTag sequence, const char* descriptor, const char* entries) {
  // The descriptor gives the number of entries, the first value mapped and the bits of an entry,
  // so its first number must match the list.
  return Sequence(sequence, {{{kLUTDescriptor, descriptor, "US"}, {kLUTData, entries, "OW"}}});
}

// Of every `step`th slice.
std::string WriteState(const char* label, const char* date, int step, const Attributes& content) {
  std::vector<Attributes> images;
  // With step 2 these are slices 0, 2 and 4, with step 3 only 0 and 3.
  for (int slice = 0; slice < kSlices; slice += step)
    images.push_back({{0x0008'1150, kImageClass}, {0x0008'1155, UidOf(slice)}});
  // The step also ends the UID of the state, so two states need different steps.
  return Write(
      Attributes{{kSOPClassUID, "1.2.840.10008.5.1.4.1.1.11.1"},
                 {kSOPInstanceUID, "1.2.4." + to_string(step)},
                 {kInstanceNumber, "1"},
                 {0x0070'0080, label},
                 {0x0070'0082, date},
                 {0x0070'0083, "120000"},
                 Sequence(kReferencedSeriesSequence,
                          {{{kSeriesInstanceUID, "1.2.5"}, Sequence(kReferencedImageSequence, images)}})} +
      content);
}

Series WithStates() {
  const Attributes drawn{DisplayedArea("SCALE TO FIT"),
                         Annotations(),
                         {kShutterShape, "CIRCULAR"},
                         {0x0018'1610, "16\\20"},
                         {0x0018'1612, "18"},
                         {0x0070'0042, "90"},
                         {kImageHorizontalFlip, "Y"},
                         Sequence(kSoftcopyVOILUTSequence, {{{kWindowCenter, "300"}, {0x0028'1051, "900"}}})};
  const Attributes tables{DisplayedArea("SCALE TO FIT"),
                          Table(kModalityLUTSequence, "4\\600\\16", "0\\900\\1800\\4000"),
                          Table(kPresentationLUTSequence, "4\\0\\12", "4095\\2000\\500\\0")};
  const Attributes true_size{
      DisplayedArea("TRUE SIZE"),
      {kPresentationLUTShape, "INVERSE"},
      {kShutterShape, "POLYGONAL"},
      {0x0018'1620, "1\\20\\30\\40\\32\\1"},
      Sequence(kSoftcopyVOILUTSequence, {{Table(kVOILUTSequence, "3\\100\\16", "0\\30000\\65535")}})};
  Series series = Volume(Axial);
  // Slice 0 thus has all three states, 2 and 4 the first two, 3 the first and the last, and 1 and
  // 5 only the first.
  series.states = {WriteState("DRAWN", "20240103", 1, drawn + Overlay()),
                   WriteState("TABLES", "20240102", 2, tables), WriteState("TRUE", "20240101", 3, true_size)};
  return series;
}

Series Broken() {
  // Volume writes new files, so the damage doesn't reach kAxial. The removed file keeps its place
  // in the list, and the engine is still asked for it.
  Series series = Volume(Axial);
  std::filesystem::resize_file(series.files[1], std::filesystem::file_size(series.files[1]) / 2);
  std::filesystem::remove(series.files[3]);
  series.files[4] = Write(Axial(4) + GreyImage(2, 1, "1\\2"));
  return series;
}

Series Frames(const std::string& file, int count) {
  Series series{std::vector(count, file), std::vector<std::int32_t>(count)};
  std::iota(series.frames.begin(), series.frames.end(), 0);
  return series;
}

Series Long(const char* file) {
  Series series = Frames(SAMPLE_FOLDER "/test_files/" + std::string(file), kLongCount);
  // Each entry asks for the first frame, in place of the running numbers from Frames.
  std::ranges::fill(series.frames, 0);
  return series;
}

Series Masked() {
  // Mask frames are counted from 1, so these are frames 0 and 1 of Values.
  const Attributes mask{
      {kRecommendedViewingMode, "SUB"},
      Sequence(kMaskSubtractionSequence, {{{0x0028'6101, "AVG_SUB"}, {0x0028'6110, "1\\2"}}})};
  return Frames(Write(GreyImage(kColumnCount, kRowCount, Values(0, kSlices), kSlices) + mask + Overlay()),
                kSlices);
}

}  // namespace

const Series& FilesOf(SeriesName name) {
  // The order must be that of SeriesName, which serves as index. With an entry too few the last
  // series would be empty, and the compiler would not complain.
  static const Series all[kSeriesCount] = {Volume(Axial),
                                           Volume(Shifted),
                                           Volume(Sagittal),
                                           WithStates(),
                                           Broken(),
                                           Masked(),
                                           Long("SC_rgb_jpeg_gdcm.dcm"),
                                           Long("MR_small_RLE.dcm"),
                                           Volume(Thread),
                                           Volume(Ultrasound),
                                           Frames(SAMPLE_FOLDER "/test_files/CT_small.dcm", 1)};
  return all[name];
}

}  // namespace random_host
