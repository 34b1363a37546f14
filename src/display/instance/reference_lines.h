#pragma once

#include <cstdint>
#include <vector>

namespace NUV_image {

// In image pixels.
struct ReferenceLine {
  double x1 = 0;
  double y1 = 0;
  double x2 = 0;
  double y2 = 0;
};

// Where the planes of other stacks cross an image. A negative index means the last line.
class TgbReferenceLines {
 public:
  bool IsEmpty() const { return lines_.empty(); }
  std::int32_t GetCount() const { return static_cast<std::int32_t>(lines_.size()); }
  // Null when there is no such line.
  ReferenceLine* GetLine(std::int32_t index) { return Has(index) ? &lines_[Position(index)] : nullptr; }
  const ReferenceLine* GetLineConst(std::int32_t index) const {
    return Has(index) ? &lines_[Position(index)] : nullptr;
  }
  auto begin() const { return lines_.begin(); }
  auto end() const { return lines_.end(); }

  void AddLine(const ReferenceLine& line) { lines_.push_back(line); }
  void RemoveLine(std::int32_t index) {
    if (Has(index)) lines_.erase(lines_.begin() + Position(index));
  }
  void Clear() { lines_.clear(); }

 private:
  bool Has(std::int32_t index) const { return !IsEmpty() && index < GetCount(); }
  std::int32_t Position(std::int32_t index) const { return index < 0 ? GetCount() - 1 : index; }

  std::vector<ReferenceLine> lines_;
};

using iREFERENCE_LINES = TgbReferenceLines;

}  // namespace NUV_image
