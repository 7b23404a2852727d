// The words that name what is counted between two dates: "workdays until friday".
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "value/unit_ref.h"

namespace calculator {

/// How many of two lower-case words name work days: "workdays" 1, "business days" 2, others 0.
int count_workday_words(std::string_view word, std::string_view next);

/// A unit in which days are counted: days, weeks, months, years, hours or, for work days, weekdays.
struct CountingUnit {
  UnitRow unit = 0;
  int words = 0;  // that name it
};
std::optional<CountingUnit> counting_unit(std::span<const std::string_view> words);

}  // namespace calculator
