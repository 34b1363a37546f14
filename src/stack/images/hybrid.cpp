#include "stack/images/hybrid.h"

namespace ndl {
namespace {

using ndl_impl::AttributeReader;
using NUV_dicom::MakeTag;
using NUV_dicom::TanTag;

constexpr TanTag kTableHeight = 0x0018'1130;
constexpr TanTag kRotationInformationSequence = 0x0054'0052;

struct PrivateAttribute {
  std::string_view creator;
  std::uint16_t group;
  std::uint8_t element;  // within the creator's block
};
constexpr PrivateAttribute kHybridValues[] = {{"GEMS_GENIE_1", 0x0011, 0x31},
                                              {"GEHC_HYBRID_01", 0x0031, 0x02}};

std::string ReadText(const AttributeReader& image, const PrivateAttribute& attribute) {
  constexpr std::uint16_t kFirstBlock = 0x10, kLastBlock = 0xFF;
  for (std::uint16_t block = kFirstBlock; block <= kLastBlock; ++block) {
    if (image.Text(MakeTag(attribute.group, block)) == attribute.creator) {
      return image.Text(MakeTag(attribute.group, block << 8 | attribute.element));
    }
  }
  return "";
}

double ReadTableHeight(const AttributeReader& image) {
  const AttributeReader holder =
      image.HasValue(kTableHeight) ? image : image.FirstItem(kRotationInformationSequence);
  return holder.Decimal(kTableHeight).value_or(0);
}

}  // namespace

HybridInfo ReadHybridInfo(const AttributeReader& image) {
  for (const PrivateAttribute& attribute : kHybridValues) {
    if (std::string value = ReadText(image, attribute); !value.empty()) {
      return {ReadTableHeight(image), std::move(value)};
    }
  }
  return {};
}

}  // namespace ndl
