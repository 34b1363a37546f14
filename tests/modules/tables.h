// Lookup tables, windows, displayed areas and spatial transformations as text.
#pragma once

#include <numeric>

#include "module/presentation/displayed_area.h"
#include "module/presentation/modality_lut.h"
#include "module/presentation/palette_color_lut.h"
#include "module/presentation/presentation_lut.h"
#include "module/presentation/softcopy_voi_lut.h"
#include "module/presentation/spatial_transformation.h"
#include "tests/modules/fields.h"

// Its descriptor, its first entries and the sum of all.
inline std::string Describe(const std::string& name, const ndl_impl::TanLUTDataGeneral& table) {
  constexpr std::size_t kMostShown = 4;
  // A span may not be cut longer than it is, hence the minimum: a table of 2 entries shows both,
  // one of 256 only the first 4. The sum still reveals a change in the others. It starts from a
  // 64-bit zero because that sets the type of the addition: 65536 entries of 65535 make
  // 4294901760, too much for an `int`.
  const auto entries = table.GetWords();
  return Field(name, table.GetCount(), table.GetFirstMapped(), table.GetOutputBits()) +
         Field("begins", std::span(entries).first(std::min(entries.size(), kMostShown))) +
         Field("sum", std::accumulate(entries.begin(), entries.end(), std::int64_t{0}));
}

// What every grey LUT item answers, then its table if it has one.
std::string DescribeLUT(const auto& item) {
  std::string text = Field("range", item.GetMinValue(), item.GetMaxValue()) + Field("zero", item.GetValue(0));
  // The table is put in front of the range and the value for 0. An item without a table, such as a
  // window, shows only those two.
  if (item.GetTable()) text = Describe("table", *item.GetTable()) + text;
  return item.GetExplanation().empty() ? text : text + Field("explanation", item.GetExplanation());
}

inline std::string Describe(const ndl::iDICOM_MODALITY_LUT& item) {
  // The enumerator itself is the index, so its values must run from 0 to 3 in the order of these
  // texts. A new type needs a new entry.
  constexpr const char* kTypes[] = {"", "OD", "HU", "US"};
  const std::string type = Field("type", kTypes[static_cast<int>(item.GetModalityLUTType())]);
  const auto* rescale = item.GetFormula();
  // Without a formula the item is described by its table. With one, the range is not written, only
  // the slope, the intercept and the value for 0.
  if (!rescale) return type + DescribeLUT(item);
  return type + Field("slope", rescale->slope) + Field("intercept", rescale->intercept) +
         Field("zero", item.GetValue(0));
}

inline std::string Describe(const ndl::iDICOM_VOI_LUT& item) {
  const auto* window = item.GetFormula();
  if (!window) return DescribeLUT(item);
  // Nonzero `sigmoid_bits` only changes the name of the field. Unlike a rescale formula, a window
  // also gets the range and the explanation, from `DescribeLUT`.
  return Field(window->sigmoid_bits ? "sigmoid" : "window", window->center, window->width) +
         DescribeLUT(item);
}

// The items follow one another without separators, and the images that they apply to come once,
// after all of them.
inline std::string Describe(const ndl::VOILUTSet& set) {
  std::string text;
  for (const ndl::iDICOM_VOI_LUT& item : set) text += Describe(item);
  return text + Describe(set.ReferencedImages());
}

inline std::string Describe(const ndl::iDICOM_PRESENTATION_LUT& item) {
  // The shape is shown only when there is no table to show instead.
  return item.GetTable() ? DescribeLUT(item) : Field("shape", item.GetShape());
}

// Relies on each of the three channels having a table.
inline std::string Describe(const ndl::iPALETTE_COLOR_LUT& item) {
  return Describe("red", *item.Red().GetTable()) + Describe("green", *item.Green().GetTable()) +
         Describe("blue", *item.Blue().GetTable());
}

inline std::string Describe(const ndl::iDISPLAYED_AREA& item) {
  const platform::Point from = item.GetTopLeftHandCorner(), to = item.GetBottomRightHandCorner();
  return Field("from", from.x, from.y) + Field("to", to.x, to.y) +
         Field("mode", item.GetPresentationSizeMode()) +
         Field("spacing", item.GetRowSpacing(), item.GetColumnSpacing()) +
         Field("aspect", item.GetAspectRatio()) + Field("magnification", item.GetMagnification()) +
         Describe(item.ReferencedImages());
}

inline std::string Describe(const ndl::iSPATIAL_TRANSFORMATION& item) {
  return Field("rotation", item.GetRotation()) + Field("flip", item.GetHorizontalFlip());
}
