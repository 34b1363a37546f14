/*
 * Finds font files through Fontconfig and turns their characters into lists of ink pixels through
 * FreeType. Get keeps one typeface for each description in a table for the whole process. A
 * typeface opens its main face at once and others when the main one lacks a character, then keeps
 * each finished glyph. Two process-wide locks guard the table and the Fontconfig configuration,
 * and each typeface has a lock for its own faces and glyphs.
 */
#include "platform/drawing/typeface.h"

#include <fontconfig/fontconfig.h>
#include <freetype/freetype.h>

#include "platform/system/process_wide.h"
#include "platform/text.h"

// They exist only in a program that is checked for leaks.
extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();

namespace platform {
namespace {

constexpr std::int32_t kUsualHeight = -13;
constexpr std::int32_t kMaxHeight = 1024;
constexpr std::int32_t kUnitsPerPixel = 64;

template <typename T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

// The name of a font file and the number of a face in it.
using FaceSource = std::pair<std::string, int>;

// Fontconfig links parts of a configuration by offsets, which a leak checker takes for lost memory.
FcConfig* LoadConfiguration() {
  // A weak function that nothing defines has a null address, hence the tests. Only what is
  // allocated between the two calls is hidden from the checker.
  if (__lsan_disable) __lsan_disable();
  FcConfig* config = FcInitLoadConfigAndFonts();
  if (__lsan_enable) __lsan_enable();
  return config;
}

// A configuration of our own: the host may set up or end the current one as it likes.
struct InstalledFonts {
  std::mutex mutex;
  Owned<FcConfig> config{LoadConfiguration(), FcConfigDestroy};
};

struct KnownTypefaces {
  std::mutex mutex;
  std::map<FontDescription, std::shared_ptr<Typeface>> by_description;
};

FaceSource FindFaceWith(const FontDescription& description, char32_t character) {
  auto& [mutex, config] = ProcessWide<InstalledFonts>();
  const std::lock_guard lock(mutex);
  const Owned<FcCharSet> characters(FcCharSetCreate(), FcCharSetDestroy);
  const Owned<FcPattern> wish(FcPatternCreate(), FcPatternDestroy);
  if (!config || !characters || !wish) return {};
  FcCharSetAddChar(characters.get(), character);
  // The character is a wish like the family and the weight: Fontconfig returns the nearest font,
  // which may still lack it.
  FcPatternAddCharSet(wish.get(), FC_CHARSET, characters.get());
  FcPatternAddString(wish.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(description.face.c_str()));
  const std::int32_t weight = description.weight > 0 ? description.weight : FontDescription::kNormal;
  FcPatternAddInteger(wish.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
  FcPatternAddInteger(wish.get(), FC_SLANT, description.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcPatternAddBool(wish.get(), FC_SCALABLE, FcTrue);
  // FcFontMatch expects both substitutions first: the configuration's rules, such as aliases for
  // families, and then defaults for what is still unset.
  FcConfigSubstitute(config.get(), wish.get(), FcMatchPattern);
  FcDefaultSubstitute(wish.get());

  FcResult result;
  const Owned<FcPattern> match(FcFontMatch(config.get(), wish.get(), &result), FcPatternDestroy);
  FcChar8* file = nullptr;
  if (!match || FcPatternGetString(match.get(), FC_FILE, 0, &file) != FcResultMatch) return {};
  int index = 0;
  FcPatternGetInteger(match.get(), FC_INDEX, 0, &index);
  // The name belongs to `match`, so it is copied into the result before the pattern is destroyed.
  return {reinterpret_cast<const char*>(file), index};
}

// A negative height is that of the em square, a positive one that of the whole line, from ascender
// to descender. A line of 20 pixels in a font with 1000 units per em and 1250 per line gives 20 *
// 1000 / 1250 = 16 pixels per em. The clamp comes first, so neither the negation nor the product
// can overflow.
bool SetHeight(FT_Face face, std::int32_t height) {
  height = height == 0 ? kUsualHeight : std::clamp(height, -kMaxHeight, kMaxHeight);
  const std::int32_t line_units = std::max(face->ascender - face->descender, 1);
  return FT_Set_Pixel_Sizes(
             face, 0, height < 0 ? -height : std::max(height * face->units_per_EM / line_units, 1)) == 0;
}

// Few machines have the symbol font, so its two marks are shapes that most fonts have.
char32_t Shown(const FontDescription& description, char32_t character) {
  if (EqualIgnoringCase(description.face, "Webdings")) {
    if (character == 207) return U'■';
    if (character == 209) return U'▲';
  }
  // Control characters such as tabs and line ends take the glyph of a space.
  return character < U' ' ? U' ' : character;
}

std::vector<Point> InkOf(const FT_Bitmap& bitmap, Point corner) {
  std::vector<Point> ink;
  for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) {
    const unsigned char* bits = bitmap.buffer + row * bitmap.pitch;
    for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
      // The leftmost pixel is the highest bit of a byte: column 10 is in byte 1, under the mask
      // 0x80 >> 2 = 0x20.
      if (bits[column / 8] & 0x80 >> column % 8) ink.push_back(corner.MovedBy({column, row}));
    }
  }
  return ink;
}

}  // namespace

std::shared_ptr<Typeface> Typeface::Get(const FontDescription& description) {
  auto& [mutex, known] = ProcessWide<KnownTypefaces>();
  const std::lock_guard lock(mutex);
  auto& typeface = known[description];
  // Made under the lock, so two threads can't make the same typeface twice. One without a face
  // stays in the table too, which saves searching for its font again.
  if (!typeface) typeface = std::make_shared<Typeface>(description);
  return typeface->main_face_ ? typeface : nullptr;
}

Typeface::Typeface(const FontDescription& description) : description_(description) {
  FT_Library library = nullptr;
  if (FT_Init_FreeType(&library) != 0) return;
  library_.reset(library);
  main_face_ = OpenFaceWith(U'A');
  if (!main_face_) return;
  const FT_Size_Metrics& metrics = main_face_->size->metrics;
  ascent_ = metrics.ascender / kUnitsPerPixel;
  line_height_ = (metrics.ascender - metrics.descender) / kUnitsPerPixel;
  // A positive height fixes the line exactly, and half the difference goes above the text. If the
  // font's line is 18 pixels and 20 are wanted, the ascent grows by 1. The limit is the one in
  // SetHeight.
  if (description.height <= 0) return;
  const std::int32_t wanted = std::min(description.height, kMaxHeight);
  ascent_ += (wanted - line_height_) / 2;
  line_height_ = wanted;
}

// This closes the faces opened from the library too, so faces_ needs no clean-up of its own.
void Typeface::CloseLibrary::operator()(FT_Library library) const { FT_Done_FreeType(library); }

const Glyph& Typeface::GlyphOf(char32_t character) {
  const std::lock_guard lock(mutex_);
  auto known = glyphs_.find(character);
  if (known == glyphs_.end())
    known = glyphs_.emplace(character, Render(Shown(description_, character))).first;
  // The reference outlives the lock: glyphs_ never drops an entry, and a rehash of an
  // unordered_map leaves its elements in place.
  return known->second;
}

FT_Face Typeface::OpenFaceWith(char32_t character) {
  const FaceSource source = FindFaceWith(description_, character);
  // Keyed by file and face number, so characters found in the same font share one open face.
  FT_Face& face = faces_[source];
  if (!face && FT_New_Face(library_.get(), source.first.c_str(), source.second, &face) != 0) return nullptr;
  return SetHeight(face, description_.height) ? face : nullptr;
}

Glyph Typeface::Render(char32_t character) {
  // Index 0 means that the face has no glyph for the character.
  const FT_Face face = FT_Get_Char_Index(main_face_, character) ? main_face_ : OpenFaceWith(character);
  constexpr FT_Int32 kOneBit = FT_LOAD_RENDER | FT_LOAD_TARGET_MONO | FT_LOAD_NO_BITMAP;
  if (!face || FT_Load_Char(face, character, kOneBit) != 0) return {};
  const FT_GlyphSlot slot = face->glyph;
  // FreeType counts bitmap_top upward from the baseline, while y runs down: an ascent of 12 and a
  // top of 9 put the first row at 3. Glyphs from other faces use the main face's ascent as well,
  // so they stand on the same baseline.
  const Point corner{slot->bitmap_left, ascent_ - slot->bitmap_top};
  const Size size{Saturate(slot->bitmap.width), Saturate(slot->bitmap.rows)};
  // InkOf copies the pixels because the slot is overwritten by the face's next load. The advance
  // is rounded to whole pixels: 480 units, or 7.5 pixels, become 8.
  return {InkOf(slot->bitmap, corner), Rect::At(corner, size),
          static_cast<std::int32_t>((slot->advance.x + kUnitsPerPixel / 2) / kUnitsPerPixel)};
}

}  // namespace platform
