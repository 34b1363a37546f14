// A DICOM file in memory: preamble, file meta group and content.
#pragma once

#include <array>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "dataset/data_set.h"
#include "dataset/input.h"
#include "file/file_image.h"

namespace NUV_dicom {

struct TanPreamble {
  std::string_view GetPrefix() const { return platform::AsChars(bytes).substr(128); }
  bool HasDICMPrefix() const { return GetPrefix() == "DICM"; }

  std::array<std::uint8_t, 132> bytes = [] {
    std::array<std::uint8_t, 132> usual{};
    std::ranges::copy(std::string_view("DICM"), usual.begin() + 128);
    return usual;
  }();
};

// Where the top-level Pixel Data stands in the file, so that frames can be fetched without parsing it again.
struct PixelDataLocation {
  std::uint64_t tag_position;
  std::uint64_t value_position;
  TanVR vr;
  std::uint32_t length;  // `kUndefinedLength` when it is encapsulated
};

// Every reader first empties the object and answers a message, which is empty on success. After a failure the
// data sets keep what was read before it, and the name stays. `tolerant` drops elements that are out of
// order. Readers throw when the registry can't be started, and may when memory is short. One thread at a
// time.
class TanDicomFileObject {
 public:
  TanDicomFileObject();
  // Converts every element, but not the preamble. A copy that can't be made whole is empty, and has a
  // message.
  TanDicomFileObject(const TanDicomFileObject& source);
  // `source` may then only be assigned to or destroyed.
  TanDicomFileObject(TanDicomFileObject&& source) noexcept;
  TanDicomFileObject& operator=(TanDicomFileObject source) noexcept;
  ~TanDicomFileObject();

  std::string ReadFromFile(std::string_view name, bool tolerant = false);
  std::string ReadFromStream(std::istream& stream, bool tolerant = false);
  std::string ReadFromMemory(platform::Bytes bytes, bool tolerant = false);
  // These end before the group of the pixel data.
  std::string ReadFromFileUpToPixelData(std::string_view name, bool tolerant = false);
  std::string ReadFromStreamUpToPixelData(std::istream& stream, bool tolerant = false);
  std::string ReadFromMemoryUpToPixelData(platform::Bytes bytes, bool tolerant = false);
  // These have the whole file in memory for a while, read or mapped.
  std::string ReadFromFileImage(std::string_view name, bool use_virtual_memory, bool tolerant = false);
  std::string ReadWholeFile(std::string_view name, bool tolerant = false) {
    return ReadFromFileImage(name, true, tolerant);
  }
  // These end behind the meta group. On success the caller has the file's `image`, or with a `limit` no more
  // than so many bytes of it.
  std::string ReadHeaderFromMemory(platform::Bytes bytes, bool tolerant = false);
  std::string ReadHeaderFromFileImage(std::string_view name, bool use_virtual_memory,
                                      std::optional<FileImage>& image, std::uint64_t limit = 0,
                                      bool tolerant = false);

  // Of the last read.
  const std::string& GetMessage() const;
  void Clear();

  // Empty when it was read from a stream or from memory.
  const std::string& GetFileName() const;
  void SetFileName(std::string_view name);

  const TanPreamble& GetPreamble() const;
  TanIOD& GetMetaGroup();
  TanIOD& GetContent();
  const TanIOD& GetMetaGroup() const;
  const TanIOD& GetContent() const;
  bool HasContent() const { return !GetContent().IsEmpty() && GetContent().IsValid(); }
  const std::optional<PixelDataLocation>& GetPixelDataLocation() const;

  TransferSyntaxKind GetContentKind() const;
  std::string GetTransferSyntaxUID() const { return GetContent().GetTransferSyntaxUID(); }
  std::string GetModality() const;

 private:
  struct State;
  class Reader;

  std::unique_ptr<State> state_;  // apart, because elements point at their data sets
};

}  // namespace NUV_dicom
