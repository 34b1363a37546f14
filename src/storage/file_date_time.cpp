#include "storage/file_date_time.h"

#include <chrono>
#include <stdexcept>

namespace NUV_std {
namespace {

using namespace std::chrono;
using DateTime = TanFileDateTime::DateTime;

DateTime Split(platform::FileTime time) {
  const sys_days midnight = floor<days>(time);
  const year_month_day date(midnight);
  const hh_mm_ss clock(floor<milliseconds>(time - midnight));
  return {.year = int(date.year()),
          .month = int(unsigned(date.month())),
          .day = int(unsigned(date.day())),
          .hour = int(clock.hours().count()),
          .minute = int(clock.minutes().count()),
          .second = int(clock.seconds().count()),
          .milliseconds = int(clock.subseconds().count()),
          .day_of_week = int(weekday(midnight).c_encoding())};
}

std::optional<platform::FileTime> Join(DateTime parts) {
  const year_month_day date = year(parts.year) / parts.month / parts.day;
  if (!date.ok()) return std::nullopt;
  const platform::FileTime time = sys_days(date) + hours(parts.hour) + minutes(parts.minute) +
                                  seconds(parts.second) + milliseconds(parts.milliseconds);
  // A field out of its range has spilled into the next.
  const DateTime again = Split(time);
  parts.day_of_week = again.day_of_week;
  return again == parts ? std::optional(time) : std::nullopt;
}

}  // namespace

std::optional<DateTime> TanFileDateTime::GetDateTime() const {
  const auto time = Read();
  return time ? std::optional(Split(*time)) : std::nullopt;
}

bool TanFileDateTime::SetDateTime(const DateTime& time) {
  const auto joined = Join(time);
  return joined ? error_.Note(platform::SetFileTime(path_, kind_, *joined)) : error_.Fail(EINVAL);
}

std::optional<platform::FileTime> TanFileDateTime::Read() const {
  const auto time = platform::GetFileTime(path_, kind_);
  error_.Note(time.has_value());
  return time;
}

bool TanFileDateTime::Set(int DateTime::*field, int value) {
  auto time = GetDateTime();
  if (!time || value == -1) return false;
  (*time).*field = value;
  return SetDateTime(*time);
}

std::strong_ordering TanFileDateTime::Compare(const TanFileDateTime& other) const {
  const auto own = Read();
  if (!own) throw std::runtime_error("invalid-own-object");
  const auto others = other.Read();
  if (!others) throw std::runtime_error("invalid-smb-object");
  return *own <=> *others;
}

}  // namespace NUV_std
