/*
 * Writes an AVI file in place: fixed headers, then a chunk for each JPEG frame, then the index.
 * Begin writes the headers early, which reserves their room and shows that the file can be
 * written. Append puts each frame at frames_end_ and records it in index_. Finish adds the index
 * there and writes the headers again with the final counts. The structs mirror the bytes of the
 * file, so the order and width of their members are part of the format.
 */
#include "platform/output/avi_file.h"

#include "platform/output/jpeg.h"

namespace platform {
namespace {

using Word = std::uint32_t;

// The first letter goes into the low byte, which a little-endian machine stores first: "RIFF" is
// 0x46464952.
constexpr Word Code(const char (&letters)[5]) {
  return letters[0] | letters[1] << 8 | letters[2] << 16 | letters[3] << 24;
}

constexpr Word kCodec = Code("MJPG");
constexpr Word kFrameChunk = Code("00dc");
// This flag belongs to the main header and the next to an index entry; that they are equal means
// nothing.
constexpr Word kHasIndex = 0x10;
constexpr Word kKeyFrame = 0x10;
constexpr Word kMicrosecondsInASecond = 1'000'000;

struct Chunk {
  Word code;
  Word size = 0;  // of what follows, without the byte that makes it even
};

// A chunk that is all of `Record`, and begins it.
template <typename Record>
constexpr Chunk Whole(const char (&letters)[5]) {
  // A chunk's size leaves out its own code and size: MainHeader takes 64 bytes and states 56.
  return {Code(letters), sizeof(Record) - sizeof(Chunk)};
}

struct MainHeader {
  Chunk chunk = Whole<MainHeader>("avih");
  Word microseconds_a_frame;
  Word most_bytes_a_second = 0;
  Word padding = 0;
  Word flags = kHasIndex;
  Word frames;
  Word initial_frames = 0;
  Word streams = 1;
  Word buffer_size;
  Size size;
  Word reserved[4] = {};
};

struct StreamHeader {
  Chunk chunk = Whole<StreamHeader>("strh");
  Word type = Code("vids");
  Word handler = kCodec;
  Word flags = 0;
  Word priority_and_language = 0;
  Word initial_frames = 0;
  // Frames a second are rate / scale, so with a scale of 1 the rate is a whole number.
  Word scale = 1;
  std::int32_t rate;
  Word start = 0;
  Word frames;
  Word buffer_size;
  std::int32_t quality = -1;
  Word sample_size = 0;
  std::int16_t left = 0, top = 0, right, bottom;
};

struct StreamFormat {
  Chunk chunk = Whole<StreamFormat>("strf");
  // Members are initialised in order, so `chunk` must stay above this. Both sizes are 40.
  Word header_size = chunk.size;
  Size size;
  std::uint16_t planes = 1;
  std::uint16_t bits = 24;
  Word compression = kCodec;
  Word image_size;
  Word resolution_and_colours[4] = {};
};

struct StreamList {
  Chunk chunk = Whole<StreamList>("LIST");
  Word type = Code("strl");
  StreamHeader header;
  StreamFormat format;
};

struct HeaderList {
  Chunk chunk = Whole<HeaderList>("LIST");
  Word type = Code("hdrl");
  MainHeader main;
  StreamList stream;
};

// All that stands before the first frame.
struct Headers {
  Chunk file;
  Word type = Code("AVI ");
  HeaderList list;
  Chunk frames;
  Word frames_type = Code("movi");
};
// Fails to compile if a changed member or padding moves the first frame.
static_assert(sizeof(Headers) == 224);

// The size of the list of frames and the offsets of the index count from here.
constexpr Word kFramesStart = offsetof(Headers, frames_type);

// The byte that evens out an odd content is neither counted nor written here; Append leaves room
// for it.
bool WriteChunk(const File& file, std::uint64_t offset, Word code, Bytes content) {
  return file.WriteAt(offset, BytesOf(Chunk{code, static_cast<Word>(content.size())})) &&
         file.WriteAt(offset + sizeof(Chunk), content);
}

}  // namespace

AviFile::AviFile(File file, const VideoFormat& format)
    : file_(std::move(file)), format_(format), frames_end_(sizeof(Headers)) {
  if (format.quality < 0 || format.quality > VideoFormat::kBestQuality)
    format_.quality = VideoFormat::kBestQuality;
}

std::optional<AviFile> AviFile::Begin(File file, const VideoFormat& format) {
  // WriteHeaders divides by the rate, so it can't be zero.
  if (format.size.IsEmpty() || format.rate < 1) return std::nullopt;
  AviFile video(std::move(file), format);
  return video.WriteHeaders() ? std::optional(std::move(video)) : std::nullopt;
}

bool AviFile::Append(const Canvas& frame) {
  if (frame.size() != format_.size) return false;
  const std::vector<std::uint8_t> jpeg = CompressJpeg(frame, format_.quality);
  // The next chunk must begin at an even offset: a first frame of 1001 bytes ends at 224 + 8 +
  // 1001 + 1 = 1234.
  const std::uint64_t end = frames_end_ + sizeof(Chunk) + jpeg.size() + jpeg.size() % 2;
  // Room for the index, with this frame's entry, is set aside now, so that Finish stays within the
  // largest file. The sums are in 64 bits and can't wrap before the comparison.
  const std::uint64_t index_size = sizeof(Chunk) + (index_.size() + 1) * sizeof(IndexEntry);
  if (jpeg.empty() || end + index_size > format_.largest_file) return false;
  // After a failure nothing is recorded, so a later frame or the index overwrites what was
  // written.
  if (!WriteChunk(file_, frames_end_, kFrameChunk, jpeg)) return false;

  // Each JPEG can be decoded alone, so each is a key frame. The first has the offset 224 - 220 =
  // 4.
  index_.push_back({kFrameChunk, kKeyFrame, frames_end_ - kFramesStart, static_cast<Word>(jpeg.size())});
  largest_frame_ = std::max(largest_frame_, index_.back().size);
  frames_end_ = end;
  return true;
}

bool AviFile::Finish() const {
  // The headers come last, so they don't announce frames before the index is written. frames_end_
  // stays put, so a later Append would overwrite the index and need another Finish.
  return WriteChunk(file_, frames_end_, Code("idx1"), BytesOfAll(index_)) && WriteHeaders();
}

bool AviFile::WriteHeaders() const {
  const Size size = format_.size;
  const Word frames = index_.size();
  const Word file_size = frames_end_ + sizeof(Chunk) + frames * sizeof(IndexEntry);
  // Cut to whole microseconds, 33333 at 30 frames a second; the stream header holds the exact
  // rate.
  const MainHeader main{.microseconds_a_frame = kMicrosecondsInASecond / format_.rate,
                        .frames = frames,
                        .buffer_size = largest_frame_,
                        .size = size};
  // The frame's corner has only 16 bits, so larger sizes are held at 32767 there; the format keeps
  // them in full.
  const StreamList stream{.header = {.rate = format_.rate,
                                     .frames = frames,
                                     .buffer_size = largest_frame_,
                                     .right = Truncate<std::int16_t>(size.width),
                                     .bottom = Truncate<std::int16_t>(size.height)},
                          .format = {.size = size, .image_size = static_cast<Word>(Canvas::ByteCount(size))}};
  // The outer size leaves out its own 8 bytes, and the list of frames counts from its type, so it
  // is 4 without frames.
  const Headers headers{.file = {Code("RIFF"), file_size - Word{sizeof(Chunk)}},
                        .list = {.main = main, .stream = stream},
                        .frames = {Code("LIST"), frames_end_ - kFramesStart}};
  return file_.WriteAt(0, BytesOf(headers));
}

}  // namespace platform
