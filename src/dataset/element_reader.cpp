/*
 * Reads one DICOM element from a buffer or stream, together with everything nested in it. `Read`
 * peeks at a header, and `ReadElement` chooses by tag, VR and length how to go on. Sequences,
 * items and fragments share the loop in `ReadMembers`, which leads back to `ReadElement` for the
 * elements of an item. `Scope` is passed by value, so wire encoding, end, depth and pixel sign
 * reach inwards but never leak back out. A header is consumed only in `Begin`; the error state
 * lives in the reader and is turned into text by `ErrorText`.
 */
#include "dataset/element_reader.h"

#include <algorithm>
#include <limits>

#include "dataset/pixel_description.h"
#include "element/encapsulated_pixel_data.h"
#include "element/registry.h"
#include "element/value_buffer.h"

namespace NUV_dicom {
namespace {

constexpr char kStreamFailed[] = "Incorrect file stream operation.";

// Implicit VR doesn't tell whether these have a sign. They have one when the pixels do.
constexpr TanTag kSignedWithPixels[] = {0x0018'9810, 0x0022'1452, 0x0028'0071, 0x0028'0104, 0x0028'0105,
                                        0x0028'0106, 0x0028'0107, 0x0028'0108, 0x0028'0109, 0x0028'0110,
                                        0x0028'0111, 0x0028'0120, 0x0028'0121, 0x0028'1100, 0x0028'1101,
                                        0x0028'1102, 0x0028'1103, 0x0028'1111, 0x0028'1112, 0x0028'1113,
                                        0x0028'3002, 0x0040'9211, 0x0040'9216, 0x0060'3004, 0x0060'3006};

// Both tests are needed, since `CutOff` can return an element that exists but is invalid.
bool IsSound(const std::unique_ptr<iDDE>& element) { return element && element->IsValid(); }

}  // namespace

// The kind settles the encoding that elements are held in and whether top-level pixel data is
// encapsulated. The callback must be callable: it is asked when no pixel representation has been
// read in the scope.
ElementReader::ElementReader(Input& input, TransferSyntaxKind kind, std::function<bool()> has_signed_pixels)
    : input_(input),
      encoding_(EncodingOf(kind)),
      encapsulates_(IsCompressed(kind)),
      has_signed_pixels_(std::move(has_signed_pixels)) {}

std::unique_ptr<iDDE> ElementReader::Read() {
  const Scope scope = {.wire = encoding_, .end = input_.end(), .depth = 0};
  return ReadElement(PeekHeader(scope), scope);
}

std::string ElementReader::ErrorText() const {
  // Each sequence or item sets this flag anew, and a failure unwinds without opening another, so
  // it still tells of the last one.
  if (too_deep_) return "Sequences are nested more than " + std::to_string(kMaxDepth) + " deep";
  return input_.IsStream() ? failed_at_ : "";
}

TanDDEHeader ElementReader::PeekHeader(const Scope& scope) {
  // The position must not have passed `scope.end`, because the difference is unsigned. Near the
  // end fewer bytes are peeked at, so a header can't borrow bytes from behind its list.
  const auto count = std::min<std::uint64_t>(TanDDEHeader::kMaxSize, scope.end - input_.position());
  TanDDEHeader header = TanDDEHeader::ReadFromBuffer(input_.Peek(count), scope.wire);
  // The binary search needs `kSignedWithPixels` in ascending order, so a new tag has to go in its
  // place.
  if (!scope.wire.explicit_vr && header.vr == "US" &&
      std::ranges::binary_search(kSignedWithPixels, header.tag) && HasSignedPixels(scope)) {
    header.vr = "SS";
  }
  return header;
}

bool ElementReader::HasSignedPixels(const Scope& scope) const {
  return scope.has_signed_pixels ? *scope.has_signed_pixels : has_signed_pixels_();
}

// Takes the header and makes its element, empty. All elements are held in the data set's own encoding,
// whatever the wire's, so that the data set can be written as it stands.
std::unique_ptr<iDDE> ElementReader::Begin(const TanDDEHeader& header, TanVR vr, ValueKind kind) {
  if (!header.valid || !input_.Skip(header.Size())) return nullptr;
  TanDDEHeader held = TanDDEHeader::Make(encoding_, header.tag, vr);
  held.length = header.length;
  auto element = MakeElement(held, kind);
  // The header has been skipped by now, so this is the position of the value.
  if (element) element->SetSourcePosition(input_.position());
  return element;
}

// Only a stream in explicit VR yields an element for input that ends too early; otherwise the
// answer is null. Text is left in the element only if its header was valid. An invalid header may
// belong to any kind, even a sequence, and gets here before the kinds are told apart.
std::unique_ptr<iDDE> ElementReader::CutOff(const TanDDEHeader& header, ValueKind kind) {
  if (!input_.IsStream() || !encoding_.explicit_vr) return nullptr;
  input_.Fail();
  auto element = MakeElement(header, kind);
  if (element && header.valid) element->AsBuffer()->Invalidate(HoldsNumbers(kind) ? "" : kStreamFailed);
  return element;
}

std::unique_ptr<iDDE> ElementReader::ReadElement(const TanDDEHeader& header, Scope scope) {
  // Items and delimiters are recognised by tag before the VR is looked at.
  if (header.tag == tags::kItem) return ReadItem(header, scope);
  if (IsDelimiter(header.tag)) return scope.wire.explicit_vr ? ReadDelimiter(header) : nullptr;
  if (!header.vr.IsWellFormed()) return nullptr;
  const ValueKind kind = TraitsOf(header.vr).kind;
  if (!header.valid) return CutOff(header, kind);
  // Compressed data sets may have native icons, and native ones compressed icons.
  if (header.tag == tags::kPixelData && (scope.depth == 0 ? encapsulates_ : header.IsUndefinedLength())) {
    return ReadFragments(header, scope);
  }
  if (header.vr == "UN" && header.IsUndefinedLength()) {
    // The content of such an element is in implicit little endian even within explicit or big
    // endian data. Only this copy of the scope changes, so the elements that follow are read as
    // before.
    scope.wire = EncodingOf(TransferSyntaxKind::kImplicitLittle);
    return ReadSequence(header, scope);
  }
  if (kind == ValueKind::kSequence) return ReadSequence(header, scope);
  auto element = ReadValue(header, kind, scope);
  // The element keeps its raw bytes and gets the decoded form beside them. A UN (0008,1140) with
  // the bytes FEFF00E0 00000000 gets a sequence of one empty item.
  if (header.vr == "UN" && IsSound(element)) element->SetNamed(ReadNamed(*element, scope));
  return element;
}

// Whoever wrote "UN" didn't know the element, and kept the bytes that implicit VR has for it. Null when the
// dictionary doesn't know it either, and when they aren't what that says.
std::unique_ptr<iDDE> ElementReader::ReadNamed(const iDDE& unnamed, Scope scope) {
  constexpr TransferSyntaxKind kKind = TransferSyntaxKind::kImplicitLittle;
  const platform::Bytes value = unnamed.Data();
  const bool is_known = nuv_dicom_impl::TanDDERegistry().VR(unnamed.Tag()) != "UN";
  // In implicit VR the dictionary has already been asked. This test also ends the recursion, as
  // the inner reader below works in an implicit scope.
  if (!scope.wire.explicit_vr || !is_known || value.empty() || unnamed.Tag() == tags::kPixelData)
    return nullptr;

  // The value gets an implicit header, which has no room for a VR, so `PeekHeader` takes the
  // dictionary's instead of "UN".
  TanDDEHeader header = TanDDEHeader::Make(EncodingOf(kKind), unnamed.Tag(), "UN");
  header.length = value.size();
  const auto encoded = header.Encode();
  std::vector<std::uint8_t> record(encoded.begin(), encoded.begin() + header.Size());
  record.insert(record.end(), value.begin(), value.end());
  Input input(record);
  ElementReader reader(input, kKind, has_signed_pixels_);
  scope.wire = EncodingOf(kKind);
  // Positions now count within the record, so the old end would be meaningless. Depth and pixel
  // sign are kept, so wrapping a sequence in UN doesn't evade the nesting limit.
  scope.end = input.end();
  auto element = reader.ReadElement(reader.PeekHeader(scope), scope);
  return IsSound(element) ? std::move(element) : nullptr;
}

std::unique_ptr<iDDE> ElementReader::ReadValue(const TanDDEHeader& header, ValueKind kind, Scope scope) {
  const std::uint64_t length = header.IsUndefinedLength() ? 0 : header.length;
  // The header hasn't been consumed yet and so counts too. The test comes before the allocation,
  // so a length that runs past the enclosing list reserves no memory.
  if (header.Size() + length > scope.end - input_.position()) return CutOff(header, kind);
  auto element = Begin(header, header.vr, kind);
  if (!element || length == 0) return element;

  TanValueBuffer& value = *element->AsBuffer();
  const std::uint8_t width = TraitsOf(header.vr).width;
  // Numbers are kept whole: of 5 bytes of US, 4 are stored and 1 is skipped, which leaves the
  // input at the next element.
  const std::uint64_t remainder = HoldsNumbers(kind) ? length % width : 0;
  if (!value.Allocate(length - remainder)) return element;
  if (!input_.Read(value.Data()) || !input_.Skip(remainder)) return CutOff(header, kind);
  // Swaps in place when the wire differs from the held order, as for implicit little endian
  // content inside a big endian data set.
  if (scope.wire.order != value.order()) CopySwapped(value.Data(), value.Data().data(), width);
  return element;
}

std::unique_ptr<iDDE> ElementReader::ReadDelimiter(const TanDDEHeader& header) {
  return Begin(header, header.vr, ValueKind::kNull);
}

template <typename ReadMember>
bool ElementReader::ReadMembers(TanDDESet& list, std::uint32_t length, TanTag delimiter, Scope scope,
                                ReadMember read_member) {
  // With an undefined length only the delimiter or a failure ends the loop. A defined length that
  // reaches beyond the enclosing list is cut to that list's end, where the next peek finds no
  // header and the read fails.
  const std::uint64_t end =
      length == kUndefinedLength ? std::numeric_limits<std::uint64_t>::max() : input_.position() + length;
  scope.end = std::min(scope.end, end);
  while (input_.position() < end) {
    const TanDDEHeader header = PeekHeader(scope);
    auto member = read_member(header, scope);
    if (!IsSound(member)) return false;
    // This has to come before the move below. It applies to the members that follow and whatever
    // they contain, until a nested list has its own.
    if (header.tag == tags::kPixelRepresentation) scope.has_signed_pixels = FirstUShort(member.get()) == 1;
    list.Append(std::move(member));
    // The delimiter has been appended by now, so it stays in the list as its last member.
    if (header.tag == delimiter) break;
  }
  return true;
}

std::unique_ptr<iDDE> ElementReader::ReadSequence(const TanDDEHeader& header, Scope scope) {
  too_deep_ = scope.depth >= kMaxDepth;
  auto sequence = too_deep_ ? nullptr : Begin(header, "SQ", ValueKind::kSequence);
  if (!sequence) return nullptr;
  TanDDESet& items = *sequence->AsSequence();
  const auto read_member = [&](const TanDDEHeader& member, Scope inside) {
    if (member.tag == tags::kSequenceDelimiter) return ReadDelimiter(member);
    return member.tag == tags::kItem ? ReadItem(member, inside) : nullptr;
  };
  if (ReadMembers(items, header.length, tags::kSequenceDelimiter, scope, read_member)) return sequence;
  // `ReadItem` has usually named the element by now, giving "Cannot make DDE[...] of Item[2] of
  // SQ[...]". Items count from 1, and the failed one isn't in the list.
  failed_at_ += failed_at_.empty() ? "Cannot make" : " of";
  failed_at_ += " Item[" + std::to_string(items.Count() + 1) + "] of SQ[" + sequence->TagText() + "]";
  return nullptr;
}

std::unique_ptr<iDDE> ElementReader::ReadItem(const TanDDEHeader& header, Scope scope) {
  // Depth counts items: the content of a top-level sequence's items is at 1. `ReadSequence`
  // therefore already refuses at the limit, an item only beyond it.
  too_deep_ = ++scope.depth > kMaxDepth;
  auto item = too_deep_ ? nullptr : Begin(header, header.vr, ValueKind::kItem);
  if (!item) return nullptr;
  TanTag last_tag = 0;
  const auto read_member = [&](const TanDDEHeader& member, Scope inside) {
    last_tag = member.tag;
    if (member.tag == tags::kItemDelimiter) return ReadDelimiter(member);
    // Only streams put up with an item that stands directly in another.
    return member.tag != tags::kItem || input_.IsStream() ? ReadElement(member, inside) : nullptr;
  };
  if (ReadMembers(*item->AsItem(), header.length, tags::kItemDelimiter, scope, read_member)) return item;
  // Assigning drops what an inner sequence has written, so the final text tells of the outermost
  // one.
  failed_at_ = "Cannot make DDE[" + FormatTagText(last_tag) + "]";
  return nullptr;
}

std::unique_ptr<iDDE> ElementReader::ReadFragments(const TanDDEHeader& header, Scope scope) {
  auto pixel_data = Begin(header, header.vr == "OW" ? header.vr : TanVR("OB"), ValueKind::kEncapsulated);
  if (!pixel_data) return nullptr;
  // A stream that ends right behind the header gives an empty element and a failed input instead
  // of null.
  if (input_.IsStream() && input_.left() == 0) {
    input_.Fail();
    return pixel_data;
  }
  TanEPDValue& list = *pixel_data->AsEPD();
  const auto read_member = [&](const TanDDEHeader& member, Scope inside) -> std::unique_ptr<iDDE> {
    if (member.tag == tags::kSequenceDelimiter) return ReadDelimiter(member);
    if (member.tag != tags::kItem || !member.valid || list.Length() + member.length >= kUndefinedLength) {
      return nullptr;
    }
    // The first item is the offset table, whose 32-bit words follow the byte order. The later ones
    // are compressed bytes and are never swapped.
    return ReadValue(member, list.IsEmpty() ? ValueKind::kLongWords : ValueKind::kBytes, inside);
  };
  // The delimiter ends it, whatever the header says.
  if (!ReadMembers(list, kUndefinedLength, tags::kSequenceDelimiter, scope, read_member)) return nullptr;
  // A header with a defined length is changed here, so the element is always held with an
  // undefined one.
  return pixel_data->IsUndefinedLength() || pixel_data->MakeLengthUndefined() ? std::move(pixel_data)
                                                                              : nullptr;
}

}  // namespace NUV_dicom
