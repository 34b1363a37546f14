// How a lookup table stands in a data set: as a descriptor and its data.
#pragma once

#include <optional>

#include "module/attribute_writer.h"
#include "module/presentation/lut_table.h"

namespace ndl_impl {

struct LUTTags {
  TanTag descriptor;
  TanTag data;
};

// Whether there is a descriptor, and it gives entries of 8 bits.
bool DescribesBytes(const AttributeReader& data, LUTTags where);

// Nothing without a descriptor or data. Bytes must be as many as described, one or two to a word; words that
// are missing are 0, and those too many are left out.
std::optional<TanLUTDataGeneral> ReadLUT(const AttributeReader& data, LUTTags where, bool as_bytes);
// One entry to a word. False too for a table that no descriptor can describe.
bool WriteLUT(AttributeWriter& target, LUTTags where, const TanLUTDataGeneral& table);

// The same for an item of a Modality, VOI or Presentation LUT Sequence. Such items may be thousands, so one
// whose data has less than a byte for each entry is refused: a few of them would ask for gigabytes.
std::optional<TanLUTData> ReadLUTSequenceItem(const AttributeReader& data);
bool WriteLUTSequenceItem(AttributeWriter& target, const TanLUTData& table);

}  // namespace ndl_impl
