#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>

#include "platform/system/file_properties.h"
#include "storage/file_error.h"

namespace NUV_std {

// One of a file's three times, in UTC. It belongs to a file object, and reports into its error text.
class TanFileDateTime {
 public:
  // As it stands it is what the single getters answer when the time can't be read.
  struct DateTime {
    int year = 0, month = 0, day = 0;
    int hour = -1, minute = -1, second = -1, milliseconds = -1;
    int day_of_week = 0;  // 0 is Sunday; follows from the date

    friend bool operator==(const DateTime&, const DateTime&) = default;
  };

  TanFileDateTime(std::string path, platform::FileTimeKind kind, FileError& error)
      : path_(std::move(path)), kind_(kind), error_(error) {}

  std::optional<DateTime> GetDateTime() const;
  // False for a date or a time of day that doesn't exist.
  bool SetDateTime(const DateTime& time);

  int GetYear() const { return Get(&DateTime::year); }
  int GetMonth() const { return Get(&DateTime::month); }
  int GetDayOfWeek() const { return Get(&DateTime::day_of_week); }
  int GetDay() const { return Get(&DateTime::day); }
  int GetHour() const { return Get(&DateTime::hour); }
  int GetMinute() const { return Get(&DateTime::minute); }
  int GetSecond() const { return Get(&DateTime::second); }
  int GetMilliseconds() const { return Get(&DateTime::milliseconds); }

  // -1 changes nothing and answers false.
  bool SetYear(int value) { return Set(&DateTime::year, value); }
  bool SetMonth(int value) { return Set(&DateTime::month, value); }
  bool SetDay(int value) { return Set(&DateTime::day, value); }
  bool SetHour(int value) { return Set(&DateTime::hour, value); }
  bool SetMinute(int value) { return Set(&DateTime::minute, value); }
  bool SetSecond(int value) { return Set(&DateTime::second, value); }
  bool SetMilliseconds(int value) { return Set(&DateTime::milliseconds, value); }

  // These throw `std::runtime_error` when one of the two times can't be read.
  bool IsEqual(const TanFileDateTime& other) const { return std::is_eq(Compare(other)); }
  bool IsNotEqual(const TanFileDateTime& other) const { return !IsEqual(other); }
  bool IsEarlier(const TanFileDateTime& other) const { return std::is_lt(Compare(other)); }
  bool IsNotEarlier(const TanFileDateTime& other) const { return !IsEarlier(other); }
  bool IsLater(const TanFileDateTime& other) const { return std::is_gt(Compare(other)); }
  bool IsNotLater(const TanFileDateTime& other) const { return !IsLater(other); }

 private:
  std::optional<platform::FileTime> Read() const;
  int Get(int DateTime::*field) const { return GetDateTime().value_or(DateTime()).*field; }
  bool Set(int DateTime::*field, int value);
  std::strong_ordering Compare(const TanFileDateTime& other) const;

  std::string path_;
  platform::FileTimeKind kind_;
  FileError& error_;
};

}  // namespace NUV_std
