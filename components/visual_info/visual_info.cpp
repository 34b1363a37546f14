// The component's one class.
#include "include/components/visual_info.h"

#include <atomic>
#include <functional>

#include "components/visual_info/lines.h"
#include "components/visual_info/placing.h"
#include "platform/com/com_server.h"
#include "platform/system/swallowed.h"

namespace visual_info {
namespace {

using namespace NUV_image_com;
using NUV_image::iNOTE;
using NUV_image::iNOTES;
using NUV_image::Watched;

// Load gives the lines the values of one image, FillNotes writes them into a list of notes and
// remembers that list, and a setter with a new value rewrites it. Fill, Refill and Printed expect
// the mutex to be held already.
class VisualInfo final
    : public platform::ComObject<IVisualDicomInfo, IVisualDicomInfoEx, IVisualDicomInfoEx1> {
 public:
  explicit VisualInfo(std::shared_ptr<Layouts> layouts) : layouts_(std::move(layouts)) {}

  void Load(const platform::Rect& rect, std::string_view settings_file, DefaultLines defaults,
            const IDicomAttributes& attributes) override {
    Locked([&] {
      layout_ = layouts_->Of(settings_file, defaults);
      // A copy, because the layout is shared and the values belong to this image alone.
      lines_ = *layout_;
      lines_.Fill(FileFields(attributes));
      text_rect_ = rect;
      // Set last, so that a first Load that fails leaves HasInformation false. It is atomic
      // because HasInformation reads it without the lock.
      loaded_ = true;
    });
  }
  bool HasInformation() override { return loaded_; }

  void SetTextRect(const platform::Rect& rect) override {
    // Leaves the notes where they are; the new rectangle counts from the next time they are
    // written.
    Locked([&] { text_rect_ = rect; });
  }
  platform::Font GetFont() override {
    return Locked([&] { return FontFor(text_rect_); });
  }

  void FillNotes(iNOTES& notes) override {
    Locked([&] { Fill(notes); });
  }
  bool IsRefreshDue() override { return false; }
  void Refresh() override {
    Locked([&] { Refill(); });
  }

  void SetZoom(double zoom) override { Change(view_.zoom, zoom); }
  void SetWindowCenter(double center) override { Change(view_.center, center); }
  void SetWindowWidth(double width) override { Change(view_.width, width); }
  void SetPresentationLabel(std::u16string_view label) override { Change(view_.state, label); }
  void SetVOIExplanation(std::u16string_view explanation) override { Change(view_.voi, explanation); }

  std::int32_t GetLineCount(Corner corner) override {
    return Locked([&] { return Printed(corner).size(); });
  }
  std::u16string GetLine(Corner corner, std::int32_t index) override {
    return AskPrinted(corner, index, [](const Line& line) { return line.Text({}); });
  }
  bool IsLineForMPR(Corner corner, std::int32_t index) override {
    return AskPrinted(corner, index, std::mem_fn(&Line::IsForMPR));
  }
  std::u16string GetCaption() override {
    return Locked([&] { return lines_.caption.empty() ? u"" : lines_.caption.front().Text({}); });
  }

 private:
  // Only a want of memory can fail here: the image is then shown without its texts.
  template <typename Work>
  std::invoke_result_t<Work> Locked(Work work) noexcept {
    // After a failure the caller gets a default value, such as a count of 0 or an empty text. The
    // mutex is not recursive, so the work must not call a method that locks again: Fill uses
    // FontFor, not GetFont.
    try {
      const std::lock_guard lock(mutex_);
      return work();
    } catch (const std::exception&) {
      platform::ReportSwallowed();
      return std::invoke_result_t<Work>();
    }
  }

  template <typename Held, typename Value>
  void Change(Held& held, Value value) {
    Locked([&] {
      // An equal value must not rewrite the notes. A new one is kept even when there is no list
      // yet, for the next FillNotes.
      if (held == value) return;
      held = value;
      Refill();
    });
  }

  template <typename Question>
  std::invoke_result_t<Question, Line> AskPrinted(Corner corner, std::size_t index, Question ask) {
    // A negative index has become a huge std::size_t here and fails the same test as one past the
    // end.
    return Locked([&] {
      const std::vector<const Line*> lines = Printed(corner);
      return index < lines.size() ? ask(*lines[index]) : std::invoke_result_t<Question, Line>();
    });
  }

  // Leaves out lines with view fields and lines without a value, so an index counts the remaining
  // ones, not the LineN of the settings. The pointers lead into lines_ and hold only while the
  // mutex is held.
  std::vector<const Line*> Printed(Corner corner) const {
    std::vector<const Line*> printed;
    for (const Line& line : lines_.Of(corner)) {
      if (!line.ShowsView() && !line.Text({}).empty()) printed.push_back(&line);
    }
    return printed;
  }

  void Fill(iNOTES& notes) {
    notes.Clear();
    const platform::Font font = FontFor(text_rect_);
    for (const Corner corner : kCorners) {
      std::vector<std::u16string> texts;
      // Empty texts go along too; PlaceLines drops them before it counts what has room.
      for (const Line& line : lines_.Of(corner)) texts.push_back(line.Text(view_));
      PlaceLines(std::move(texts), corner, text_rect_, font, notes);
    }
    notes_ = &notes;
    // The first note marks the list as ours: when somebody else clears the list, this turns null
    // and Refill keeps away. If nothing was written there is no note to watch, so a list that is
    // still empty counts as ours instead.
    first_note_ = notes.GetEntity(0);
    wrote_nothing_ = notes.IsEmpty();
  }

  // The cell may have gone on to another image, whose texts must stay.
  void Refill() {
    if (notes_ && (first_note_ || (wrote_nothing_ && notes_->IsEmpty()))) Fill(*notes_.get());
  }

  const std::shared_ptr<Layouts> layouts_;
  std::atomic<bool> loaded_ = false;

  std::mutex mutex_;                      // guards all that follows
  std::shared_ptr<const Layout> layout_;  // held for the objects that are loaded later
  Layout lines_;                          // with the values of the file
  View view_;
  platform::Rect text_rect_;
  Watched<iNOTES> notes_;
  Watched<iNOTE> first_note_;
  bool wrote_nothing_ = false;
};

}  // namespace
}  // namespace visual_info

PLATFORM_EXPORT platform::Result DllGetClassObject(const platform::Guid& class_id,
                                                   const platform::Guid& interface_id, void** out) {
  using namespace visual_info;
  return platform::ServeClass<VisualInfo, Layouts>(components::CLSID_VisualDicomInfo, class_id, interface_id,
                                                   out);
}
