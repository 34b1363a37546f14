/*
 * Runs annotations through a load and a save and compares the result with the expected data set as
 * text, then exercises the objects and their lists in memory. `Check` puts a doubtful object
 * before a sound one, so that the annotation survives and the output shows what became of the
 * first.
 */
#include "module/presentation/graphic_annotation.h"

#include <gmock/gmock.h>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

using ndl::AnnotationUnits;
using ndl::GraphicType;
using ndl::Justification;
using Points = std::vector<TanGraphicPoint>;

constexpr auto kModule = ndl::ModuleNumber::kGraphicAnnotation;
constexpr auto kPixel = AnnotationUnits::kPixel;
constexpr TanTag kLayer = 0x0070'0002;
constexpr TanTag kUnits = 0x0070'0005;
constexpr TanTag kText = 0x0070'0006;
constexpr TanTag kCorner = 0x0070'0011;
constexpr TanTag kJustification = 0x0070'0012;
constexpr TanTag kAnchorPoint = 0x0070'0014;
constexpr TanTag kVisible = 0x0070'0015;
constexpr TanTag kCount = 0x0070'0021;
constexpr TanTag kData = 0x0070'0022;
constexpr TanTag kType = 0x0070'0023;
constexpr TanTag kFilled = 0x0070'0024;

const Attributes kLine = {
    {kUnits, "PIXEL"}, {0x0070'0020, "2"}, {kCount, "2"}, {kData, "1\\2\\3.5\\4"}, {kType, "POLYLINE"}};
const Attributes kWord = {{kText, "word"}};
const Attributes kAnchor = {{0x0070'0004, "DISPLAY"}, {kAnchorPoint, "0.5\\0.25"}, {kVisible, "Y"}};
const Attributes kBox = {
    {0x0070'0003, "PIXEL"}, {0x0070'0010, "1\\2"}, {kCorner, "3\\4"}, {kJustification, "RIGHT"}};

Attributes Annotation(TanTag list, std::vector<Attributes> objects) {
  // An empty `Case::saved` stands for an object that is left out: the expected sequence then holds
  // the sound one alone.
  std::erase_if(objects, [](const Attributes& object) { return object.empty(); });
  return {{kLayer, "TOP"}, Sequence(list, objects)};
}
Attributes File(std::vector<Attributes> annotations) {
  return {Sequence(tags::kGraphicAnnotationSequence, std::move(annotations))};
}

// What is saved of an object that stands before a sound one; nothing when it is left out.
struct Case {
  Attributes read;
  Attributes saved;
};
void Check(TanTag list, const Attributes& sound, const std::vector<Case>& cases) {
  for (const Case& c : cases) {
    EXPECT_EQ(Saved(*Loaded<kModule>(File({Annotation(list, {c.read, sound})}))),
              Dumped(File({Annotation(list, {c.saved, sound})})))
        << Dumped(c.read);
  }
}

TEST(GraphicAnnotation, KeepsTheGraphicsWhoseAttributesAgree) {
  const auto line = [](const Attributes& changes) { return kLine + changes; };
  const float coordinates[] = {1, 2, 3.5, 4};
  // The length is passed because the bytes of a float such as 1 contain zeros, which would end a C
  // string. The 16 bytes must read as the same four numbers as the text in `kLine`.
  const std::string as_bytes(reinterpret_cast<const char*>(coordinates), sizeof(coordinates));
  const Attributes closed = line({{kCount, "3"}, {kData, "1\\2\\3\\4\\1\\2"}, {kFilled, "Y"}});
  // A polyline counts as closed with 3 points of which the last equals the first; with 2 equal
  // points it stays open, and no fill is saved. On a closed shape "y" is not a yes and is saved as
  // "N". POINT needs exactly one point and ELLIPSE four, so 2 and 3 points lose the object. A
  // count of 65535 would need 131070 numbers, not 4.
  Check(tags::kGraphicObjectSequence, kLine,
        {{closed, closed},
         {line({{kFilled, "Y"}}), kLine},
         {line({{kType, "CIRCLE"}, {kFilled, "y"}}), line({{kType, "CIRCLE"}, {kFilled, "N"}})},
         {line({{kData, "1\\2\\1\\2"}}), line({{kData, "1\\2\\1\\2"}})},
         {line({{kData, as_bytes, "UN"}}), kLine},
         {line({{kType, "POINT"}}), {}},
         {closed + Attributes{{kType, "ELLIPSE"}}, {}},
         {line({{kType, "SPLINE"}}), {}},
         {line({{kUnits, "pixel"}}), {}},
         {line({{kData, "1\\2\\3\\4\\5"}}), {}},
         {line({{kCount, "65535"}}), {}}});
}

TEST(GraphicAnnotation, KeepsThePlacementsOfATextThatAreComplete) {
  const Attributes both = kWord + kAnchor + kBox;
  // Anchor and box are judged apart: when one is faulty, the other still places the text. With
  // neither, or with a blank text, the object goes. A visibility of "YES" is saved as "N", but a
  // missing one costs the anchor.
  Check(tags::kTextObjectSequence, kWord + kBox,
        {{both + Attributes{{kText, "  word\r\n"}}, both},
         {both + Attributes{{kVisible, "YES"}}, both + Attributes{{kVisible, "N"}}},
         {Without(both, kVisible), kWord + kBox},
         {both + Attributes{{kJustification, "left"}}, kWord + kAnchor},
         {both + Attributes{{kCorner, "3"}}, kWord + kAnchor},
         {kWord + kAnchor + Attributes{{kAnchorPoint, "1"}}, {}},
         {both + Attributes{{kText, "  "}}, {}}});
}

TEST(GraphicAnnotation, NeedsALayerAnObjectAndSoundReferences) {
  const Attributes plain = Annotation(tags::kGraphicObjectSequence, {kLine});
  const auto of = [&](const char* frame) {
    const Attributes image = {{0x0008'1150, "1.2"}, {0x0008'1155, "3.4"}, {0x0008'1160, frame}};
    return plain + Attributes{Sequence(tags::kReferencedImageSequence, {image})};
  };
  const Attributes unplaced = Annotation(tags::kTextObjectSequence, {kWord});
  // Only the second annotation comes through: the first has no layer, the third has a text without
  // a placement, and the fourth names frame -3.
  const auto set = Loaded<kModule>(File({Without(plain, kLayer), of("2"), unplaced, of("-3")}));
  EXPECT_EQ(Saved(*set), Dumped(File({of("2")})));

  // 7 is no known unit, so the writer leaves out the only object, and an annotation without
  // written objects makes saving fail.
  set->Front().GetGraphicObjects().At(0).SetUnits(AnnotationUnits{7});
  EXPECT_EQ(Saved(*set), "failed\n");
}

TEST(GraphicAnnotation, ACopyReplacesBothLists) {
  const auto set = Loaded<kModule>(File({Annotation(tags::kGraphicObjectSequence, {kLine}),
                                         Annotation(tags::kTextObjectSequence, {kWord + kBox})}));
  EXPECT_FALSE(set->Front().SetFrom({}));
  ASSERT_TRUE(set->Front().SetFrom(set->Back()));
  EXPECT_TRUE(set->Front().GetGraphicObjects().IsEmpty());
  EXPECT_EQ(set->Front().GetTextObjects().At(0).GetText(), u"word");
}

TEST(GraphicObject, OnlyWhatIsClosedIsFilled) {
  const Points open = {{1, 2}, {3, 4}, {5, 6}};
  TanGraphicObject line(kPixel, GraphicType::kPolyline, true, open), assigned;
  assigned.Assign(line);
  EXPECT_FALSE(line.IsFilled());
  EXPECT_TRUE(line.Equals(assigned));
  EXPECT_FALSE(assigned.Set(kPixel, GraphicType::kEllipse, true, open));

  // Moving the last point to (1, 2) closes both lines. `line` still holds the fill it was built
  // with, but `Assign` stored false in the other one while it was open.
  for (TanGraphicObject* object : {&line, &assigned}) object->GetPoints().At(ndl::kAtEnd).Set(1, 2);
  EXPECT_TRUE(line.IsFilled());
  EXPECT_FALSE(assigned.IsFilled());
  EXPECT_TRUE(line.NotEquals(assigned));
}

TEST(TextObject, ANewPlacementReplacesTheOldOnes) {
  const TanAnchorPoint anchor(kPixel, true, 1, 2);
  const TanBoundingBox box(kPixel, Justification::kLeft, 1, 2, 3, 4),
      unjustified(kPixel, Justification::kUnset, 1, 2, 3, 4);
  // A box without justification is empty. The constructor accepts it because the anchor places the
  // text, but `SetWithBox` has no other placement, so it refuses and keeps the old text.
  TanTextualObject object(u"a", anchor, unjustified);
  EXPECT_FALSE(object.SetWithBox(u"b", unjustified));
  EXPECT_FALSE(object.SetWithAnchorAndBox(u"b", {}, box));
  EXPECT_TRUE(object.GetText() == u"a" && object.GetBoundingBox().IsEmpty());
  EXPECT_TRUE(object.SetWithBox(u"c", box) && object.GetAnchorPoint().IsEmpty());
  EXPECT_TRUE(object.SetWithAnchor(u"", anchor) && object.GetBoundingBox().IsEmpty() && object.IsEmpty());
}

TEST(AnnotationList, RefusesPlacesOutsideItself) {
  const auto refuses = [](const char* text) {
    return testing::ThrowsMessage<std::out_of_range>(testing::StrEq(text));
  };
  const TanAnchorPoint anchor(kPixel, true, 1, 2);
  TanTextualObjectSet texts;
  EXPECT_EQ(texts.Find(ndl::kAtEnd), nullptr);
  texts.InsertWithAnchor(u"last", anchor, ndl::kAtEnd);
  texts.InsertWithAnchor(u"first", anchor, 0);
  EXPECT_THAT([&] { texts.InsertWithAnchor(u"", anchor, 3); }, refuses("out-of-bounds"));
  EXPECT_THAT([&] { texts.Erase(2); }, refuses("out-of-bounds"));
  EXPECT_THAT([&] { texts.At(-2); }, refuses("out-of-bouns"));
  // The refused calls must leave both texts in place, with "last" still at the end.
  EXPECT_EQ(texts.Find(ndl::kAtEnd)->GetText(), u"last");
  texts.Erase(ndl::kAtEnd);
  EXPECT_EQ(texts.At(ndl::kAtEnd).GetText(), u"first");
}

}  // namespace
}  // namespace ndl_impl
