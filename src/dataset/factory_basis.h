#pragma once

#include <string>

#include "dataset/element_factory.h"

namespace NUV_dicom {

// The factory of the three native kinds, and the base of those for compressed pixel data.
class TanDDEFactoryBasis : public iDDEFactory {
 public:
  explicit TanDDEFactoryBasis(TransferSyntaxKind kind) : kind_(kind), encoding_(EncodingOf(kind)) {}

  std::unique_ptr<iDDE> Read(Input& input) override;
  const char* GetLastError() const final { return LastErrorText.empty() ? nullptr : LastErrorText.c_str(); }
  std::unique_ptr<iDDE> MakeFromDDE(const iDDE& source) final;
  std::unique_ptr<iDDE> MakeFromValues(TanTag tag, std::optional<TanVR> vr,
                                       std::span<const DDEArgument> values) final;
  std::unique_ptr<iDDE> MakeSequence(std::uint16_t group, std::uint16_t element, bool undefined_length) final;
  std::unique_ptr<iDDE> MakeItem(bool undefined_length) final;
  std::unique_ptr<iDDE> MakePixelDataFromFragments(TanVR vr,
                                                   std::span<const platform::Bytes> fragments) override;
  // Native, whatever the kind.
  std::unique_ptr<iDDE> MakePixelDataFromBuffer(TanVR vr, platform::Bytes bytes);

  // Of the pixel data that is being converted: the icon's inside an item, else the source data set's.
  bool IsLossyCompressed() const;
  std::uint16_t SamplesPerPixel() const;
  std::uint16_t PixelRepresentation() const;
  struct PaddingRange {
    std::int32_t first;
    std::int32_t last;
  };
  std::optional<PaddingRange> PixelPaddingRange() const;

  // Of the item or data set that is being built.
  PixelDescription GetPixelDescription() const;

 protected:
  // Top-level pixel data goes through these. Here they decode, and copy.
  virtual std::unique_ptr<iDDE> MakePixelDataFromEncapsulated(const TanEPDValue& source) {
    return Decode(source);
  }
  virtual std::unique_ptr<iDDE> MakePixelDataFromNative(const iDDE& source) {
    return CopyNativePixels(source);
  }

  std::unique_ptr<iDDE> CopyNativePixels(const iDDE& source);
  std::unique_ptr<iDDE> Decode(const TanEPDValue& source);

  // The target is the item or data set that is being built.
  const iDDE* FindInTarget(TanTag tag) const;
  bool SetInTarget(TanTag tag, DDEArgument value);
  void DeleteInTarget(TanTag tag);
  bool DescribeColors(std::string_view photometric = "RGB");

  TransferSyntaxKind kind() const { return kind_; }
  TransferSyntaxKind SourceKind() const;

 private:
  std::unique_ptr<iDDE> MakeList(TanTag tag, TanVR vr, bool undefined_length);
  std::unique_ptr<iDDE> JoinPixelData(TanVR vr, std::span<const platform::Bytes> pieces);

  std::unique_ptr<iDDE> CopyValue(const iDDE& source, TanVR vr);
  std::unique_ptr<iDDE> CopyItem(const iDDE& source);
  std::unique_ptr<iDDE> CopySequence(const iDDE& source);

  std::unique_ptr<iDDE> MakePixelDataFromDDE(const iDDE& source);
  std::unique_ptr<iDDE> MakePixelDataInItem(const iDDE& source, TanDDESet& item);
  bool DescribeDecoded(const PixelDescription& before, bool colour);

  const iDDE* FindInSource(TanTag tag) const;

  const TransferSyntaxKind kind_;
  const Encoding encoding_;
  std::string LastErrorText;
  TanDDESet* ItemSet = nullptr;  // the item being built, while its pixel data is converted
};

}  // namespace NUV_dicom
