/*
 * Declares a text that is placed relative to the centre of a rectangle, and the list in which such
 * texts are kept. The size follows from font and text, the corner from rectangle, size and offset;
 * both are stored rather than worked out while painting. The colour has no part in either.
 */
#pragma once

#include "display/entities/entities.h"
#include "display/entities/entity.h"
#include "include/components/notes.h"

namespace NUV_image {

// `iNOTE` has the contracts.
class TgbImageNote final : public TgbDisplayEntity<iNOTE> {
 public:
  // `font_` has to be there first, as `SetText` measures with it. A null font isn't refused here:
  // `AddNote` tests it before constructing.
  TgbImageNote(const platform::Font& font, std::u16string_view text) : font_(font) { SetText(text); }

  bool SetFont(const platform::Font& font) override;
  const std::u16string& GetText() const override { return text_; }
  void SetText(std::u16string_view text) override;
  Color GetTextColor() const override { return text_color_; }
  void SetTextColor(Color color) override { text_color_ = color; }

  platform::Size GetSize() const override { return size_; }
  platform::Point GetOffset() const override { return offset_; }
  void SetOffset(platform::Point offset) override;

  // The alignments set both offsets, so a note aligned to one side is centred along the other
  // axis. A note 40 wide in a rectangle of 100 has 30 to either side, and goes left with an offset
  // of -30.
  void AlignLeft() override { SetOffset({-Room().x, 0}); }
  void AlignRight() override { SetOffset({Room().x, 0}); }
  void AlignTop() override { SetOffset({0, -Room().y}); }
  void AlignBottom() override { SetOffset({0, Room().y}); }
  void AlignTopLeft() override { SetOffset({-Room().x, -Room().y}); }
  void AlignTopRight() override { SetOffset({Room().x, -Room().y}); }
  void FitOffsetsToBox() override { offset_ = {-Room().x, -Room().y}; }

 private:
  // How far the box can go from the centre until it touches a side of the rectangle.
  platform::Point Room() const { return CornerAt(Rect::At({}, GetRect().size()), size_, {}); }
  void Measure();

  void UpdatePlacement() override { corner_ = CornerAt(GetRect(), size_, offset_); }
  bool PaintWithin(const Canvas& canvas, const Rect& clip, RasterOp op) override;
  bool PaintAlone(const Canvas& canvas, RasterOp op) override;

  platform::Font font_;
  std::u16string text_;
  Color text_color_ = platform::kWhite;
  platform::Size size_;
  platform::Point offset_;
  platform::Point corner_;
};

class TgbNotes final : public TgbImageEntities<iNOTE, iNOTES> {
 public:
  iNOTE* AddNote(const platform::Font& font, std::u16string_view text, std::int32_t index = kAtEnd) override;
};

}  // namespace NUV_image
