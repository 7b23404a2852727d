/*
 * Builds a lunisolar year from computed new moons and positions of the sun. `compute_year` lists
 * the days on which a run of months starts, finds the months that hold three December solstices,
 * places leap months between them, and cuts out the year from one first month to the next.
 * Astronomical times run on an even scale and are converted to local days only in `month_start`,
 * while `longitude_at_start` converts the other way. The Chinese and Korean calendars differ only
 * in the meridian function passed in.
 */
#include "calendar/lunisolar_year.h"

#include <cmath>
#include <numbers>

#include "time/civil.h"

namespace calculator {
namespace {

double sin_degrees(double angle) { return std::sin(angle * (std::numbers::pi / 180)); }

/// Seconds by which the even time of astronomy is ahead of clocks, which follow the turning earth.
/// After F. Espenak and J. Meeus; from 2030 on a forecast.
double clock_correction(double year) {
  // One value for every tenth year from 1900 to 2100, in seconds.
  constexpr std::array kEveryTenYears = {-2.8, 10.5, 21.2,  24.0,  24.3,  29.1,  33.1,
                                         40.2, 50.5, 56.9,  63.8,  66.1,  69.4,  77.6,
                                         84.7, 93.0, 113.7, 135.0, 156.9, 179.5, 202.7};
  // 1985 gives 8.5, halfway between the entries 50.5 and 56.9, so the result is 53.7.
  const double row = (year - 1900) / 10;
  // The last entry serves only as the upper neighbour, which keeps `before + 1` inside the table.
  // The year 2100 itself already takes the parabola below.
  if (row >= 0 && row < kEveryTenYears.size() - 1) {
    const auto before = static_cast<std::size_t>(row);
    return std::lerp(kEveryTenYears[before], kEveryTenYears[before + 1], row - std::floor(row));
  }
  const double centuries = (year - 1820) / 100;
  return 32 * centuries * centuries - 20;
}

// Times below are Julian days of astronomy's even time.

constexpr double kJ2000 = 2451545;
// Midnight at the start of 1 January 1970. Julian days begin at noon, hence the half.
constexpr double kUnixEpoch = 2440587.5;

/// The new moon that many months after the one of 6 January 2000, to a few seconds.
/// J. Meeus, Astronomical Algorithms, chapter 49.
double new_moon(int month) {
  const double k = month;
  // Centuries since 2000, as 1236.85 lunar months make up a hundred years. Since `k` is a double,
  // this is no integer division.
  const double t = k / 1236.85;
  const double time = 2451550.09766 + 29.530588861 * k +
                      t * t * (0.00015437 + t * (-0.000000150 + t * 0.00000000073));
  const double eccentricity = 1 - t * (0.002516 + t * 0.0000074);
  const double sun = 2.5534 + 29.10535670 * k - t * t * (0.0000014 + t * 0.00000011);
  const double moon =
      201.5643 + 385.81693528 * k + t * t * (0.0107582 + t * (0.00001238 - t * 0.000000058));
  const double latitude =
      160.7108 + 390.67050284 * k + t * t * (-0.0016118 + t * (-0.00000227 + t * 0.000000011));
  const double node = 124.7746 - 1.56375588 * k + t * t * (0.0020672 + t * 0.00000215);

  // A sine wave: `days` is its height, and the integers say how many times each angle enters the
  // sum.
  struct Term {
    double days;
    int sun;
    int moon;
    int latitude;
  };
  static constexpr Term kTerms[] = {
      {-0.40720, 0, 1, 0}, {0.17241, 1, 0, 0},    {0.01608, 0, 2, 0},  {0.01039, 0, 0, 2},
      {0.00739, -1, 1, 0}, {-0.00514, 1, 1, 0},   {0.00208, 2, 0, 0},  {-0.00111, 0, 1, -2},
      {-0.00057, 0, 1, 2}, {0.00056, 1, 2, 0},    {-0.00042, 0, 3, 0}, {0.00042, 1, 0, 2},
      {0.00038, 1, 0, -2}, {-0.00024, -1, 2, 0},  {-0.00007, 2, 1, 0}, {0.00004, 0, 2, -2},
      {0.00004, 3, 0, 0},  {0.00003, 1, 1, -2},   {0.00003, 0, 2, 2},  {-0.00003, 1, 1, 2},
      {0.00003, -1, 1, 2}, {-0.00002, -1, 1, -2}, {-0.00002, 1, 3, 0}, {0.00002, 0, 4, 0},
  };
  // Terms of the sun shrink as the earth's orbit becomes rounder, but for the one of three times
  // it.
  const std::array eccentricity_powers = {1.0, eccentricity, eccentricity * eccentricity, 1.0};
  double correction = -0.00017 * sin_degrees(node);
  for (const Term& term : kTerms) {
    // The multiple of the sun's angle also selects the power, so it must stay between -3 and 3 for
    // the array of four.
    correction += term.days * eccentricity_powers[std::abs(term.sun)] *
                  sin_degrees(term.sun * sun + term.moon * moon + term.latitude * latitude);
  }

  // Small waves whose angle grows evenly with the month number.
  struct PlanetTerm {
    double days;
    double angle;
    double angle_each_month;
  };
  static constexpr PlanetTerm kPlanetTerms[] = {
      {0.000325, 299.77, 0.107408},  {0.000165, 251.88, 0.016321}, {0.000164, 251.83, 26.651886},
      {0.000126, 349.42, 36.412478}, {0.000110, 84.66, 18.206239}, {0.000062, 141.74, 53.303771},
      {0.000060, 207.14, 2.453732},  {0.000056, 154.84, 7.306860}, {0.000047, 34.52, 27.261239},
      {0.000042, 207.19, 0.121824},  {0.000040, 291.34, 1.844379}, {0.000037, 161.72, 24.198154},
      {0.000035, 239.56, 25.513099}, {0.000023, 331.55, 3.592518},
  };
  for (const PlanetTerm& term : kPlanetTerms) {
    correction += term.days * sin_degrees(term.angle + term.angle_each_month * k);
  }
  return time + correction;
}

/// The sun's place in the zodiac, 0 to 360 degrees from the March equinox, as seen from the earth.
double solar_longitude(double time) {
  // `size` counts ten-millionths of a radian; the factor before `sum` below turns the total into
  // degrees.
  struct Term {
    int size;
    double angle;
    double angle_each_century;
  };
  static constexpr Term kTerms[] = {
      {403406, 270.54861, 0.9287892},
      {195207, 340.19128, 35999.1376958},
      {119433, 63.91854, 35999.4089666},
      {112392, 331.26220, 35998.7287385},
      {3891, 317.843, 71998.20261},
      {2819, 86.631, 71998.4403},
      {1721, 240.052, 36000.35726},
      {660, 310.26, 71997.4812},
      {350, 247.23, 32964.4678},
      {334, 260.87, -19.4410},
      {314, 297.82, 445267.1117},
      {268, 343.14, 45036.8840},
      {242, 166.79, 3.1008},
      {234, 81.53, 22518.4434},
      {158, 3.50, -19.9739},
      {132, 132.75, 65928.9345},
      {129, 182.95, 9038.0293},
      {114, 162.03, 3034.7684},
      {99, 29.8, 33718.148},
      {93, 266.4, 3034.448},
      {86, 249.2, -2280.773},
      {78, 157.6, 29929.992},
      {72, 257.8, 31556.493},
      {68, 185.1, 149.588},
      {64, 69.9, 9037.750},
      {46, 8.0, 107997.405},
      {38, 197.1, -4444.176},
      {37, 250.4, 151.771},
      {32, 65.3, 67555.316},
      {29, 162.7, 31556.080},
      {28, 341.5, -4561.540},
      {27, 291.6, 107996.706},
      {27, 98.5, 1221.655},
      {25, 146.7, 62894.167},
      {24, 110.0, 31437.369},
      {21, 5.2, 14578.298},
      {21, 342.6, -31931.757},
      {20, 230.9, 34777.243},
      {18, 256.1, 1221.999},
      {17, 45.3, 62894.511},
      {14, 242.9, -4442.039},
      {13, 115.2, 107997.909},
      {13, 151.8, 119.066},
      {13, 285.3, 16859.071},
      {12, 53.3, -4.578},
      {10, 126.6, 26895.292},
      {10, 205.7, -39.127},
      {10, 85.9, 12297.536},
      {10, 146.1, 90073.778},
  };
  const double t = (time - kJ2000) / 36525;
  double sum = 0;
  for (const Term& term : kTerms) {
    sum += term.size * sin_degrees(term.angle + term.angle_each_century * t);
  }
  const double aberration = 0.0000974 * sin_degrees(177.63 + 35999.01848 * t + 90) - 0.005575;
  const double nutation = -0.004778 * sin_degrees(124.90 - 1934.134 * t + 0.002063 * t * t) -
                          0.0003667 * sin_degrees(201.11 + 72001.5377 * t + 0.00057 * t * t);
  const double longitude =
      282.7771834 + 36000.76953744 * t + 0.000005729577951308232 * sum + aberration + nutation;
  // `std::fmod` keeps the sign of its input, so a longitude of -10 needs a full turn added to
  // become 350.
  const double within = std::fmod(longitude, 360);
  return within < 0 ? within + 360 : within;
}

/// The meridian whose days count, as a part of a day east of Greenwich.
using Meridian = double (*)(int year);

// 7:45:40 is 27940 seconds, about 0.3234 of a day.
constexpr double part_of_day(int hours, int minutes, int seconds = 0) {
  return (hours * 3600 + minutes * 60 + seconds) / 86400.0;
}

double beijing(int year) { return year < 1929 ? part_of_day(7, 45, 40) : part_of_day(8, 0); }

// Follows the meridian in force in each year, since moving midnight can move a new moon to another
// day.
double seoul(int year) {
  if (year < 1912) return beijing(year);
  return year >= 1954 && year <= 1961 ? part_of_day(8, 30) : part_of_day(9, 0);
}

/// The years around a time, good to a few weeks.
double rough_year(double time) { return 2000 + (time - kJ2000) / 365.2425; }

std::int64_t month_start(int month, Meridian meridian) {
  // The clock correction and the meridian must be applied before rounding down, as they decide on
  // which local day the new moon falls. The new moon of month 0 comes at about 18:14 UTC on 6
  // January 2000, which is already 7 January in Beijing, day 10963 since 1970.
  const double time = new_moon(month);
  const double year = rough_year(time);
  return static_cast<std::int64_t>(std::floor(time - clock_correction(year) / 86400 +
                                              meridian(static_cast<int>(year)) - kUnixEpoch));
}

/// The sun's place when a day begins.
double longitude_at_start(std::int64_t day, Meridian meridian) {
  // Starts from local midnight, then removes the meridian and adds the clock correction, the
  // reverse of `month_start`.
  const double local = kUnixEpoch + static_cast<double>(day);
  const double year = rough_year(local);
  return solar_longitude(local - meridian(static_cast<int>(year)) + clock_correction(year) / 86400);
}

CalendarYear compute_year(int year, Meridian meridian) {
  // Every month from the December solstice of the year before to the one of the year after.
  constexpr double kMonthsEachYear = 365.2425 / 29.530588861;
  // For 2026, 25 years hold about 309.2 months, which gives month 319, a new moon in October 2025.
  // Starting well before the December solstice lets the search for it run forward only.
  const int first_new_moon = static_cast<int>(std::floor((year - 2001) * kMonthsEachYear)) + 10;
  // The solstice tests read up to 26 places past `before`, and `before` itself is a small offset,
  // so the list must stay longer than two years of months.
  std::array<std::int64_t, 31> starts;
  for (int month = 0; month < std::ssize(starts); ++month) {
    starts[month] = month_start(first_new_moon + month, meridian);
  }
  const auto longitude = [&](int month) { return longitude_at_start(starts[month], meridian); };

  // The eleventh months of three years.
  int before = 0;
  while (longitude(before + 1) < 270) ++before;
  // The sun stands at 270 degrees at the December solstice. If the month 13 places on still begins
  // short of that, it holds the next solstice, otherwise the month before it does. Because the
  // position is taken at the start of the day, a month that begins on the day of the solstice
  // counts as holding it.
  const int middle = before + (longitude(before + 13) < 270 ? 13 : 12);
  const int after = middle + (longitude(middle + 13) < 270 ? 13 : 12);

  const auto find_leap_month = [&](int solstice, int next_solstice) {
    // Twelve months need no leap month. Zero can stand for none because real candidates start at
    // `solstice + 1`.
    if (next_solstice - solstice == 12) return 0;
    // Equal signs at the starts of two successive months mean that the sun crossed no multiple of
    // 30 degrees in the first of them.
    const auto sign = [&](int month) { return static_cast<int>(longitude(month) / 30); };
    int month = solstice + 1;
    while (sign(month) != sign(month + 1)) ++month;
    return month;
  };
  const int early_leap_month = find_leap_month(before, middle);
  const int late_leap_month = find_leap_month(middle, after);

  // The first month is the second after the solstice, leap months not counted.
  const auto new_year = [](int solstice, int leap_month) {
    // The comparison adds one when a leap month falls at or before the place counted. With the
    // solstice at 1 the year starts at 3, but at 4 if month 2 or 3 is a leap month.
    return solstice + 2 + (leap_month != 0 && leap_month <= solstice + 2);
  };
  const int first = new_year(before, early_leap_month);
  const int end = new_year(middle, late_leap_month);

  // With solstices at 1 and 14 and a leap month at 9, the year runs from 3 up to 16, which is not
  // included. It has 13 months, and its leap month is the seventh.
  CalendarYear result{.first_day = starts[first], .months = static_cast<std::uint8_t>(end - first)};
  for (int month = first; month < end; ++month) {
    result.month_lengths[month - first] =
        static_cast<std::uint8_t>(starts[month + 1] - starts[month]);
    // Both candidates are compared, since either interval between solstices overlaps this year.
    // One that lies outside the year is never met by the loop, and neither is 0, as `first` is at
    // least 2.
    if (month == early_leap_month || month == late_leap_month) {
      result.leap_month = static_cast<std::uint8_t>(month - first + 1);
      result.leap = true;
    }
  }
  return result;
}

}  // namespace

CalendarYear compute_chinese_year(int year) { return compute_year(year, beijing); }
CalendarYear compute_korean_year(int year) { return compute_year(year, seoul); }

}  // namespace calculator
