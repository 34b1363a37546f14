/*
 * Reads DICOM objects from files, streams, memory or file images, and holds the meta group, the
 * content and the place of the pixel data. Each public reading makes a short-lived Reader, which
 * clears the object, wraps the source in an Input and lets Read take the preamble, the meta group
 * and the content in turn. The meta group names the transfer syntax with which the content is
 * parsed. The outcome is a message, empty on success, that is returned and also kept in the
 * object.
 */
#include "file/dicom_file.h"

#include <cerrno>
#include <istream>

#include "dataset/factories.h"
#include "platform/com/error_text.h"
#include "platform/system/file.h"

namespace NUV_dicom {
namespace {

using enum TransferSyntaxKind;

// Some contents begin with command elements, whose group is below the meta group.
constexpr ParseBounds kMetaGroup = {.stop = MakeTag(0x0002, 0xFFFF), .with_group = true};
// The lowest tag of its group, so that the parse stops before any element of it and leaves them
// all to LocatePixelData.
constexpr TanTag kStartOfPixelGroup = MakeTag(0x7FE0, 0x0000);

// How far a reading goes: to the end of the meta group, to the pixel data's header, or to the end
// of the object.
enum class Extent { kHeader, kUpToPixelData, kWhole };

std::string Quoted(std::string_view name) { return '"' + std::string(name) + '"'; }

}  // namespace

struct TanDicomFileObject::State {
  State() { meta.SetTransferSyntaxKind(kExplicitLittle); }

  std::string name;
  std::string message;
  TransferSyntaxKind kind = kNone;
  TanPreamble preamble;
  TanIOD meta;
  TanIOD content;
  std::optional<PixelDataLocation> pixel_data;
};

// One read. It keeps the message in the object too, since the file proxies pass on only a number.
class TanDicomFileObject::Reader {
 public:
  Reader(TanDicomFileObject& object, Extent extent, bool tolerant)
      : state_(*object.state_), extent_(extent), tolerant_(tolerant) {
    object.Clear();
  }

  std::string FromMemory(platform::Bytes bytes) {
    Input input(bytes);
    return Finish(Read(input), "");
  }

  std::string FromStream(std::istream& stream) {
    if (!stream.good()) return Finish("Input stream is not good.", "");
    StreamInput input(stream);
    // Must be a step of its own: the arguments below are evaluated in no fixed order, and the
    // content may be looked at only after the reading.
    std::string message = Read(input);
    // A stream has no file name, so the object loses its former one, unless no content was read.
    return Finish(std::move(message), state_.content.IsEmpty() ? std::string(state_.name) : "");
  }

  std::string FromFile(std::string_view name) {
    const platform::File file = platform::File::Open(name);
    // A file that can't be opened and one whose size can't be told share the negative value, and
    // so the same message.
    const std::int64_t size = file.IsOpen() ? file.Size() : -1;
    if (size < 0) {
      // Taken before the message is put together, since later calls may change errno.
      const std::string reason = platform::SystemErrorText(errno);
      return Finish("Cannot open the file " + Quoted(name) + ". " + reason + ".", name);
    }
    // Bytes are read from the file as the parse asks for them, and a short read counts as a
    // failure.
    Input input(0, size, [&](std::uint64_t position, platform::MutableBytes bytes) {
      return file.ReadAt(position, bytes) == std::ssize(bytes);
    });
    return Finish(Read(input), name);
  }

  std::string FromImage(std::string_view name, bool use_virtual_memory, std::optional<FileImage>& image,
                        std::uint64_t limit = 0) {
    image = LoadFileImage(name, use_virtual_memory, limit);
    if (!image) {
      const std::string reason = platform::SystemErrorText(errno);
      return Finish(reason.empty() ? "Unable to open the file " + Quoted(name) + " to read."
                                   : reason + " (" + std::string(name) + ").",
                    name);
    }
    // Set only now, because the messages above name the file themselves; from here on OfTheFile
    // adds it.
    image_name_ = Quoted(name);
    Input input(image->bytes());
    // The caller keeps an image only when its object could be read.
    if (!Finish(Read(input), name).empty()) image.reset();
    return state_.message;
  }

 private:
  std::string Finish(std::string message, std::string_view name) {
    // A failed reading leaves the former name in place, and so does one of the header alone.
    if (message.empty() && extent_ != Extent::kHeader) state_.name = name;
    return state_.message = std::move(message);
  }

  std::string Read(Input& input) {
    if (input.left() > kMaxObjectSize) return "Unable to read an object of 4 GiB or more.";
    // Otherwise the preamble of an earlier object could still be there after a read that fails.
    state_.preamble.bytes.fill(0);
    if (!input.Read(state_.preamble.bytes) || !state_.preamble.HasDICMPrefix()) {
      return "Preamble" + OfTheFile() + " does not correspond with DICOM 3.0.";
    }
    // The meta group has this encoding whatever the content has, as the standard demands.
    const TanIODFactory factory(kExplicitLittle);
    if (!factory.Get()->Parse(state_.meta, input, kMetaGroup, tolerant_)) return Unable("header", factory);
    // A header alone is read well even if its transfer syntax is absent or unsupported, since only
    // ReadContent looks at that.
    return extent_ == Extent::kHeader ? "" : ReadContent(input);
  }

  std::string ReadContent(Input& input) {
    const iDDE* syntax = state_.meta.Find(tags::kTransferSyntaxUID);
    if (!syntax) {
      return "Transfer Syntax UID is not presented" +
             (image_name_.empty() ? "." : " for the file " + image_name_ + " .");
    }
    const std::string uid = syntax->AsText();
    state_.kind = KindOfUID(uid);
    if (state_.kind == kNone) {
      const std::string type = "representation type (" + uid + (input.IsStream() ? ")." : ") .");
      return (image_name_.empty() ? "Unsupported " : "The file " + image_name_ + " has an unsupported ") +
             type;
    }
    state_.content.SetTransferSyntaxUID(uid);

    const TanIODFactory factory(state_.kind);
    // Without a stop the parse runs to the end and takes the pixel data in as an element.
    const std::optional<TanTag> stop =
        extent_ == Extent::kWhole ? std::nullopt : std::optional(kStartOfPixelGroup);
    if (!factory.Get()->Parse(state_.content, input, {.stop = stop}, tolerant_))
      return Unable("content", factory);
    // After a stop the pixel data is still unread in the input, so its header is looked for there;
    // otherwise the parsed element knows where it came from.
    state_.pixel_data = stop ? LocatePixelData(input) : LocationOf(state_.content.Find(tags::kPixelData));
    return "";
  }

  // Other elements of its group, such as an extended offset table, may stand before it.
  std::optional<PixelDataLocation> LocatePixelData(Input& input) const {
    // Peeking doesn't move the input, so its position is still the start of the header. If an
    // element at 1000 has a header of 12 bytes and a length of 8, the next begins at 1020; if that
    // is the pixel data, with 12 bytes of header too, its value begins at 1032.
    for (;;) {
      const auto header =
          TanDDEHeader::ReadFromBuffer(input.Peek(TanDDEHeader::kMaxSize), EncodingOf(state_.kind));
      // Added in 64 bits, since an undefined length of 0xFFFFFFFF plus a header would wrap round
      // in 32.
      const std::uint64_t size = std::uint64_t{header.Size()} + header.length;
      // Tags ascend within a data set, so after a higher one the pixel data can't follow.
      if (!header.valid || header.tag > tags::kPixelData) return std::nullopt;
      // Comes before the check against the bytes left: pixel data of undefined length, or cut off
      // after its header, is located as well. The broker proxy relies on this when it parses only
      // the beginning of an object.
      if (header.tag == tags::kPixelData) {
        return PixelDataLocation{input.position(), input.position() + header.Size(), header.vr,
                                 header.length};
      }
      if (header.tag < kStartOfPixelGroup || size > input.left()) return std::nullopt;
      input.Skip(size);
    }
  }

  static std::optional<PixelDataLocation> LocationOf(const iDDE* pixel_data) {
    const auto position = pixel_data ? pixel_data->SourcePosition() : std::nullopt;
    if (!position) return std::nullopt;
    // The source position is that of the value, so the header begins before it: a value at 1032
    // with a header of 12 bytes gives 1020.
    return PixelDataLocation{*position - pixel_data->HeaderSize(), *position, pixel_data->VR(),
                             pixel_data->Length()};
  }

  std::string OfTheFile() const { return image_name_.empty() ? "" : " of the file " + image_name_; }

  std::string Unable(const std::string& part, const TanIODFactory& factory) const {
    // Needs the very factory that did the parse, since that holds the error text.
    return "Unable to read a " + part + OfTheFile() + " (" + factory.Get()->GetLastError() + ").";
  }

  State& state_;
  const Extent extent_;
  const bool tolerant_;
  std::string image_name_;  // only the messages about a file image name the file
};

TanDicomFileObject::TanDicomFileObject() : state_(std::make_unique<State>()) {}

// Copies element by element through a factory, which can fail. The copy then has no data sets, and
// its message tells why, so callers must look at GetMessage.
TanDicomFileObject::TanDicomFileObject(const TanDicomFileObject& source) : TanDicomFileObject() {
  const State& from = *source.state_;
  state_->name = from.name;
  state_->kind = from.kind;
  state_->message = from.message;
  // An object that was never read, or whose reading failed, passes on its message but no elements.
  if (from.kind == kNone || !from.message.empty()) return;

  const auto copy = [&](TanIOD& target, const TanIOD& data_set, TransferSyntaxKind kind) {
    const TanIODFactory factory(kind);
    if (factory.Get()->CopySet(target, data_set, /*tolerant=*/false)) return true;
    // Clearing also empties the message, so the error text must be set after it.
    Clear();
    state_->message = factory.Get()->GetLastError();
    return false;
  };
  state_->content.SetTransferSyntaxUID(from.content.GetTransferSyntaxUID());
  state_->pixel_data = from.pixel_data;
  // The content is copied only if the meta group was, or it would fill an object that has just
  // been cleared.
  if (copy(state_->meta, from.meta, kExplicitLittle)) copy(state_->content, from.content, from.kind);
}

// Leaves the source without a state. It may then only be destroyed or assigned to; other methods
// would follow a null pointer.
TanDicomFileObject::TanDicomFileObject(TanDicomFileObject&& source) noexcept = default;

// The parameter is already a copy or a moved object, so the swap can't fail, assigning an object
// to itself works, and the old state goes away with the parameter.
TanDicomFileObject& TanDicomFileObject::operator=(TanDicomFileObject source) noexcept {
  state_.swap(source.state_);
  return *this;
}

TanDicomFileObject::~TanDicomFileObject() = default;

std::string TanDicomFileObject::ReadFromFile(std::string_view name, bool tolerant) {
  return Reader(*this, Extent::kWhole, tolerant).FromFile(name);
}
std::string TanDicomFileObject::ReadFromStream(std::istream& stream, bool tolerant) {
  return Reader(*this, Extent::kWhole, tolerant).FromStream(stream);
}
std::string TanDicomFileObject::ReadFromMemory(platform::Bytes bytes, bool tolerant) {
  return Reader(*this, Extent::kWhole, tolerant).FromMemory(bytes);
}
std::string TanDicomFileObject::ReadFromFileUpToPixelData(std::string_view name, bool tolerant) {
  return Reader(*this, Extent::kUpToPixelData, tolerant).FromFile(name);
}
std::string TanDicomFileObject::ReadFromStreamUpToPixelData(std::istream& stream, bool tolerant) {
  return Reader(*this, Extent::kUpToPixelData, tolerant).FromStream(stream);
}
std::string TanDicomFileObject::ReadFromMemoryUpToPixelData(platform::Bytes bytes, bool tolerant) {
  return Reader(*this, Extent::kUpToPixelData, tolerant).FromMemory(bytes);
}
std::string TanDicomFileObject::ReadFromFileImage(std::string_view name, bool use_virtual_memory,
                                                  bool tolerant) {
  // Lives only for this call, whereas ReadHeaderFromFileImage hands the image to its caller.
  std::optional<FileImage> image;
  return Reader(*this, Extent::kWhole, tolerant).FromImage(name, use_virtual_memory, image);
}
std::string TanDicomFileObject::ReadHeaderFromMemory(platform::Bytes bytes, bool tolerant) {
  return Reader(*this, Extent::kHeader, tolerant).FromMemory(bytes);
}
// `limit` is passed on to the loading of the image. After a failure `image` is empty, whatever it
// held before.
std::string TanDicomFileObject::ReadHeaderFromFileImage(std::string_view name, bool use_virtual_memory,
                                                        std::optional<FileImage>& image, std::uint64_t limit,
                                                        bool tolerant) {
  return Reader(*this, Extent::kHeader, tolerant).FromImage(name, use_virtual_memory, image, limit);
}

// The name, the kind and the preamble stay. A reading sets them anew when it gets that far.
void TanDicomFileObject::Clear() {
  state_->meta.Clear();
  state_->meta.SetTransferSyntaxKind(kExplicitLittle);
  state_->content.Clear();
  state_->pixel_data.reset();
  state_->message.clear();
}

const std::string& TanDicomFileObject::GetMessage() const { return state_->message; }
const std::string& TanDicomFileObject::GetFileName() const { return state_->name; }
void TanDicomFileObject::SetFileName(std::string_view name) { state_->name = name; }
const TanPreamble& TanDicomFileObject::GetPreamble() const { return state_->preamble; }
TanIOD& TanDicomFileObject::GetMetaGroup() { return state_->meta; }
TanIOD& TanDicomFileObject::GetContent() { return state_->content; }
const TanIOD& TanDicomFileObject::GetMetaGroup() const { return state_->meta; }
const TanIOD& TanDicomFileObject::GetContent() const { return state_->content; }
TransferSyntaxKind TanDicomFileObject::GetContentKind() const { return state_->kind; }

// Empty if the last reading failed, went no further than the header, or met no pixel data.
const std::optional<PixelDataLocation>& TanDicomFileObject::GetPixelDataLocation() const {
  return state_->pixel_data;
}

// An object without this element answers with an empty text, which is not an error.
std::string TanDicomFileObject::GetModality() const {
  const iDDE* modality = GetContent().Find(tags::kModality);
  return modality ? modality->AsText() : "";
}

}  // namespace NUV_dicom
