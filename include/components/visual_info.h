// The texts in the corners of an image. One object for each image offers all three interfaces. Any thread may
// call, but a list of notes is touched only by the thread that has its cell.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "include/components/identifiers.h"
#include "include/components/notes.h"

namespace NUV_image_com {

// What the file of an image says about it.
class IDicomAttributes {
 public:
  struct Attribute {
    std::string vr;
    std::u16string text;  // trimmed; empty when there is none
  };

  // The group is the high half of `tag`.
  virtual Attribute Find(std::uint32_t tag) const = 0;

 protected:
  ~IDicomAttributes() = default;
};

// What the corners show for which a settings file has no lines.
enum class DefaultLines : std::uint8_t { kUsual, kNone };

class IVisualDicomInfo : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IVisualDicomInfo;

  // Takes its texts now, and a first text rectangle. The settings file needn't exist; it is read once for all
  // objects that live at the same time.
  virtual void Load(const platform::Rect& rect, std::string_view settings_file, DefaultLines defaults,
                    const IDicomAttributes& attributes) = 0;
  virtual bool HasInformation() = 0;  // from the end of `Load` on

  // In the coordinates of the cell. Alone it touches no note.
  virtual void SetTextRect(const platform::Rect& rect) = 0;
  // Its height follows the text rectangle, and is negative.
  virtual platform::Font GetFont() = 0;

  // Replaces what `notes` holds by the lines that have room. They keep clear of the middle of each side,
  // where the orientation letters stand. The list may go at any time.
  virtual void FillNotes(NUV_image::iNOTES& notes) = 0;
  virtual bool IsRefreshDue() = 0;
  // Fills the last list again, unless somebody else has cleared it since.
  virtual void Refresh() = 0;

  // A new value refreshes. An empty text is none.
  virtual void SetZoom(double zoom) = 0;
  // These two are told with all their decimals.
  virtual void SetWindowCenter(double center) = 0;
  virtual void SetWindowWidth(double width) = 0;
  virtual void SetPresentationLabel(std::u16string_view label) = 0;
  virtual void SetVOIExplanation(std::u16string_view explanation) = 0;

 protected:
  ~IVisualDicomInfo() = default;
};

enum class Corner : std::uint8_t { kTopLeft, kTopRight, kBottomLeft, kBottomRight };
inline constexpr Corner kCorners[] = {Corner::kTopLeft, Corner::kTopRight, Corner::kBottomLeft,
                                      Corner::kBottomRight};

// The lines themselves, from the top down, for those who print. Lines that tell of the view on the screen,
// like zoom and window, aren't among them.
class IVisualDicomInfoEx : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IVisualDicomInfoEx;

  virtual std::int32_t GetLineCount(Corner corner) = 0;
  // Both are empty when there is none.
  virtual std::u16string GetLine(Corner corner, std::int32_t index) = 0;
  virtual std::u16string GetCaption() = 0;

 protected:
  ~IVisualDicomInfoEx() = default;
};

class IVisualDicomInfoEx1 : public platform::IUnknown {
 public:
  static constexpr platform::Guid kId = components::IID_IVisualDicomInfoEx1;

  // Whether that line of `IVisualDicomInfoEx` holds for reconstructed views too.
  virtual bool IsLineForMPR(Corner corner, std::int32_t index) = 0;

 protected:
  ~IVisualDicomInfoEx1() = default;
};

}  // namespace NUV_image_com
