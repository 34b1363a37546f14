/*
 * Turns the texts around an image into nested byte lists, where each level leaves room for its
 * count, lets its members append themselves to the same buffer and fills the count in last.
 */
#include "export/records/screen_info.h"

#include <stdexcept>

namespace NUV_image {
namespace {

class ListWriter {
 public:
  template <typename WriteMembers>
  void WriteCounted(WriteMembers write_members) {
    // An index, since the buffer may move as it grows. A list of one empty text gets the count 2
    // and takes 6 bytes.
    const std::size_t start = bytes_.size() + sizeof(std::int32_t);
    bytes_.resize(start);
    write_members();
    platform::Store<std::int32_t>(bytes_.size() - start, &bytes_[start - sizeof(std::int32_t)]);
  }

  template <typename Member>
  void Write(const std::vector<Member>& list) {
    WriteCounted([&] {
      for (const Member& member : list) Write(member);
    });
  }
  void Write(const TanDicomScreenInfoHandler& handler) { Write(handler.sets()); }
  void Write(const std::u16string& text) {
    // Ends the text at its first zero, so that it holds no other.
    const std::u16string ended = text.c_str() + std::u16string(1, u'\0');
    std::ranges::copy(platform::BytesOfAll(ended), std::back_inserter(bytes_));
  }

  std::vector<std::uint8_t> Take() { return std::move(bytes_); }

 private:
  std::vector<std::uint8_t> bytes_;
};

}  // namespace

TanStringSetBuffer& TanDicomScreenInfoHandler::GetStringSet(std::size_t index) {
  if (index >= sets_.size()) throw std::out_of_range("vector");
  return sets_[index];
}

std::vector<std::uint8_t> TanScreenInfoHandler::Serialize() const {
  ListWriter writer;
  writer.WriteCounted([&] {
    writer.Write(handlers_);
    writer.Write(sets_);
  });
  return writer.Take();
}

}  // namespace NUV_image
