#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace NUV_image {

// Blue, green and red for each grey value.
using PaletteTable = std::array<std::uint8_t, 256 * 3>;

// The palettes that the host has sent, each held once, and which of them colours each frame.
class TgbPaletteColorLutStorage {
 public:
  // Makes it the current table.
  void AddTable(const PaletteTable& table);
  // Overwrites the current table, when there is one.
  void SetCurrentTable(const PaletteTable& table);
  // Gives a frame the current table.
  void SetFrameIndex(std::size_t frame);
  // So many frames, all with the first table.
  void ResetFrameIndexes(std::size_t count) { frame_tables_.assign(count, 0); }

  // Null when there is none. Valid until the next `AddTable`.
  const PaletteTable* TableAt(std::size_t index) const;
  const PaletteTable* GetCurrentTable() const { return TableAt(current_); }
  const PaletteTable* GetFrameTable(std::size_t frame) const;
  bool TableEquals(std::size_t index, const PaletteTable& table) const;

 private:
  std::vector<PaletteTable> tables_;
  std::size_t current_ = 0;
  std::vector<std::size_t> frame_tables_;
};

using iPALETTE_COLOR_LUT_STORAGE = TgbPaletteColorLutStorage;

}  // namespace NUV_image
