#pragma once

#include <iosfwd>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "dataset/data_set.h"
#include "dataset/element_factory.h"

namespace NUV_dicom {

// Where a parse ends before its input does.
struct ParseBounds {
  std::optional<TanTag> stop = std::nullopt;  // behind this element, or before a later one
  bool with_group = false;                    // also where the stop tag's group gives way to an earlier one
  std::uint64_t length = std::numeric_limits<std::uint64_t>::max();
};

struct ParseResult {
  explicit operator bool() const { return ok; }

  bool ok;
  std::uint64_t consumed;  // by the whole elements that were read
};

// Reads whole data sets of one kind, and converts those of any kind into it. `TanIODFactory` makes one.
// A target isn't emptied first, and keeps what it got before a failure. One thread at a time.
class iIODFactory {
 public:
  iIODFactory(std::unique_ptr<iDDEFactory> elements, TransferSyntaxKind kind, std::uint8_t quality);
  iIODFactory(const iIODFactory&) = delete;
  iIODFactory& operator=(const iIODFactory&) = delete;

  std::unique_ptr<TanIOD> MakeIOD() const;

  // Reads elements until at most 4 bytes are left.
  //
  // An element that is invalid or out of order is appended and fails the parse; one that can't be made leaves
  // an empty one of its tag. `tolerant` drops those out of order and goes on, and leaves no empty one.
  ParseResult Parse(TanDDESet& target, Input& input, const ParseBounds& bounds, bool tolerant);
  ParseResult ParseBuffer(TanDDESet& target, platform::Bytes bytes, bool tolerant);
  ParseResult ParseBufferUpTo(TanDDESet& target, platform::Bytes bytes, TanTag stop, bool tolerant);
  ParseResult ParseStream(TanDDESet& target, std::istream& stream, std::uint64_t limit, bool tolerant);
  ParseResult ParseStreamUpTo(TanDDESet& target, std::istream& stream, std::uint64_t limit, TanTag stop,
                              bool tolerant);

  // Converts all elements but the group lengths beyond group 0002; pixel data is decoded or compressed as
  // the kind wants, and its description follows. `tolerant` skips private elements that can't be converted.
  bool CopySet(TanDDESet& target, const TanDDESet& source, bool tolerant);
  bool AddDDEsFromSet(TanDDESet& target, const TanDDESet& source, bool tolerant) {
    return CopySet(target, source, tolerant);
  }
  // Skips nothing.
  bool AddDDEsFromSets(TanDDESet& target, std::span<const TanDDESet* const> sources);

  // What ended the last operation, or the element that it dropped last. May be empty after a failure: when an
  // element didn't fit into the buffer, the stream failed, or memory was short.
  const std::string& GetLastError() const { return last_error_; }

 private:
  enum class Step { kDone, kUnread, kOutOfOrder };

  void Begin(TanDDESet& target, const TanDDESet* source);
  ParseResult ParseFrom(TanDDESet& target, std::istream& stream, const ParseBounds& bounds, bool tolerant);
  Step ParseElement(Input& input, TanTag tag, bool up_to_tag, bool tolerant);
  void ReportUnread(TanTag tag, platform::Bytes record, bool up_to_tag, bool tolerant);
  bool CopyElement(const iDDE& element);

  const std::unique_ptr<iDDEFactory> elements_;
  const TransferSyntaxKind kind_;
  std::string last_error_;
  // Of the operation in progress; the element factory asks for them only then.
  TanDDESet* target_ = nullptr;
  const TanDDESet* source_ = nullptr;
};

}  // namespace NUV_dicom
