/*
 * Lays a picture out as a one-page PDF in memory, then stores it in a folder or hands it to `lp`.
 * Print builds the bytes first; a folder setting that isn't empty sends them to StorePage.
 * Otherwise they go into a memory file, which Spawn makes the standard input of the child, and
 * EndsWell polls until that child has ended.
 */
#include "platform/output/printer.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <iomanip>
#include <sstream>
#include <thread>

#include "platform/output/numbered_file.h"
#include "platform/system/file_system.h"

namespace platform {
namespace {

// PDF measures in points, 72 to an inch. At 300 dots an inch a dot is 0.24 points, so the page of
// 2480 dots is 595.2 points wide.
constexpr double kPointsADot = 72.0 / Printer::kDotsAnInch;
constexpr std::chrono::milliseconds kSpoolerPoll{5};

template <typename... Parts>
std::string Joined(const Parts&... parts) {
  std::ostringstream text;
  // A global locale set by the host could group digits or write a decimal comma, and either would
  // break the PDF.
  text.imbue(std::locale::classic());
  // Without this a very small or large number could get an exponent, which PDF doesn't know.
  text << std::fixed;
  (text << ... << parts);
  return text.str();
}

std::string Stream(const std::string& keys, const std::string& content) {
  return Joined("<<", keys, "/Length ", content.size(), ">>\nstream\n", content, "\nendstream");
}

std::string Image(const Canvas& picture) {
  std::string samples;
  for (std::int32_t y = 0; y < picture.size().height; ++y) samples += AsChars(picture.Row(y));
  // The canvas has blue first and DeviceRGB wants red first, so the outer bytes of each pixel
  // change places.
  for (std::size_t blue = 0; blue < samples.size(); blue += Canvas::kPixelSize)
    std::swap(samples[blue], samples[blue + 2]);
  return Stream(Joined("/Subtype/Image/ColorSpace/DeviceRGB/BitsPerComponent 8/Width ", picture.size().width,
                       "/Height ", picture.size().height),
                samples);
}

// A page of PDF counts upward from its bottom.
std::string Drawing(const Rect& place) {
  // The place counts from the printable area, the page from its edge. A bottom of 3358 becomes
  // 3433, which is 3508 - 3433 = 75 dots, or 18 points, above the bottom of the page.
  const Rect on_page = place.MovedBy({Printer::kMargin, Printer::kMargin});
  return Stream("", Joined(on_page.width() * kPointsADot, " 0 0 ", on_page.height() * kPointsADot, ' ',
                           on_page.left * kPointsADot, ' ',
                           (Printer::kPage.height - on_page.bottom) * kPointsADot, " cm /Picture Do"));
}

std::string AsPdf(const PrintDocument& document) {
  // An object's number is its position here plus one, and references such as "5 0 R" rely on it:
  // whoever reorders the list must renumber them.
  const std::string objects[] = {
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      Joined("<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</XObject<</Picture 5 0 R>>>>/MediaBox[0 0 ",
             Printer::kPage.width * kPointsADot, ' ', Printer::kPage.height * kPointsADot, "]>>"),
      Drawing(document.place),
      Image(document.picture),
  };
  // The table also has an entry 0, the head of the free list, so five objects make six entries.
  const std::size_t entries = std::size(objects) + 1;
  std::string pdf = "%PDF-1.4\n", table = Joined("xref\n0 ", entries, "\n0000000000 65535 f \n");
  for (std::size_t number = 1; number < entries; ++number) {
    // The offset must be taken before the object is appended. The first is 9, the length of the
    // header line, written as 0000000009; each entry has to be exactly 20 bytes long.
    table += Joined(std::setfill('0'), std::setw(10), pdf.size(), " 00000 n \n");
    pdf += Joined(number, " 0 obj\n", objects[number - 1], "\nendobj\n");
  }
  return pdf +
         Joined(table, "trailer\n<</Size ", entries, "/Root 1 0 R>>\nstartxref\n", pdf.size(), "\n%%EOF\n");
}

bool StorePage(const std::string& folder, Bytes pdf) {
  const NumberedFile page = NumberedFile::Create(folder + "/page-", ".pdf");
  // When no file could be made this fails as well, and the empty path below deletes nothing.
  if (page.file.WriteAt(0, pdf)) return true;
  DeleteFile(page.path);
  return false;
}

// No shell reads the words. What the program prints is dropped.
std::optional<pid_t> Spawn(std::vector<std::string> words, const File& input) {
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  // The copy made by dup2 stays open in the new program, while the original closes itself there.
  posix_spawn_file_actions_adddup2(&actions, input.descriptor(), STDIN_FILENO);
  posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  pid_t child = 0;
  const int error = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return error ? std::nullopt : std::optional(child);
}

// In a host that ignores its children's ends nobody can tell how one has ended: that counts as well.
bool EndsWell(pid_t child, const std::function<bool()>& gives_up) {
  for (int status = 0;; std::this_thread::sleep_for(kSpoolerPoll)) {
    // 0 means that the child still runs. On an error `status` keeps its 0, which gives the result
    // for a host that ignores its children.
    if (waitpid(child, &status, WNOHANG) != 0) return status == 0;
    // The loop goes on after the kill, so that the child is still collected; its status then isn't
    // 0.
    if (gives_up()) kill(child, SIGKILL);
  }
}

}  // namespace

bool Printer::Print(const PrintDocument& document, const std::function<bool()>& gives_up) const {
  const std::string pdf = AsPdf(document);
  if (const char* folder = std::getenv(kFolderSetting); folder && *folder)
    return StorePage(folder, AsBytes(pdf));

  const File input(memfd_create("page", MFD_CLOEXEC));
  // Writing at an offset doesn't move the file's position, so the child reads from the first byte
  // without a rewind.
  if (!input.WriteAt(0, AsBytes(pdf))) return false;
  std::vector<std::string> words{"lp", "-t", document.title, "-o", "fit-to-page"};
  if (!name_.empty()) words.insert(words.end(), {"-d", name_});
  const auto spooler = Spawn(std::move(words), input);
  return spooler && EndsWell(*spooler, gives_up);
}

}  // namespace platform
