// What is customary in a region: its money, its week, how numbers and dates are written. Regions
// are two lower-case letters; any other text is a region of which nothing is known.
#pragma once

#include <string_view>

#include "locale/locale_profile.h"

namespace calculator {

struct NumberFormat {
  std::u32string_view input_grouping;
  std::string_view grouping;
  char32_t decimal = U'.';
  std::size_t minimum_grouping_digits = 1;
};

/// "USD" where the region is unknown.
std::string_view region_currency(std::string_view region);
Weekday region_first_weekday(std::string_view region);
/// The region's own format, else the language's.
const NumberFormat& regional_number_format(std::string_view region, std::string_view language);
DateStyle regional_date_style(std::string_view region, std::string_view language);

}  // namespace calculator
