// The texts that stand around an image on the screen, as a print record carries them. In bytes, every list is
// an int32 that counts the bytes of its members, and then those. A text is UTF-16 with a zero at its end.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/bytes.h"

namespace NUV_image {

using TanStringSetBuffer = std::vector<std::u16string>;
using TanStringSetBufferCollection = std::vector<TanStringSetBuffer>;

// What one information object says: a set of lines for each corner, and a last one with the caption.
class TanDicomScreenInfoHandler {
 public:
  // Throws the out-of-range error "vector".
  TanStringSetBuffer& GetStringSet(std::size_t index);
  void SetLastSetText(std::u16string text) { sets_.back().front() = std::move(text); }
  const TanStringSetBufferCollection& sets() const { return sets_; }

 private:
  TanStringSetBufferCollection sets_{{}, {}, {}, {}, {u""}};
};

using TanDicomScreenInfoHandlerCollection = std::vector<TanDicomScreenInfoHandler>;

class TanScreenInfoHandler {
 public:
  // Behind the empty one that is always there.
  void AddHandler(TanDicomScreenInfoHandler handler) { handlers_.push_back(std::move(handler)); }
  // The orientation letters at the top, the left, the right and the bottom.
  void SetTexts(std::array<std::u16string, 4> letters) {
    sets_.front().assign(letters.begin(), letters.end());
  }
  // The measurements.
  void SetLastSetText(std::u16string text) { sets_.back().front() = std::move(text); }

  std::vector<std::uint8_t> Serialize() const;

 private:
  TanDicomScreenInfoHandlerCollection handlers_{1};
  TanStringSetBufferCollection sets_{{u"", u"", u"", u""}, {u""}};
};

}  // namespace NUV_image
