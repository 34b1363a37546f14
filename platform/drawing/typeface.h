#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "platform/drawing/font.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace platform {

struct Glyph {
  std::vector<Point> ink;  // from the top left of its place in the line
  Rect bounds;             // around the ink
  std::int32_t advance = 0;
};

// The glyphs of one font at one size, each made when it is first asked for. Any thread may call.
class Typeface {
 public:
  // The process's one typeface of that description. Null when no font file can be read.
  static std::shared_ptr<Typeface> Get(const FontDescription& description);

  explicit Typeface(const FontDescription& description);

  const FontDescription& description() const { return description_; }
  std::int32_t line_height() const { return line_height_; }
  // Lives as long as the typeface. What the face lacks comes from another that has it.
  const Glyph& GlyphOf(char32_t character);

 private:
  struct CloseLibrary {
    void operator()(FT_LibraryRec_* library) const;
  };

  FT_FaceRec_* OpenFaceWith(char32_t character);
  Glyph Render(char32_t character);

  const FontDescription description_;
  std::int32_t ascent_ = 0;
  std::int32_t line_height_ = 0;

  std::mutex mutex_;                                       // guards all below
  std::unique_ptr<FT_LibraryRec_, CloseLibrary> library_;  // owns the faces
  std::map<std::pair<std::string, int>, FT_FaceRec_*> faces_;
  FT_FaceRec_* main_face_ = nullptr;
  std::unordered_map<char32_t, Glyph> glyphs_;
};

}  // namespace platform
