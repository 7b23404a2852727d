#include "sysknob/timestamp.h"

#include <algorithm>
#include <chrono>
#include <string>

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "base/is_digit.h"
#include "log/event.h"

namespace sysknob {
namespace {

constexpr std::string_view kForm = "0000-00-00 00:00:00";

bool has_form(char expected, char actual) {
  if (expected == '0') return is_digit(actual);
  if (expected == ' ') return actual == ' ' || actual == 'T' || actual == ':';
  return expected == actual;
}

}  // namespace

std::optional<std::uint64_t> parse_timestamp(std::string_view text) {
  using namespace std::chrono;
  if (text.ends_with('Z')) text.remove_suffix(1);
  if (text.size() > kForm.size()) {
    const std::string_view fraction = text.substr(kForm.size());
    if (fraction.size() < 2 || fraction[0] != '.') return std::nullopt;
    if (!std::ranges::all_of(fraction.substr(1), is_digit)) return std::nullopt;
    text = text.substr(0, kForm.size());
  }
  if (!std::ranges::equal(kForm, text, has_form)) return std::nullopt;

  const auto number = [&](std::size_t at, std::size_t count) {
    unsigned value = 0;
    for (const char digit : text.substr(at, count)) value = value * 10 + (digit - '0');
    return value;
  };
  const unsigned year = number(0, 4), month = number(5, 2), day = number(8, 2);
  const unsigned hour = number(11, 2), minute = number(14, 2), second = number(17, 2);
  if (year < 1970 || month < 1 || month > 12 || day < 1 || day > 31 || hour > 23 || minute > 59 ||
      second > 59) {
    return std::nullopt;
  }
  const sys_days first_of_month = std::chrono::year(static_cast<int>(year)) / month / 1;
  const milliseconds time = first_of_month.time_since_epoch() + days(day - 1) + hours(hour) +
                            minutes(minute) + seconds(second);
  return static_cast<std::uint64_t>(time.count());
}

std::string timestamp_shape(std::string_view text) {
  constexpr std::size_t kLongest = 40;
  const std::size_t size = text.size();
  std::string shape;
  for (std::size_t at = 0, count = 0; at < size && count < kLongest; ++count) {
    const std::size_t start = at;
    UChar32 character;
    U8_NEXT(text.data(), at, size, character);
    if (is_digit(text[start])) {
      shape += '0';
    } else if (u_isUAlphabetic(character)) {
      shape += 'a';
    } else {
      shape += text.substr(start, at - start);
    }
  }
  return logging::quoted(shape);
}

}  // namespace sysknob
