// The family of element classes: one for each class of value, whatever the form of the header.
#include "element/element.h"
#include "element/element_set.h"
#include "element/encapsulated_pixel_data.h"
#include "element/value_classes.h"
#include "storage/block_heap.h"

namespace NUV_dicom {
namespace {

// Header and value share one block of the heap for their size.
template <typename ValueClass>
class TanDDE final : public iDDE {
 public:
  template <typename... Arguments>
  explicit TanDDE(const TanDDEHeader& header, Arguments... arguments)
      : iDDE(header), embedded_(arguments...) {
    Embed(embedded_);
  }

  // Because this is `noexcept`, a null from the heap makes the whole `new` expression null without
  // running the constructor. That is how `MakeElement` comes to return null when memory is short.
  static void* operator new(std::size_t) noexcept {
    return nalloc::TanNUVMemoryHeapAllocator<TanDDE>().Allocate();
  }
  // Reached through the virtual destructor of `iDDE`, so a block goes back to the heap of the
  // class it was made for.
  static void operator delete(void* block) { nalloc::TanNUVMemoryHeapAllocator<TanDDE>().Deallocate(block); }

 private:
  ValueClass embedded_;
};

template <typename ValueClass>
iDDE* New(const TanDDEHeader& header) {
  if constexpr (HoldsBytes(ValueClass::kKind)) {
    return new TanDDE<ValueClass>(header, header.vr, header.order);
  } else {
    return new TanDDE<ValueClass>(header);
  }
}

template <typename... ValueClasses>
constexpr auto MakersByKind() {
  // Each class fills the slot of its own kind, so the order of the list is free. The kinds must
  // run from 0 without a gap: one beyond the array doesn't compile, and two classes of the same
  // kind would leave another slot null.
  std::array<iDDE* (*)(const TanDDEHeader&), sizeof...(ValueClasses)> makers{};
  ((makers[static_cast<std::size_t>(ValueClasses::kKind)] = &New<ValueClasses>), ...);
  return makers;
}

// clang-format off
constexpr auto kMakers = MakersByKind<
    TanCharArray,
    SingleText,
    ByteArray,
    WordArray,
    LongWordArray,
    TanCVSingle<std::uint16_t, ValueKind::kUShort>,
    TanCVSingle<std::int16_t, ValueKind::kShort>,
    TanCVSingle<std::uint32_t, ValueKind::kULong>,
    TanCVSingle<std::int32_t, ValueKind::kLong>,
    TanCVSingle<float, ValueKind::kFloat>,
    TanCVSingle<double, ValueKind::kDouble>,
    TanValueNull,
    TanDDEItemValue,
    TanDDESequenceValue,
    TanEPDValue>();
// clang-format on

}  // namespace

std::unique_ptr<iDDE> MakeElement(TanDDEHeader header, ValueKind kind) {
  const bool may_be_undefined = header.form != HeaderForm::kShort && kind != ValueKind::kNull;
  // The new value is empty, so a count from the caller's header gives way to 0. `kUndefinedLength`
  // does too for a short form or a null value.
  if (!header.IsUndefinedLength() || !may_be_undefined) header.length = 0;
  return std::unique_ptr<iDDE>(kMakers[static_cast<std::size_t>(kind)](header));
}

std::unique_ptr<iDDE> MakeElement(const TanDDEHeader& header) {
  if (header.tag == tags::kItem) return MakeElement(header, ValueKind::kItem);
  return MakeElement(header, IsDelimiter(header.tag) ? ValueKind::kNull : TraitsOf(header.vr).kind);
}

}  // namespace NUV_dicom
