/*
 * Carries pictures to the server by one of two ways, chosen in the constructor and checked again
 * in Show as sizes grow. Show first waits for the receipt of the previous picture, then sends the
 * new one and asks for the next receipt. The server handles requests in order, so that answer
 * proves it is done with the shared memory. Once sharing has failed, pictures go over the wire
 * from then on.
 */
#include "platform/windows/x11/presenter.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>
#include <xcb/shm.h>

#include <cstring>
#include <vector>

namespace platform::x11 {
namespace {

// The memory is handed over as a descriptor: that takes a local socket, and version 1.2 of the extension.
bool CanShareMemory(const Connection& connection) {
  // The address may be cut short, but the family stands at its front. If the call fails, the
  // family stays zero and sharing is declined.
  sockaddr address{};
  socklen_t size = sizeof address;
  getsockname(xcb_get_file_descriptor(connection), &address, &size);
  const auto* extension = xcb_get_extension_data(connection, &xcb_shm_id);
  if (address.sa_family != AF_UNIX || !extension || !extension->present) return false;
  const auto version = connection.Await(xcb_shm_query_version_reply, xcb_shm_query_version(connection));
  return version && (version->major_version > 1 || version->minor_version >= 2);
}

// Writes `count` rows from `top` on as the server takes them.
void WidenRows(const Canvas& picture, std::int32_t top, std::int32_t count, std::uint8_t* to) {
  for (std::int32_t y = top; y < top + count; ++y) {
    const Bytes row = picture.Row(y);
    // The last pixel is copied apart, with its own size only: a fourth byte would lie beyond the
    // row. A row must hold at least one pixel, which Show ensures by turning empty pictures away.
    const std::uint8_t* const last = &row.back() + 1 - Canvas::kPixelSize;
    // A byte of its neighbour serves as a pixel's fourth.
    for (const std::uint8_t* from = row.data(); from != last; from += Canvas::kPixelSize) {
      std::memcpy(to, from, Connection::kPixelSize);
      to += Connection::kPixelSize;
    }
    std::memcpy(to, last, Canvas::kPixelSize);
    to += Connection::kPixelSize;
  }
}

}  // namespace

Presenter::Presenter(const Connection& connection, xcb_window_t window)
    : connection_(connection),
      window_(window),
      context_(xcb_generate_id(connection)),
      can_share_(CanShareMemory(connection)) {
  // Otherwise each xcb_copy_area would send an event back, and wake whoever waits for events on
  // this connection.
  const std::uint32_t reports_exposures = false;
  xcb_create_gc(connection_, context_, window_, XCB_GC_GRAPHICS_EXPOSURES, &reports_exposures);
}

void Presenter::Show(const Canvas& picture) {
  if (picture.size().IsEmpty()) return;
  // Without this wait, WidenRows could overwrite memory that the server is still reading. It also
  // keeps pictures from queueing up faster than they are taken.
  if (receipt_) connection_.Await(xcb_get_input_focus_reply, *receipt_);
  can_share_ = can_share_ && Share(picture.size().Area() * Connection::kPixelSize);
  can_share_ ? ShowShared(picture) : ShowOverWire(picture);
  receipt_ = xcb_get_input_focus(connection_);
  xcb_flush(connection_);
}

bool Presenter::Share(std::uint64_t size) {
  // The memory only grows. A picture of 401 by 300 needs 481,200 bytes, and smaller ones after it
  // use the same segment.
  if (size <= shared_.bytes().size()) return true;
  if (segment_ != XCB_NONE) xcb_shm_detach(connection_, segment_);
  const File memory(memfd_create("dicom-engine-picture", MFD_CLOEXEC));
  if (!memory.Resize(size)) return false;
  shared_ = FileWindow::Map(memory, 0, size, Access::kReadWrite);
  // xcb closes a descriptor once it has sent it, so it gets a duplicate.
  const int for_server = shared_.IsMapped() ? dup(memory.descriptor()) : -1;
  segment_ = xcb_generate_id(connection_);
  return for_server >= 0 && connection_.Succeeds(xcb_shm_attach_fd_checked(connection_, segment_, for_server,
                                                                           /*read_only=*/true));
}

void Presenter::ShowShared(const Canvas& picture) {
  const auto [width, height] = picture.size();
  WidenRows(picture, 0, height, shared_.data());
  xcb_shm_put_image(connection_, window_, context_, width, height, 0, 0, width, height, 0, 0,
                    Connection::kDepth, XCB_IMAGE_FORMAT_Z_PIXMAP, /*send_event=*/false, segment_, 0);
}

// A request holds only a strip, so the strips are first gathered out of sight.
void Presenter::ShowOverWire(const Canvas& picture) {
  constexpr std::size_t kLargestStrip = 262'140;  // one row of the widest window
  const auto [width, height] = picture.size();
  const std::size_t row_size = width * Connection::kPixelSize;
  // For a width of 401 a row takes 1,604 bytes, so 163 rows fit and a height of 300 goes in strips
  // of 163 and 137. Up to a width of 65,535 the result is at least 1, without which the loop would
  // not advance.
  const std::int32_t strip_height = kLargestStrip / row_size;
  std::vector<std::uint8_t> strip(strip_height * row_size);
  const xcb_pixmap_t whole = xcb_generate_id(connection_);
  xcb_create_pixmap(connection_, Connection::kDepth, whole, window_, width, height);
  for (std::int32_t top = 0; top < height; top += strip_height) {
    const std::int32_t count = std::min(strip_height, height - top);
    WidenRows(picture, top, count, strip.data());
    xcb_put_image(connection_, XCB_IMAGE_FORMAT_Z_PIXMAP, whole, context_, width, count, 0, top, 0,
                  Connection::kDepth, count * row_size, strip.data());
  }
  // This one request changes the window, so no strip is seen by itself.
  xcb_copy_area(connection_, whole, window_, context_, 0, 0, 0, 0, width, height);
  xcb_free_pixmap(connection_, whole);
}

}  // namespace platform::x11
