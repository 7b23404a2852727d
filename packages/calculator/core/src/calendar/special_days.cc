/*
 * Turns a holiday phrase into a date by looking it up in one table, whose rows pair each spelling
 * with a function from a Gregorian year to a date. Queries for a given year call the row's first
 * rule directly. Queries for the next or previous occurrence try both rules over a few years
 * around the reference and keep the closest hit. An unknown phrase gives `not_mine`, while a known
 * one without a date gives an error.
 */
#include "calendar/special_days.h"

#include "calendar/calendar_system.h"
#include "text/name_lengths.h"
#include "text/string_map.h"

namespace calculator {
namespace {

// The check comes before the casts, because a year such as 70000 would wrap in 16 bits and could
// pass as a valid one.
Result<CivilDate> checked_date(int year, int month, int day) {
  if (!is_valid_date(year, month, day)) return error_no_value();
  return CivilDate{static_cast<std::int16_t>(year), static_cast<std::uint8_t>(month),
                   static_cast<std::uint8_t>(day)};
}

// Month and day are template arguments so that each date becomes a plain function of the year,
// which is what a table row can hold.
template <int month, int day>
Result<CivilDate> fixed_date(int year) {
  return checked_date(year, month, day);
}

/// The rules below are those of one day; `offset` leads to its neighbours.

template <int offset>
Result<CivilDate> easter(int year) {
  // The Gregorian computus of Meeus, Jones and Butcher.
  const int a = year % 19, b = year / 100, c = year % 100;
  // For 2024, a = 10, b = 20 and c = 24 give d = 5, e = 0, g = 6, h = 4, l = 5 and m = 0, so n =
  // 123. As 123 / 31 = 3 and 123 % 31 + 1 = 31, Easter is 31 March.
  const int d = b / 4, e = b % 4;
  const int g = (b - (b + 8) / 25 + 1) / 3;
  const int h = (19 * a + b - d - g + 15) % 30;
  const int l = (32 + 2 * e + 2 * (c / 4) - h - c % 4) % 7;
  const int m = (a + 11 * h + 22 * l) / 451;
  const int n = h + l - 7 * m + 114;
  return civil_date_add_days(TRY(checked_date(year, n / 31, n % 31 + 1)), offset);
}

/// A date of the Julian calendar, which churches in the east keep.
Result<CivilDate> julian_date(int year, int month, int day) {
  const CivilDate same_shape{static_cast<std::int16_t>(year % 4 == 0 ? 2000 : 2001),
                             static_cast<std::uint8_t>(month), static_cast<std::uint8_t>(day)};
  // For 25 December 2023 this is 738030 + 505 + 359 - 719165 = 19729, which is 7 January 2024.
  const auto date =
      civil_date_from_epoch_days(std::int64_t{365} * (year - 1) + floor_divide(year - 1, 4) +
                                 day_of_year(same_shape) - 719165);
  if (!date) return error_no_value();
  return date;
}

template <int offset>
Result<CivilDate> orthodox_easter(int year) {
  // The result is a Julian date, converted below. For 2024, d = 25 and e = 6 give n = 145, that is
  // 22 April, which becomes 5 May.
  const int d = modulo(19 * modulo(year, 19) + 15, 30);
  const int e = modulo(2 * modulo(year, 4) + 4 * modulo(year, 7) - d + 34, 7);
  const int n = d + e + 114;
  return civil_date_add_days(TRY(julian_date(year, n / 31, n % 31 + 1)), offset);
}

// The Julian calendar now runs 13 days behind, so the feast that falls in January belongs to the
// December of the year before.
Result<CivilDate> orthodox_christmas(int year) { return julian_date(year - 1, 12, 25); }

template <int offset>
Result<CivilDate> thanksgiving(int year) {
  constexpr Weekday kThursday = 4;
  const CivilDate first = TRY(checked_date(year, 11, 1));
  // Adding 7 keeps the remainder from going negative. In 2024 November begins on a Friday (5), so
  // 6 days lead to the 7th, and 21 more to the fourth Thursday, the 28th.
  const int first_thursday = (kThursday - weekday_of(first) + 7) % 7;
  return civil_date_add_days(first, first_thursday + 21 + offset);
}

template <int offset>
Result<CivilDate> chinese_new_year(int year) {
  return civil_date_add_days(TRY(calendar_date_from_fields(CalendarId::Chinese, year, 1, 1)),
                             offset);
}

/// Jewish and Islamic days begin on the evening before.

template <int offset>
Result<CivilDate> hanukkah(int year) {
  // The Hebrew year that begins in the autumn of 2024 is 2024 + 3761 = 5785. Any failure becomes
  // `error_no_value`, unlike the Chinese rule, which passes on the calendar's own error.
  const auto first_day = calendar_date_from_code(CalendarId::Hebrew, year + 3761, "M03", 25);
  if (!first_day) return error_no_value();
  // Offset 0 is the eve of the first day and 8 the last of the eight days: 25 December 2024 and 2
  // January 2025.
  return civil_date_add_days(*first_day, offset - 1);
}

/// Islamic years are shorter than Gregorian ones, so that some of these have a second such eve.
template <int month, int skipped>
Result<CivilDate> islamic_month_eve(int year) {
  // An estimate from 33 Islamic years to 32 Gregorian ones, started two years early to leave a
  // margin. For 2030 it gives 1452 - 2 = 1450, and the loop tries 1450 to 1455.
  const int first_year = (33 * year - 20526) / 32 - 2;
  int found = 0;
  for (int islamic_year = first_year; islamic_year < first_year + 6; ++islamic_year) {
    if (islamic_year < -9999 || islamic_year > 9999) return error_out_of_range();
    const auto first_day = calendar_date_from_fields(CalendarId::UmmAlQura, islamic_year, month, 1);
    if (!first_day) return error_no_value();
    const CivilDate eve = TRY(civil_date_add_days(*first_day, -1));
    // `found` rises only for eves inside the year, so `skipped` 1 passes over the first and
    // returns the second.
    if (eve.year == year && found++ == skipped) return eve;
  }
  // The usual outcome for `skipped` 1, since few years hold two such eves; the search for the
  // nearest day ignores it.
  return error_out_of_range();
}

using Rule = Result<CivilDate> (*)(int year);

// Phrases are compared whole and as written, so every spelling needs a row of its own in lower
// case.
struct SpecialDay {
  std::string_view phrase;
  Rule date;
  Rule second_date = nullptr;  // of years that have two
};

constexpr SpecialDay kSpecialDays[] = {
    {"new year", fixed_date<1, 1>},
    {"new year day", fixed_date<1, 1>},
    {"new year's day", fixed_date<1, 1>},
    {"new years", fixed_date<1, 1>},
    {"new years day", fixed_date<1, 1>},
    {"valentine's day", fixed_date<2, 14>},
    {"saint valentine's day", fixed_date<2, 14>},
    {"valentines day", fixed_date<2, 14>},
    {"halloween", fixed_date<10, 31>},
    {"christmas eve", fixed_date<12, 24>},
    {"christmas day", fixed_date<12, 25>},
    {"xmas", fixed_date<12, 25>},
    {"christmas", fixed_date<12, 25>},
    {"boxing day", fixed_date<12, 26>},
    {"nye", fixed_date<12, 31>},
    {"new years eve", fixed_date<12, 31>},
    {"new year's eve", fixed_date<12, 31>},

    {"good friday", easter<-2>},
    {"holy friday", easter<-2>},
    {"easter friday", easter<-2>},
    {"holy saturday", easter<-1>},
    {"easter saturday", easter<-1>},
    {"easter sunday", easter<0>},
    {"easter", easter<0>},
    {"easter monday", easter<1>},

    {"orthodox christmas", orthodox_christmas},
    {"orthodox good friday", orthodox_easter<-2>},
    {"orthodox holy friday", orthodox_easter<-2>},
    {"orthodox easter", orthodox_easter<0>},
    {"orthodox easter sunday", orthodox_easter<0>},

    {"thanksgiving", thanksgiving<0>},
    {"thanksgiving day", thanksgiving<0>},
    {"black friday", thanksgiving<1>},

    {"chinese new year's eve", chinese_new_year<-1>},
    {"chinese new years eve", chinese_new_year<-1>},
    {"lunar new year's eve", chinese_new_year<-1>},
    {"lunar new years eve", chinese_new_year<-1>},
    {"chinese new year", chinese_new_year<0>},
    {"spring festival", chinese_new_year<0>},
    {"lunar new year", chinese_new_year<0>},

    {"hanukkah", hanukkah<0>},
    {"chanukah", hanukkah<0>},
    {"start of hanukkah", hanukkah<0>},
    {"start of chanukah", hanukkah<0>},
    {"end of hanukkah", hanukkah<8>},
    {"hanukkah end", hanukkah<8>},
    {"end of chanukah", hanukkah<8>},
    {"chanukah end", hanukkah<8>},

    {"ramadan", islamic_month_eve<9, 0>, islamic_month_eve<9, 1>},
    {"ramadan start", islamic_month_eve<9, 0>, islamic_month_eve<9, 1>},
    {"start of ramadan", islamic_month_eve<9, 0>, islamic_month_eve<9, 1>},
    {"end of ramadan", islamic_month_eve<10, 0>, islamic_month_eve<10, 1>},
    {"ramadan end", islamic_month_eve<10, 0>, islamic_month_eve<10, 1>},
};

// The index is built on the first call. The pointer returned leads into the constant table and so
// stays valid; it is null for an unknown phrase.
const SpecialDay* find_special_day(std::string_view phrase) {
  static const RowIndex kByPhrase(kSpecialDays, &SpecialDay::phrase);
  return kByPhrase.find(phrase);
}

/// The nearest occurrence from the reference on, or back when `step` is -1. The last day of a
/// Hanukkah can fall into the next year, so that two years may lie between it and the one before.
Reading<CivilDate> nearest_special_day(std::string_view phrase, CivilDate reference, int step) {
  const SpecialDay* day = find_special_day(phrase);
  if (day == nullptr) return not_mine;
  std::optional<CivilDate> nearest;
  // From 1 January 2025 the last end of Hanukkah is 15 December 2023, found by the rule for 2023:
  // the one for 2024 already gives 2 January 2025.
  for (int year = reference.year - 2; year <= reference.year + 1; ++year) {
    for (Rule rule : {day->date, day->second_date}) {
      if (rule == nullptr) continue;
      const auto date = rule(year);
      // Multiplying by `step` lets one comparison serve both directions. A distance of 0 passes,
      // so the reference itself can be the answer.
      if (!date || step * days_between(reference, *date) < 0) continue;
      if (!nearest || step * days_between(*nearest, *date) < 0) nearest = *date;
    }
  }
  if (nearest) return nearest;
  // Nothing was found, so the rule is asked for the year beyond, to hand on its own error:
  // Christmas after 26 December 9999 gives that of year 10000.
  return day->date(reference.year + step);
}

}  // namespace

bool is_special_day(std::string_view phrase) { return find_special_day(phrase) != nullptr; }

std::uint32_t special_day_max_words(std::string_view first_word) {
  static const NameLengths lengths(kSpecialDays, &SpecialDay::phrase);
  return lengths.most_words(first_word);
}

Reading<CivilDate> special_day_date(std::string_view phrase, int year) {
  const SpecialDay* day = find_special_day(phrase);
  if (day == nullptr) return not_mine;
  // The second rule is left out on purpose: "ramadan" in 2030 is 4 January, and only the
  // nearest-day searches see 25 December.
  return day->date(year);
}

Reading<CivilDate> next_special_day(std::string_view phrase, CivilDate reference) {
  return nearest_special_day(phrase, reference, 1);
}

Reading<CivilDate> previous_special_day(std::string_view phrase, CivilDate reference) {
  return nearest_special_day(phrase, reference, -1);
}

}  // namespace calculator
