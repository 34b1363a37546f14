// The framework, on a module of its own whose items are numbers.
#include "module/module.h"

#include <gmock/gmock.h>

#include <thread>

#include "tests/data_sets.h"

namespace ndl_impl {
namespace {

// No enumerator has this value, so the specialization below can't collide with that of a real
// module. The cast is valid because the enum has a fixed underlying type that holds 200.
constexpr auto kModule = static_cast<ndl::ModuleNumber>(200);
constexpr TanTag kKey = tags::kInstanceNumber;
constexpr TanTag kSequence = tags::kReferencedSeriesSequence;

// These make the reader or the copy throw; the writer passes over the last.
constexpr std::int32_t kMalformed = 13, kTooLarge = 99, kUncopyable = 66, kUnwritten = 50;

// The least that a set asks of an item: a default value that is empty, and a copy. The move is
// declared because the copy constructor would otherwise suppress it, and moving must not throw as
// copying 66 does.
struct Number {
  explicit Number(std::int32_t its_value = 0) : value(its_value) {}
  Number(Number&&) = default;
  Number(const Number& other) : value(other.value) {
    if (value == kUncopyable) throw std::bad_alloc();
  }
  bool IsEmpty() const { return value == 0; }

  std::int32_t value;
};

void ReadNumbers(const AttributeReader& data, Items<Number>& items) {
  for (const std::int32_t value : data.Integers(kKey)) {
    // The two exceptions have different reach: this one costs only the sequence item being read,
    // while `std::bad_alloc` ends the whole load.
    if (value == kMalformed) throw std::out_of_range("vector");
    if (value == kTooLarge) throw std::bad_alloc();
    AppendUnlessEmpty(items, Number(value));
  }
}

// Answers true so that the save goes on. Numbers read at the top level are thus saved into the
// sequence only.
bool WriteNothing(AttributeWriter&, const Number&) { return true; }
bool WriteNumber(AttributeWriter& target, const Number& item) {
  // Passing over an item is a success without output, not a failure that would end the save.
  return item.value == kUnwritten || target.Put(kKey, item.value);
}

}  // namespace

template <>
struct TanDICOMObjectModule<kModule>
    : BothSources<TanDICOMObjectModuleSetFromIOD<kKey, ReadNumbers, WriteNothing>,
                  TanDICOMObjectModuleSetFromSQ<kSequence, ReadNumbers, WriteNumber>> {
  using Factory = ItemFactory<Number>;
  static constexpr char kTagText[] = "NUMBERS";
};

namespace {

using Set = TanDICOMObjectModuleSet<kModule>;
using Values = std::vector<std::int32_t>;
using testing::StrEq;
using testing::ThrowsMessage;

constexpr char kNotLoaded[] = "error-occured-during-initialization-of-DICOM-object-module-NUMBERS";
constexpr char kNoAccess[] = "error-occured-during-access-to-DICOM-object-module-NUMBERS";

Values ValuesOf(const Set& set) {
  Values values;
  for (const Number& item : set) values.push_back(item.value);
  return values;
}

// Unlike a load, this can leave a 0 in the set: `Insert` adds an empty item, and nothing drops it
// later.
void Fill(Set& set, const Values& values) {
  for (const std::int32_t value : values) set.Insert(ndl::kAtEnd).value = value;
}

Attributes With(std::int32_t value) { return {{kKey, std::to_string(value)}}; }

TEST(ModuleSet, KeepsWhatCanBeRead) {
  const struct {
    const char* name;
    Attributes data;
    Values want;
  } cases[] = {
      {"top level first", {{kKey, "1\\2"}, Sequence(kSequence, {With(3), {}, With(4)})}, {1, 2, 3, 4}},
      {"nothing usable at the top", {{kKey, ""}, Sequence(kSequence, {With(3)})}, {3}},
      {"a bad last item", {Sequence(kSequence, {With(3), With(0)})}, {3}},
      {"a reader that throws", {Sequence(kSequence, {With(3), {{kKey, "4\\13"}}, With(5)})}, {3, 5}},
      {"no sequence after all", {{kKey, "1"}, {kSequence, "bytes", "UN"}}, {1}},
      {"memory is short", {Sequence(kSequence, {With(3), With(kTooLarge)})}, {}},
      {"absent", {}, {}},
  };
  // One set serves all cases, so each load must also remove the items and the error of the case
  // before. In "a reader that throws", the 4 is lost along with the 13 because both belong to the
  // same sequence item.
  Set set;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // Gives the load a referenced image to remove.
    set.ReferencedImages().Insert(0);
    EXPECT_EQ(set.Load(FileWith(c.data)), !c.want.empty());
    EXPECT_EQ(ValuesOf(set), c.want);
    EXPECT_EQ(set.GetLastError(), c.want.empty() ? kNotLoaded : "");
    EXPECT_EQ(set.ReferencedImages().Count(), 0);
  }
}

TEST(ModuleSet, AWrongIndexChangesNoItem) {
  Set set;
  const auto refuses = ThrowsMessage<std::out_of_range>(StrEq(kNoAccess));
  EXPECT_THAT([&] { set.Front(); }, refuses);
  // On an empty set `Back` asks for `size() - 1`, which wraps round to the largest index and fails
  // the range check.
  EXPECT_THAT([&] { set.Back(); }, refuses);
  Fill(set, {1, 3});
  set.Insert(1).value = 2;
  // With three items, 3 would still be a valid place, directly behind the last; 4 is the first
  // that is refused.
  EXPECT_THAT([&] { set.Insert(4); }, refuses);
  EXPECT_THAT([&] { set.Insert(-2); }, refuses);
  EXPECT_THAT([&] { set.Erase(-1); }, refuses);
  EXPECT_THAT([&] { set.At(3); }, refuses);
  EXPECT_EQ(set.Back().value, 3);
  // The successful `Back` has wiped the error of the refused `At(3)`.
  EXPECT_EQ(set.GetLastError(), "");
  // `Get` doesn't throw, but it records the failure all the same.
  EXPECT_EQ(set.Get(-1), nullptr);
  EXPECT_EQ(set.GetLastError(), kNoAccess);
  set.Erase(0);
  EXPECT_EQ(ValuesOf(set), (Values{2, 3}));
}

TEST(ModuleSet, IsCopiedWholeOrWithoutItems) {
  Set source;
  Fill(source, {1, 2});
  source.ReferencedImages().Append({"1.2", "3.4", 1});
  Set copy = source;
  // The copy has items of its own, so this must not show in the source.
  copy.Front().value = 7;
  EXPECT_EQ(ValuesOf(source), (Values{1, 2}));
  EXPECT_EQ(ValuesOf(copy), (Values{7, 2}));
  EXPECT_EQ(copy.ReferencedImages(), source.ReferencedImages());
  // Assigning to itself must return before the set is cleared, or its items would be lost.
  EXPECT_TRUE(copy.Assign(copy));
  EXPECT_EQ(copy.Count(), 2);

  // The source is now 1, 2, 66. The first two are copied before the third fails, and they must not
  // remain.
  Fill(source, {kUncopyable});
  EXPECT_FALSE(copy.Assign(source));
  EXPECT_TRUE(copy.IsEmpty());
  EXPECT_EQ(copy.GetLastError(), kNotLoaded);
  EXPECT_EQ(ndl::TanDICOMObjectModuleFactory<kModule>::CreateCopy(source), nullptr);
}

TEST(ModuleSet, AddsToTheSequencesThatAreThere) {
  const auto image = [](const char* uid) { return Attributes{{0x0008'1150, "1.2"}, {0x0008'1155, uid}}; };
  const Attributes old = {Sequence(kSequence, {With(1), {}}),
                          Sequence(tags::kReferencedImageSequence, {image("3")})};
  Set set;
  set.ReferencedImages().Append({"1.2", "4", 0});
  Fill(set, {kUnwritten});
  // When no item writes anything, the target stays as it was: even its empty sequence item
  // remains, and image 4 is not added.
  EXPECT_EQ(Saved(set, old), Dumped(old));

  // The set now holds 50, 2 and 3. The old 1 stays in front, the empty item goes, and the 50
  // leaves no gap.
  Fill(set, {2, 3});
  EXPECT_EQ(Saved(set, old), Dumped({Sequence(kSequence, {With(1), With(2), With(3)}),
                                     Sequence(tags::kReferencedImageSequence, {image("3"), image("4")})}));
}

TEST(ModuleSet, AFailedSaveSaysSo) {
  Set set;
  // The 0 in the middle makes the save fail: the 1 stays written, and the 2 is never reached.
  Fill(set, {1, 0, 2});
  NUV_dicom::TanDicomFileObject file = FileWith({});
  const NUV_dicom::TanDDEFactory factory(file.GetContent().GetTransferSyntaxKind());
  AttributeWriter target(file.GetContent(), *factory.Get());
  EXPECT_FALSE(WriteToSQ(target, kSequence, set, WriteNumber));
  EXPECT_EQ(Dump(file.GetContent()), Dumped({Sequence(kSequence, {With(1)})}));

  // Without the 0, the refusal below can come only from the target, which has no transfer syntax.
  set.Erase(1);
  NUV_dicom::TanIOD without_syntax;
  EXPECT_FALSE(set.Save(without_syntax));
  EXPECT_TRUE(without_syntax.IsEmpty());
}

TEST(ModuleSet, IsReadByManyThreadsAtOnce) {
  const auto set = Loaded<kModule>(With(7));
  const auto read = [&] { EXPECT_EQ(std::as_const(*set).Front().value, 7); };
  // The threads are joined when the array is destroyed, which comes before `read` and `set` go, as
  // they were declared earlier.
  const std::jthread threads[] = {std::jthread(read), std::jthread(read)};
}

}  // namespace
}  // namespace ndl_impl
