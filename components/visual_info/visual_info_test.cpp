/*
 * Checks the component through its interfaces, from data sets and settings files to the texts and
 * places of the notes. Load fills one object with the lines of main.ini and another, in the extra
 * set, with those of extra.ini, and returns the first. LinesOf then asks for the lists of lines,
 * while Shown and Letters look at the notes that FillNotes wrote. A settings file has to be
 * written before Load, which is when it is read.
 */
#include "include/components/visual_info.h"

#include <gmock/gmock.h>

#include "display/entities/note.h"
#include "stack/info/visual_info_sets.h"
#include "tests/data_sets.h"
#include "tests/scratch_folder.h"

namespace NUV_image {
namespace {

using namespace NUV_image_com;
using platform::Rect;
using testing::ElementsAre;
using testing::IsEmpty;
using Lines = std::vector<std::u16string>;

constexpr NUV_dicom::TanTag kCharacterSet = 0x0008'0005, kPatientName = 0x0010'0010;

// Values as a file stores them, so that the tests see them made readable: "19700102" becomes
// 1970-01-02, and the line break in the comments becomes one blank. There are no descriptions of
// study or series, which leaves two lines at the top right.
const Attributes kImage = {{0x0008'0020, "20240304"},
                           {0x0008'0030, "101500.25"},
                           {0x0008'0080, "The General Hospital of the Far North"},
                           {kPatientName, "Doe^Jane^^Dr"},
                           {0x0010'0020, "4711"},
                           {0x0010'0030, "19700102"},
                           {0x0018'0050, "1.250000"},
                           {0x0020'0011, "2"},
                           {0x0020'0013, "17"},
                           {0x0020'1041, "-75.699997"},
                           {0x0020'4000, "after\r\ncontrast"}};

// The objects of one image, with one extra settings file.
class VisualInfo : public testing::Test {
 protected:
  IVisualDicomInfo& Load(const NUV_dicom::TanDicomFileObject& file, std::int32_t frame = 0) {
    // Lets go of the earlier object and so of its layout of main.ini. Otherwise a test that writes
    // main.ini anew would still get the old lines.
    set.Clear();
    extra_sets.Resize(1);
    extra_sets.Front().Resize(1);
    set.Resize(1);
    EXPECT_FALSE(set.FindLoaded(0));
    LoadVisualInfo(set, folder.Path("main.ini"), extra_sets, std::array{folder.Path("extra.ini")}, 0, file,
                   frame);
    EXPECT_TRUE(set.FindLoaded(0));
    return set.Front();
  }
  IVisualDicomInfo& Load(const Attributes& attributes) { return Load(FileWith(attributes)); }

  // Those for reconstructed views begin with "*".
  static Lines LinesOf(IVisualDicomInfo& info, Corner corner) {
    // Text and mark come from different interfaces, but one index serves both, as both count the
    // same printed lines.
    const auto lists = platform::Query<IVisualDicomInfoEx>(&info);
    const auto marks = platform::Query<IVisualDicomInfoEx1>(&info);
    Lines lines;
    for (std::int32_t i = 0; i < lists->GetLineCount(corner); ++i) {
      lines.push_back((marks->IsLineForMPR(corner, i) ? u"*" : u"") + lists->GetLine(corner, i));
    }
    return lines;
  }

  Lines Shown() const {
    Lines lines;
    for (const iNOTE* note : Letters()) lines.push_back(note->GetText());
    return lines;
  }
  // The notes but for the shadows.
  std::vector<const iNOTE*> Letters() const {
    // Told apart by colour: the letters are white, their shadows black.
    std::vector<const iNOTE*> letters;
    for (std::int32_t i = 0; i < notes.GetCount(); ++i) {
      if (notes.GetEntity(i)->GetTextColor() == platform::kWhite) letters.push_back(notes.GetEntity(i));
    }
    return letters;
  }

  ScratchFolder folder;
  iVISUAL_DICOM_INFO_OBJECT_SET set;
  iVISUAL_DICOM_INFO_OBJECT_SET_COLLECTION extra_sets;
  TgbNotes notes;
};

TEST_F(VisualInfo, ListsTheUsualLinesThatHaveAValue) {
  IVisualDicomInfo& info = Load(kImage);
  // The zoom gives the bottom left a text to show, yet its list must stay empty, because lines
  // that depend on the view are not listed.
  info.SetZoom(2);
  EXPECT_THAT(LinesOf(info, Corner::kTopLeft), ElementsAre(u"*Doe Jane Dr", u"*ID 4711", u"*1970-01-02"));
  EXPECT_THAT(LinesOf(info, Corner::kTopRight),
              ElementsAre(u"*2024-03-04 10:15:00", u"*The General Hospital of the Far North"));
  EXPECT_THAT(LinesOf(info, Corner::kBottomLeft), IsEmpty());
  EXPECT_THAT(LinesOf(info, Corner::kBottomRight),
              ElementsAre(u"*Series 2", u"Image 17", u"Thk 1.25 mm", u"Pos -75.7 mm"));
  EXPECT_EQ(platform::Query<IVisualDicomInfoEx>(&info)->GetCaption(), u"after contrast");
  EXPECT_EQ(platform::Query<IVisualDicomInfoEx>(&info)->GetLine(Corner::kTopLeft, -1), u"");
  // There is no extra.ini here, and the extra object gets no usual lines in its place.
  for (const Corner corner : kCorners) EXPECT_THAT(LinesOf(extra_sets.Front().Front(), corner), IsEmpty());
}

TEST_F(VisualInfo, TakesLinesFromSettingsFiles) {
  // Line2 has no field with a value and drops out, while the open brace of Line3 is shown as it
  // stands. The empty line under [topright], found in spite of its small letters, displaces the
  // usual lines there; the bottom right isn't mentioned and keeps its four.
  folder.Write("main.ini",
               "[TopLeft]\nLine1=*Born {0010,0030}\nLine2={0010,1010}{nonsense}\n"
               "Line3=Not for {diagnosis\n[topright]\nLine1=\n");
  folder.Write("extra.ini", "[BottomLeft]\nLine1={0020,0013}/{0020,0011}\n");
  IVisualDicomInfo& info = Load(kImage);
  EXPECT_THAT(LinesOf(info, Corner::kTopLeft), ElementsAre(u"*Born 1970-01-02", u"Not for {diagnosis"));
  EXPECT_THAT(LinesOf(info, Corner::kTopRight), IsEmpty());
  EXPECT_EQ(LinesOf(info, Corner::kBottomRight).size(), 4);
  EXPECT_THAT(LinesOf(extra_sets.Front().Front(), Corner::kBottomLeft), ElementsAre(u"17/2"));

  // The same words in UTF-8 and in a single-byte encoding. The literals are broken before the "e"
  // because it would otherwise be read as one more digit of the hexadecimal escape.
  for (const char* words : {"Gr\xC3\xB6\xC3\x9F"
                            "e {0018,0050} mm\xC2\xB2",
                            "Gr\xF6\xDF"
                            "e {0018,0050} mm\xB2"}) {
    folder.Write("main.ini", std::string("[TopLeft]\nLine1=") + words);
    EXPECT_THAT(LinesOf(Load(kImage), Corner::kTopLeft), ElementsAre(u"Größe 1.25 mm²"));
  }
}

TEST_F(VisualInfo, ReadsNamesInTheCharacterSetOfTheirFile) {
  for (const auto& [sample, name] :
       std::initializer_list<std::pair<std::string, std::u16string>>{{"chrFren.dcm", u"Buc Jérôme"},
                                                                     {"chrGreek.dcm", u"Διονυσιος"},
                                                                     {"chrRuss.dcm", u"Люкceмбypг"},
                                                                     {"chrH31.dcm", u"Yamada Tarou"},
                                                                     {"chrH32.dcm", u"ﾔﾏﾀﾞ ﾀﾛｳ"},
                                                                     {"chrX1.dcm", u"Wang XiaoDong"},
                                                                     {"chrKoreanMulti.dcm", u"김희중"}}) {
    NUV_dicom::TanDicomFileObject file;
    ASSERT_EQ(file.ReadFromFileUpToPixelData(SAMPLE_FOLDER "/charset_files/" + sample), "");
    EXPECT_EQ(LinesOf(Load(file), Corner::kTopLeft).at(0), u"*" + name) << sample;
  }
  // The name has nothing before "=", so its second group is shown. 0xFF never occurs in UTF-8, and
  // the 0xC3 at the end lacks its second byte: each becomes one U+FFFD and the letters around them
  // survive.
  const Attributes spoilt = {{kCharacterSet, "ISO_IR 192"}, {kPatientName, "=M\xC3\xBCller\xFF^K\xC3"}};
  EXPECT_THAT(LinesOf(Load(spoilt), Corner::kTopLeft), ElementsAre(u"*Müller\uFFFD K\uFFFD"));
}

TEST_F(VisualInfo, TellsWhereTheFrameOfAnEnhancedImageLies) {
  // The number 99 lies in a private sequence and must not appear as the number of the image.
  const auto frame_at = [](const char* position) {
    return Attributes{Sequence(0x0020'9113, {{{0x0020'0032, position}}}),
                      Sequence(0x2005'140F, {{{0x0020'0013, "99"}}})};
  };
  // Rows run along x and columns against z, so the normal is (1,0,0) x (0,0,-1) = (0,1,0) and the
  // position is the y of the frame: 20 for frame 0, 23.5 for frame 1. The first sequence holds for
  // all frames, the second has an item for each.
  const Attributes groups = {
      Sequence(0x5200'9229, {{Sequence(0x0020'9116, {{{0x0020'0037, "1\\0\\0\\0\\0\\-1"}}}),
                              Sequence(0x0028'9110, {{{0x0018'0050, "3"}}})}}),
      Sequence(0x5200'9230, {frame_at("1\\20\\3"), frame_at("1\\23.5\\3")})};
  const auto file = FileWith(groups);
  EXPECT_THAT(LinesOf(Load(file, 1), Corner::kBottomRight), ElementsAre(u"Thk 3 mm", u"Pos 23.5 mm"));
  // Two frames are described, so frame 2 has no position, but the shared thickness still holds.
  EXPECT_THAT(LinesOf(Load(file, 2), Corner::kBottomRight), ElementsAre(u"Thk 3 mm"));

  // What the groups say of the frame goes before the top level: 3 mm instead of 5 and 23.5 instead
  // of 20. The number 4 stands nowhere else and is taken from the top.
  const auto with_first_frame_on_top = FileWith(groups + Attributes{{0x0018'0050, "5"},
                                                                    {0x0020'0013, "4"},
                                                                    {0x0020'0032, "1\\20\\3"},
                                                                    {0x0020'0037, "1\\0\\0\\0\\0\\-1"},
                                                                    {0x0020'1041, "20"}});
  EXPECT_THAT(LinesOf(Load(with_first_frame_on_top, 1), Corner::kBottomRight),
              ElementsAre(u"Image 4", u"Thk 3 mm", u"Pos 23.5 mm"));
}

TEST_F(VisualInfo, RewritesItsOwnNotesOnlyWhenTheViewChanges) {
  IVisualDicomInfo& info = Load(Attributes{});
  info.SetTextRect({0, 0, 800, 600});
  // Without attributes or view values this writes no note. The list is still empty when the zoom
  // arrives, so the object takes it for its own and begins to write.
  info.FillNotes(notes);
  info.SetZoom(1.254);
  info.SetWindowCenter(-0.2);
  info.SetWindowWidth(400);
  info.SetPresentationLabel(u"KEY");
  info.SetVOIExplanation(u"LUNG");
  EXPECT_THAT(Shown(), ElementsAre(u"KEY", u"LUNG", u"Zoom 125%", u"W 400 C -0.2"));

  info.SetPresentationLabel(u"");
  // Rewriting would delete this note. It must live through a new rectangle and a width that is the
  // same as before.
  const Watched<iNOTE> first = notes.GetEntity(0);
  info.SetTextRect({0, 0, 900, 900});
  info.SetWindowWidth(400);
  EXPECT_TRUE(first);
  EXPECT_THAT(Shown(), ElementsAre(u"LUNG", u"Zoom 125%", u"W 400 C -0.2"));

  // Stands for a cell that has gone on to another image: its note must survive the new zoom.
  notes.Clear();
  notes.AddNote(info.GetFont(), u"another image");
  info.SetZoom(3);
  EXPECT_THAT(Shown(), ElementsAre(u"another image"));

  // The list dies at the end of this statement, so Refresh has to notice that it has nothing to
  // write to.
  info.FillNotes(*std::make_unique<TgbNotes>());
  info.Refresh();  // of a list that is gone
}

TEST_F(VisualInfo, ShortensTextsOfAnyLength) {
  std::string thicknesses = "10";
  while (thicknesses.size() < 60'000) thicknesses += "\\10";
  IVisualDicomInfo& info = Load(Attributes{{0x0018'0050, thicknesses}});
  // Cutting one character at a time from the whole text would mean measuring up to a million long
  // strings; the test ends soon because Shortened starts from 256 characters at most.
  info.SetPresentationLabel(std::u16string(1'000'000, u'W'));
  info.SetTextRect({0, 0, 800, 600});
  info.FillNotes(notes);
  ASSERT_EQ(Shown().size(), 2);
  for (const std::u16string& line : Shown()) EXPECT_TRUE(line.ends_with(u'…'));
}

TEST_F(VisualInfo, KeepsThreeDigitsOfSmallValues) {
  // Two decimals do for 12.3456, while 0.488281 keeps three digits and 0.000244 is shown in full.
  // Values next to nothing become 0, even 1E-320, which is below the normal range of a double. A
  // backslash separates the values of one attribute.
  const std::pair<const char*, std::u16string> cases[] = {
      {"0.000244", u"0.000244"}, {"12.3456", u"12.35"}, {"0.488281\\0.5", u"0.488 / 0.5"},
      {"1\\6.1E-17", u"1 / 0"},  {"1E-320", u"0"},
  };
  for (const auto& [stored, shown] : cases) {
    EXPECT_THAT(LinesOf(Load(Attributes{{0x0018'0050, stored}}), Corner::kBottomRight),
                ElementsAre(u"Thk " + shown + u" mm"));
  }
}

TEST_F(VisualInfo, ShowsNumbersWholeOrNotAtAll) {
  IVisualDicomInfo& info = Load(kImage);
  std::size_t shortened = 0;
  // Small steps of the width let the cut fall at many places. In "2024-03-04 10:15:00" a cut
  // within the time must give "2024-03-04 …", not "2024-03-04 10:1…".
  for (std::int32_t width = 100; width < 500; width += 5) {
    info.SetTextRect({0, 0, width, 400});
    info.FillNotes(notes);
    for (const std::u16string& line : Shown()) {
      if (!line.ends_with(u'…')) continue;
      ++shortened;
      // Looks at what stands between the last blank and the ellipsis: a digit or sign there would
      // be the rest of a number.
      EXPECT_EQ(line.find_first_of(u"-.0123456789:", line.rfind(u' ') + 1), line.npos)
          << platform::Narrow(line);
    }
  }
  // Without this the test would pass even if no line had ever been shortened.
  EXPECT_GT(shortened, 0);
}

TEST_F(VisualInfo, KeepsToTheCornersOfAnyCell) {
  IVisualDicomInfo& info = Load(kImage);
  info.SetZoom(1);
  // Ten lines are all there are: three and two at the top, the zoom at the bottom left and four at
  // the bottom right. In the low cell two fit in a corner, which leaves 2 + 2 + 1 + 2 = 7. The
  // last rectangle ends before it begins.
  const struct {
    Rect text, list;
    std::size_t lines;
  } cases[] = {{{108, 216, 1692, 1384}, {100, 200, 1700, 1400}, 10},
               {{5, 10, 405, 411}, {}, 10},  // as in print
               {{8, 16, 249, 241}, {0, 0, 257, 257}, 10},
               {{8, 16, 600, 100}, {0, 0, 608, 116}, 7},
               {{8, 16, 56, 48}, {0, 0, 64, 64}, 0},
               {{8, 16, 2, -6}, {0, 0, 10, 10}, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text.right);
    // Has to come before FillNotes, since offsets are reckoned from the middle of the list's
    // rectangle.
    notes.SetRect(c.list);
    info.SetTextRect(c.text);
    info.FillNotes(notes);
    EXPECT_LE(info.GetFont().description().height, -11);
    EXPECT_EQ(Letters().size(), c.lines);
    const auto [x, y] = c.text.centre();
    // Half the height of a letter and a margin: the cross through the middle that must stay free
    // for the orientation letters.
    const std::int32_t reach = info.GetFont().Measure(u"R").height / 2 + 3;
    for (const iNOTE* note : Letters()) {
      const Rect box = Rect::At(CornerAt(c.list, note->GetSize(), note->GetOffset()), note->GetSize());
      // Equal to its intersection, the box lies wholly within the text rectangle.
      EXPECT_EQ(box.Intersection(c.text), box);
      EXPECT_TRUE(box.right < x - reach || box.left > x + reach);
      EXPECT_TRUE(box.bottom < y - reach || box.top > y + reach);
    }
  }
}

}  // namespace
}  // namespace NUV_image
