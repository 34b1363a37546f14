/*
 * Keeps palettes in a list and refers to them by index, so that the list can grow without
 * upsetting the current choice or the frames. `AddTable` has to come before `SetFrameIndex`, which
 * hands a frame whatever is current.
 */
#include "display/instance/palette_storage.h"

namespace NUV_image {

void TgbPaletteColorLutStorage::AddTable(const PaletteTable& table) {
  std::size_t index = 0;
  while (index < tables_.size() && !TableEquals(index, table)) ++index;
  if (index == tables_.size()) tables_.push_back(table);
  current_ = index;
}

void TgbPaletteColorLutStorage::SetCurrentTable(const PaletteTable& table) {
  // Overwritten in place, so every frame with this index changes its colours too.
  if (current_ < tables_.size()) tables_[current_] = table;
}

void TgbPaletteColorLutStorage::SetFrameIndex(std::size_t frame) {
  if (frame < frame_tables_.size()) frame_tables_[frame] = current_;
}

const PaletteTable* TgbPaletteColorLutStorage::TableAt(std::size_t index) const {
  return index < tables_.size() ? &tables_[index] : nullptr;
}

const PaletteTable* TgbPaletteColorLutStorage::GetFrameTable(std::size_t frame) const {
  return frame < frame_tables_.size() ? TableAt(frame_tables_[frame]) : nullptr;
}

bool TgbPaletteColorLutStorage::TableEquals(std::size_t index, const PaletteTable& table) const {
  return index < tables_.size() && tables_[index] == table;
}

}  // namespace NUV_image
