// The texts of a layer, as the engine and its components write them.
#pragma once

#include <string>
#include <string_view>

#include "include/components/display_entity.h"
#include "platform/drawing/font.h"

namespace NUV_image {

// A text in a box that just holds it, of even width and height. At first it is white on black, and centred.
class iNOTE : public iPLACED_ENTITY {
 public:
  // False without a font.
  virtual bool SetFont(const platform::Font& font) = 0;
  virtual const std::u16string& GetText() const = 0;
  virtual void SetText(std::u16string_view text) = 0;
  void Clear() { SetText({}); }
  virtual Color GetTextColor() const = 0;
  virtual void SetTextColor(Color color) = 0;

  // Against the middle of a side of the rectangle, or into a corner.
  virtual void AlignLeft() = 0;
  virtual void AlignRight() = 0;
  virtual void AlignTop() = 0;
  virtual void AlignBottom() = 0;
  virtual void AlignTopLeft() = 0;
  virtual void AlignTopRight() = 0;
  // Takes the offsets of the top left corner, but stays where it is until it is placed again.
  virtual void FitOffsetsToBox() = 0;
};

class iNOTES : public iDISPLAY_ENTITIES<iNOTE> {
 public:
  // The new note, which the list owns. Null without a font, or when `InsertEntity` refuses the index.
  virtual iNOTE* AddNote(const platform::Font& font, std::u16string_view text,
                         std::int32_t index = kAtEnd) = 0;
};

}  // namespace NUV_image
