#pragma once

#include <functional>
#include <string>

#include "platform/drawing/canvas.h"

namespace platform {

// A document of one page, with one picture on it.
struct PrintDocument {
  std::string title;
  Canvas picture;
  Rect place;  // in dots from the corner of the printable area; the picture is stretched to it
};

// A printer of CUPS, which fits the page to the paper that it really has.
class Printer {
 public:
  // An environment variable. Where it names a folder, documents become page-1.pdf, page-2.pdf... there.
  static constexpr char kFolderSetting[] = "DICOM_ENGINE_PRINT_FOLDER";

  static constexpr std::int32_t kDotsAnInch = 300;
  static constexpr Size kPage{2480, 3508};  // A4
  static constexpr std::int32_t kMargin = kDotsAnInch / 4;
  static constexpr Size kPrintable{kPage.width - 2 * kMargin, kPage.height - 2 * kMargin};

  // Without a name it is the default printer.
  explicit Printer(std::string name) : name_(std::move(name)) {}

  // Waits until the spooler has taken the document, or `gives_up`. False also when there is no such printer.
  bool Print(const PrintDocument& document, const std::function<bool()>& gives_up) const;

 private:
  std::string name_;
};

}  // namespace platform
