/*
 * Moves a cursor over bytes held in a window, which for a stream is refilled by a fetch function.
 * Failure is final: it empties the window and pulls the end back to the position. A stream input
 * hands its position or its failure back to the stream when destroyed.
 */
#include "dataset/input.h"

#include <algorithm>
#include <istream>

namespace NUV_dicom {
namespace {

Input InputOf(std::istream& stream) {
  const std::streamoff position = stream.good() ? std::streamoff(stream.tellg()) : -1;
  // Finding the end moves the stream, which does no harm because each fetch seeks to an absolute
  // position first.
  const std::streamoff end = position >= 0 ? std::streamoff(stream.seekg(0, std::ios::end).tellg()) : -1;
  const bool good = position >= 0 && end >= position;
  Input input(good ? position : 0, good ? end : 0, [&stream](std::uint64_t at, platform::MutableBytes bytes) {
    return !stream.seekg(at).read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes)).fail();
  });
  if (!good) input.Fail();
  return input;
}

}  // namespace

Input::Input(std::uint64_t position, std::uint64_t end, Fetch fetch)
    : position_(position),
      end_(end),
      fetch_(std::move(fetch)),
      block_(std::make_unique_for_overwrite<std::uint8_t[]>(kBlockSize)) {}

void Input::Fail() {
  failed_ = true;
  window_ = {};
  end_ = position_;
}

bool Input::Refill() {
  // Loads from the position, not from the window's end, so bytes still at hand are fetched again
  // and the window stays contiguous.
  const platform::MutableBytes block(block_.get(), std::min<std::uint64_t>(kBlockSize, left()));
  window_ = block;
  if (!fetch_(position_, block)) Fail();
  return !failed_;
}

bool Input::Skip(std::uint64_t count) {
  if (count > left()) Fail();
  if (failed_) return false;
  window_ = window_.subspan(std::min<std::uint64_t>(count, window_.size()));
  position_ += count;
  return true;
}

bool Input::Read(platform::MutableBytes bytes) {
  if (bytes.size() > left()) Fail();
  if (failed_) return false;
  // What isn't at hand goes straight to its place: pixel data is never copied twice.
  const std::size_t at_hand = std::min(bytes.size(), window_.size());
  std::ranges::copy(window_.first(at_hand), bytes.begin());
  // For memory the window spans all that is left, so the empty fetch function is never called.
  if (at_hand < bytes.size() && !fetch_(position_ + at_hand, bytes.subspan(at_hand))) Fail();
  return Skip(bytes.size());
}

StreamInput::StreamInput(std::istream& stream) : Input(InputOf(stream)), stream_(stream) {}

StreamInput::~StreamInput() {
  try {
    if (HasFailed()) {
      stream_.setstate(std::ios::failbit);
    } else {
      stream_.seekg(position());
    }
  } catch (const std::ios::failure&) {
    // The stream's state is set all the same.
  }
}

}  // namespace NUV_dicom
