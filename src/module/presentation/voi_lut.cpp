/*
 * Turns the window attributes of a data set into VOI items and back, and maps values through a
 * window. The attributes are parallel lists, which WindowLists cuts or fills to one length so that
 * an index stands for one window. Saving starts from the lists already in the target, appends the
 * windows of the set and writes the lists back as a whole. Tables go past this code.
 */
#include "module/presentation/voi_lut.h"

#include "module/terms.h"

namespace ndl_impl {
namespace {

using ndl::LUTKind;

constexpr TanTag kWindowWidth = 0x0028'1051;
constexpr TanTag kWindowExplanation = 0x0028'1055;
constexpr TanTag kVOILUTFunction = 0x0028'1056;

constexpr Term<LUTKind> kFunctions[] = {{LUTKind::kLinearWindow, "LINEAR"},
                                        {LUTKind::kSigmoidWindow, "SIGMOID"}};

// The windows of a data set: three lists of one length, whatever the attributes' own.
struct WindowLists {
  explicit WindowLists(const AttributeReader& data)
      : centers(data.Decimals(tags::kWindowCenter)),
        widths(data.Decimals(kWindowWidth)),
        explanations(data.WideTexts(kWindowExplanation)) {
    // Centres "40\400" with the width "400" make one window, 40 and 400. Missing explanations
    // become empty texts.
    const std::size_t count = std::min(centers.size(), widths.size());
    centers.resize(count);
    widths.resize(count);
    explanations.resize(count);
  }

  bool Write(AttributeWriter& target) const {
    std::u16string joined;
    for (const std::u16string& text : explanations) joined += text + u'\\';
    // Drops the separator after the last text. This needs at least one window, which WriteItems
    // ensures by calling Write only after the lists have grown.
    joined.pop_back();
    // Nothing but separators means that no window is explained, and the attribute is deleted.
    const bool is_explained = joined.find_first_not_of(u'\\') != joined.npos;
    return target.PutAll(tags::kWindowCenter, centers) && target.PutAll(kWindowWidth, widths) &&
           target.PutOrDelete(kWindowExplanation, is_explained ? joined : u"");
  }

  std::vector<double> centers;
  std::vector<double> widths;
  std::vector<std::u16string> explanations;
};

// Passes over a table.
bool WriteWindowItem(AttributeWriter& target, const TanVOIObject& item, WindowLists& lists) {
  const WindowFormula* window = item.GetFormula();
  if (!window) return true;
  lists.centers.push_back(window->center);
  lists.widths.push_back(window->width);
  lists.explanations.push_back(window->explanation);
  // A function that is already there stays, so a sigmoid window saved behind linear ones becomes
  // linear.
  return target.Written().Has(kVOILUTFunction) ||
         target.Put(kVOILUTFunction, TextOf(kFunctions, item.GetKind()));
}

}  // namespace

std::int32_t WindowFormula::GetValue(std::int32_t input) const {
  // Also keeps a width of 0 out of the division below.
  if (IsEmpty()) return input;
  const long double value = input;
  if (sigmoid_bits) {
    // With 12 bits the maximum is 4095, and an input at the centre gives 4095 / 2, truncated to
    // 2047.
    const long double maximum = std::ldexp(1.0L, *sigmoid_bits) - 1;
    return Truncate(maximum / (1 + std::exp(-4 * (value - center) / width)));
  }
  if (value < GetFirstMapped()) return Truncate(GetFirstMapped());
  return value > GetLastMapped() ? Truncate(GetLastMapped()) : input;
}

bool WindowFormula::operator==(const WindowFormula& other) const {
  return GetKind() == other.GetKind() && center == other.center && width == other.width &&
         explanation == other.explanation;
}

void ReadWindowItems(const AttributeReader& data, Items<TanVOIObject>& items) {
  std::optional<std::int32_t> sigmoid_bits;
  if (CodeOf(kFunctions, data.Text(kVOILUTFunction)) == LUTKind::kSigmoidWindow) {
    // The 0 matters: without a value the window would count as linear. With 0 bits the maximum is
    // 0, and so is each result.
    sigmoid_bits = data.Number<std::uint16_t>(tags::kBitsStored).value_or(0);
  }
  const WindowLists lists(data);
  for (std::size_t i = 0; i < lists.centers.size(); ++i) {
    const WindowFormula window(lists.centers[i], lists.widths[i], lists.explanations[i], sigmoid_bits);
    AppendUnlessEmpty(items, TanVOIObject(window));
  }
}

bool WindowSource::WriteItems(AttributeWriter& target, const ndl::VOILUTSet& set) {
  WindowLists lists(target.Written());
  const std::size_t present = lists.centers.size();
  const bool whole = WriteToIOD(target, set, [&](AttributeWriter&, const TanVOIObject& item) {
    return WriteWindowItem(target, item, lists);
  });
  // Without a new window the attributes keep their old values, even lists of unequal length. Write
  // comes before the test of `whole`, so windows gathered ahead of a failing item are still saved.
  return (lists.centers.size() == present || lists.Write(target)) && whole;
}

}  // namespace ndl_impl
