/*
 * Reads encoded elements from a buffer or a stream into a data set, and converts the elements of
 * finished sets into the factory's own transfer syntax. The parse loop peeks at a tag, checks it
 * against the bounds, and has the element factory read the whole element. That factory reaches the
 * sets through callbacks, which use the pointers that `Begin` stores, so `Begin` has to run before
 * an element is read or converted. Failures come back as a result, with the reason, if there is
 * one, in `last_error_`.
 */
#include "dataset/iod_factory.h"

namespace NUV_dicom {
namespace {

constexpr std::uint64_t kTagSize = 4;

std::string Named(TanTag tag) { return "DDE[" + FormatTagText(tag) + "]"; }

// Of an element of undefined length only the header can be judged.
bool FitsInBuffer(platform::Bytes record, const TanDDEHeader& header) {
  // The subtraction is unsigned and relies on a valid header lying within the record, which is why
  // validity is tested first.
  return header.valid && (header.IsUndefinedLength() || header.length <= record.size() - header.Size());
}

bool EndsBefore(TanTag tag, const iDDE* last, const ParseBounds& bounds) {
  // With stop tag (0008,0018), an element (0008,0020) ends the parse and stays unread. With
  // `with_group`, (0002,0010) ends it too once the last element was in group 0008, although its
  // tag is smaller.
  if (!bounds.stop) return false;
  const std::uint16_t group = GroupOf(*bounds.stop);
  return tag > *bounds.stop || (bounds.with_group && last && last->Group() == group && GroupOf(tag) < group);
}

// Real files repeat tags. Searches find the first of them.
bool IsInOrder(const iDDE* last, TanTag tag) { return !last || last->Tag() <= tag; }

}  // namespace

iIODFactory::iIODFactory(std::unique_ptr<iDDEFactory> elements, TransferSyntaxKind kind, std::uint8_t quality)
    : elements_(std::move(elements)), kind_(kind) {
  // The callbacks capture `this`, so the object must stay where it is. Those that write use
  // `target_` without a null test and may run only after `Begin`.
  elements_->OnReplaceDDE = [this](std::unique_ptr<iDDE> element) { target_->Replace(std::move(element)); };
  elements_->OnFindDDE = [this](TanTag tag, bool in_target) {
    const TanDDESet* set = in_target ? target_ : source_;
    // A parse has no source set, so a search in the source then finds nothing.
    return set ? set->Find(tag) : nullptr;
  };
  elements_->OnDeleteDDE = [this](TanTag tag) { target_->Delete(tag); };
  elements_->OnPixelDescription = [this] { return DescribePixels(*target_); };
  elements_->OnSourceTransferSyntaxKind = [this] {
    return source_ ? source_->GetTransferSyntaxKind() : TransferSyntaxKind::kNone;
  };
  elements_->OnCompressionQuality = [quality] { return quality; };
}

std::unique_ptr<TanIOD> iIODFactory::MakeIOD() const {
  auto data_set = std::make_unique<TanIOD>();
  data_set->SetTransferSyntaxKind(kind_);
  return data_set;
}

void iIODFactory::Begin(TanDDESet& target, const TanDDESet* source) {
  last_error_.clear();
  target_ = &target;
  source_ = source;
}

ParseResult iIODFactory::Parse(TanDDESet& target, Input& input, const ParseBounds& bounds,
                               bool tolerant) try {
  Begin(target, nullptr);
  const std::uint64_t start = input.position();
  std::uint64_t consumed = 0;
  // Both limits are tested only between elements: with a length of 12 and elements of 8 bytes, one
  // is read, as 8 + 4 isn't below 12. An element that starts within the length may run past it.
  while (input.left() > kTagSize && consumed + kTagSize < bounds.length) {
    const platform::Bytes bytes = input.Peek(kTagSize);
    if (bytes.empty()) break;
    const TanTag tag = ReadTag(bytes.data(), EncodingOf(kind_).order);
    if (EndsBefore(tag, target.Last(), bounds)) break;
    const Step step = ParseElement(input, tag, bounds.stop.has_value(), tolerant);
    // Here `consumed` still ends before the failed element. An element out of order was read
    // whole, so it's counted before the return below.
    if (step == Step::kUnread) return {false, consumed};
    consumed = input.position() - start;
    if (step == Step::kOutOfOrder) return {false, consumed};
    // The stop element itself belongs to the result. Without a stop tag this comparison is false.
    if (tag == bounds.stop) break;
  }
  return {!input.HasFailed(), consumed};
} catch (const std::bad_alloc&) {
  return {false, 0};
}

iIODFactory::Step iIODFactory::ParseElement(Input& input, TanTag tag, bool up_to_tag, bool tolerant) {
  // Taken before `Read` moves the input, because `ReportUnread` needs the header of the element
  // that failed.
  const platform::Bytes record = input.IsStream() ? platform::Bytes() : input.Peek(input.left());
  auto element = elements_->Read(input);
  if (!element) {
    ReportUnread(tag, record, up_to_tag, tolerant);
    return Step::kUnread;
  }
  if (!element->IsValid()) {
    last_error_ =
        Named(tag) + " cannot be initialized with error (" + std::string(element->ErrorText()) + ")";
    // An invalid element is kept even in a tolerant parse, and ends it all the same.
    target_->Append(std::move(element));
    return Step::kUnread;
  }
  // Must be settled before the append, after which `Last()` would be this very element.
  const bool in_order = IsInOrder(target_->Last(), tag);
  if (in_order) {
    // This also wipes the message about an element dropped earlier.
    last_error_.clear();
  } else {
    last_error_ = "Unrecognized or unexpected " + Named(tag);
  }
  if (in_order || !tolerant) target_->Append(std::move(element));
  return in_order || tolerant ? Step::kDone : Step::kOutOfOrder;
}

// `record` is the rest of a buffer, and empty for a stream.
void iIODFactory::ReportUnread(TanTag tag, platform::Bytes record, bool up_to_tag, bool tolerant) {
  std::optional<TanVR> vr;
  if (!record.empty()) {
    const TanDDEHeader header = TanDDEHeader::ReadFromBuffer(record, EncodingOf(kind_));
    if (!FitsInBuffer(record, header)) return;
    if (up_to_tag) vr = header.vr;
  }
  last_error_ = elements_->GetLastError() ? elements_->GetLastError() : "Unable to make " + Named(tag);
  if (tolerant) return;
  if (auto placeholder = elements_->MakeFromValues(tag, vr, {})) target_->Append(std::move(placeholder));
}

ParseResult iIODFactory::ParseBuffer(TanDDESet& target, platform::Bytes bytes, bool tolerant) {
  Input input(bytes);
  return Parse(target, input, {}, tolerant);
}

ParseResult iIODFactory::ParseBufferUpTo(TanDDESet& target, platform::Bytes bytes, TanTag stop,
                                         bool tolerant) {
  Input input(bytes);
  return Parse(target, input, {.stop = stop}, tolerant);
}

ParseResult iIODFactory::ParseStream(TanDDESet& target, std::istream& stream, std::uint64_t limit,
                                     bool tolerant) {
  return ParseFrom(target, stream, {.length = limit}, tolerant);
}

ParseResult iIODFactory::ParseStreamUpTo(TanDDESet& target, std::istream& stream, std::uint64_t limit,
                                         TanTag stop, bool tolerant) {
  return ParseFrom(target, stream, {.stop = stop, .length = limit}, tolerant);
}

ParseResult iIODFactory::ParseFrom(TanDDESet& target, std::istream& stream, const ParseBounds& bounds,
                                   bool tolerant) try {
  // Made outside `Parse`, so running out of memory here needs the handler below.
  StreamInput input(stream);
  return Parse(target, input, bounds, tolerant);
} catch (const std::bad_alloc&) {
  return {false, 0};
}

bool iIODFactory::CopySet(TanDDESet& target, const TanDDESet& source, bool tolerant) try {
  Begin(target, &source);
  for (const iDDE& element : source) {
    // Group lengths are passed over before any conversion is tried.
    if (IsDispensableGroupLength(element.Tag()) || CopyElement(element)) continue;
    if (tolerant && IsPrivate(element.Tag())) continue;
    last_error_ = "Cannot make " + Named(element.Tag()) + ".";
    return false;
  }
  return true;
} catch (const std::bad_alloc&) {
  return false;
}

bool iIODFactory::AddDDEsFromSets(TanDDESet& target, std::span<const TanDDESet* const> sources) try {
  Begin(target, nullptr);
  for (const TanDDESet* source : sources) {
    // Moves along with the loop, so that the callbacks look into the set that the element comes
    // from.
    source_ = source;
    for (const iDDE& element : *source) {
      if (CopyElement(element)) continue;
      last_error_ = "Unable to make DDE.";
      return false;
    }
  }
  return true;
} catch (const std::bad_alloc&) {
  return false;
}

bool iIODFactory::CopyElement(const iDDE& element) {
  auto copy = elements_->ConvertDDE(element);
  if (!copy) return false;
  // Elements of several sets needn't arrive in the order of their tags, hence no `Append`. The
  // conversion before it may itself have changed the target through the callbacks.
  target_->Insert(std::move(copy));
  return true;
}

}  // namespace NUV_dicom
