/*
 * Answers what money, first weekday, number format and date style a region uses, from constant
 * tables. Each table row pairs a value with a space-separated list of codes, and one linear search
 * serves them all. Currency and weekday depend on the region alone; number format and date style
 * try the region first, then the language, then a fixed default.
 */
#include "locale/region_defaults.h"

#include <algorithm>
#include <iterator>

#include "text/words.h"

namespace calculator {
namespace {

struct CurrencyRegions {
  std::string_view currency;
  std::string_view regions;
};
// The first row that lists a region wins, so a region should stand in one row only. Rows are
// sorted by currency for the reader; the search does not rely on it.
constexpr CurrencyRegions kCurrencies[] = {
    {"AED", "ae"},
    {"AFN", "af"},
    {"ALL", "al"},
    {"AMD", "am"},
    {"AOA", "ao"},
    {"ARS", "ar"},
    {"AUD", "au cc cx hm ki nf nr tv"},
    {"AWG", "aw"},
    {"AZN", "az"},
    {"BAM", "ba"},
    {"BBD", "bb"},
    {"BDT", "bd"},
    {"BHD", "bh"},
    {"BIF", "bi"},
    {"BMD", "bm"},
    {"BND", "bn"},
    {"BOB", "bo"},
    {"BRL", "br"},
    {"BSD", "bs"},
    {"BTN", "bt"},
    {"BWP", "bw"},
    {"BYN", "by"},
    {"BZD", "bz"},
    {"CAD", "ca"},
    {"CDF", "cd"},
    {"CHF", "ch li"},
    {"CLP", "cl"},
    {"CNY", "cn"},
    {"COP", "co"},
    {"CRC", "cr"},
    {"CUP", "cu"},
    {"CVE", "cv"},
    {"CZK", "cz"},
    {"DJF", "dj"},
    {"DKK", "dk fo gl"},
    {"DOP", "do"},
    {"DZD", "dz"},
    {"EGP", "eg"},
    {"ERN", "er"},
    {"ETB", "et"},
    {"EUR",
     "ad at ax be bg bl cy de ea ee es eu fi fr gf gp gr hr ic ie it lt lu lv mc me "
     "mf mq mt nl pm pt re si sk sm tf va xk yt"},
    {"FJD", "fj"},
    {"FKP", "fk"},
    {"GBP", "gb gg gs im je ta"},
    {"GEL", "ge"},
    {"GHS", "gh"},
    {"GIP", "gi"},
    {"GMD", "gm"},
    {"GNF", "gn"},
    {"GTQ", "gt"},
    {"GYD", "gy"},
    {"HKD", "hk"},
    {"HNL", "hn"},
    {"HTG", "ht"},
    {"HUF", "hu"},
    {"IDR", "id"},
    {"ILS", "il ps"},
    {"INR", "in"},
    {"IQD", "iq"},
    {"IRR", "ir"},
    {"ISK", "is"},
    {"JMD", "jm"},
    {"JOD", "jo"},
    {"JPY", "jp"},
    {"KES", "ke"},
    {"KGS", "kg"},
    {"KHR", "kh"},
    {"KMF", "km"},
    {"KPW", "kp"},
    {"KRW", "kr"},
    {"KWD", "kw"},
    {"KYD", "ky"},
    {"KZT", "kz"},
    {"LAK", "la"},
    {"LBP", "lb"},
    {"LKR", "lk"},
    {"LRD", "lr"},
    {"LYD", "ly"},
    {"MAD", "eh ma"},
    {"MDL", "md"},
    {"MGA", "mg"},
    {"MKD", "mk"},
    {"MMK", "mm"},
    {"MNT", "mn"},
    {"MOP", "mo"},
    {"MRU", "mr"},
    {"MUR", "mu"},
    {"MVR", "mv"},
    {"MWK", "mw"},
    {"MXN", "mx"},
    {"MYR", "my"},
    {"MZN", "mz"},
    {"NAD", "na"},
    {"NGN", "ng"},
    {"NIO", "ni"},
    {"NOK", "bv no sj"},
    {"NPR", "np"},
    {"NZD", "ck nu nz pn tk"},
    {"OMR", "om"},
    {"PAB", "pa"},
    {"PEN", "pe"},
    {"PGK", "pg"},
    {"PHP", "ph"},
    {"PKR", "pk"},
    {"PLN", "pl"},
    {"PYG", "py"},
    {"QAR", "qa"},
    {"RON", "ro"},
    {"RSD", "rs"},
    {"RUB", "ru"},
    {"RWF", "rw"},
    {"SAR", "sa"},
    {"SBD", "sb"},
    {"SCR", "sc"},
    {"SDG", "sd"},
    {"SEK", "se"},
    {"SGD", "sg"},
    {"SHP", "ac sh"},
    {"SLE", "sl"},
    {"SOS", "so"},
    {"SRD", "sr"},
    {"SSP", "ss"},
    {"STN", "st"},
    {"SYP", "sy"},
    {"SZL", "sz"},
    {"THB", "th"},
    {"TJS", "tj"},
    {"TMT", "tm"},
    {"TND", "tn"},
    {"TOP", "to"},
    {"TRY", "tr"},
    {"TTD", "tt"},
    {"TWD", "tw"},
    {"TZS", "tz"},
    {"UAH", "ua"},
    {"UGX", "ug"},
    {"USD", "as bq dg ec fm gu io mh mp pr pw sv tc tl um us vg vi"},
    {"UYU", "uy"},
    {"UZS", "uz"},
    {"VED", "ve"},
    {"VND", "vn"},
    {"VUV", "vu"},
    {"WST", "ws"},
    {"XAF", "cf cg cm ga gq td"},
    {"XCD", "ag ai dm gd kn lc ms vc"},
    {"XCG", "cw sx"},
    {"XOF", "bf bj ci gw ml ne sn tg"},
    {"XPF", "nc pf wf"},
    {"XXX", "aq cp"},
    {"YER", "ye"},
    {"ZAR", "ls za"},
    {"ZMW", "zm"},
    {"ZWG", "zw"}};

struct WeekdayRegions {
  Weekday first_weekday;
  std::string_view regions;
};
// Days count from Monday as 1, so these rows are Friday, Saturday and Sunday. Regions that start
// on Monday are not listed, since 1 is the fallback.
constexpr WeekdayRegions kFirstWeekdays[] = {
    {5, "mv"},
    {6, "af bh dj dz eg iq ir jo kw ly om qa sd sy"},
    {7,
     "ag as bd br bs bt bw bz ca co dm do et gt gu hk hn id il in is jm jp ke kh kr "
     "la mh mm mo mt mx mz ni np pa pe ph pk pr pt py sa sg sv th tt tw um us ve vi "
     "ws ye za zw"}};

constexpr NumberFormat kPointFormat = {U",", ","};
// Both the straight and the curly apostrophe are accepted in input, but only the straight one is
// written.
constexpr NumberFormat kApostropheFormat = {U"'\u2019", "'"};
// Accepts a plain, a no-break or a narrow no-break space between groups and writes the narrow one.
constexpr NumberFormat kNarrowSpaceFormat = {U" \u00A0\u202F", "\u202F", U','};
constexpr NumberFormat kCommaFormat = {U".", ".", U','};
// Differs from kCommaFormat only in its minimum of two grouping digits.
constexpr NumberFormat kSpanishFormat = {U".", ".", U',', 2};

// Holds a reference, so the formats must be objects that outlive the table, as the constants above
// do.
struct FormatRegions {
  std::string_view regions;
  const NumberFormat& format;
};
constexpr FormatRegions kRegionFormats[] = {
    {"ch li", kApostropheFormat},
    {"fr", kNarrowSpaceFormat},
    {"de at it pt nl be br dk", kCommaFormat},
    {"es", kSpanishFormat},
    {"ar bo cl co ec py uy ve", kCommaFormat},
};

struct DateStyleRegions {
  std::string_view regions;
  DateStyle style;
};
constexpr DateStyleRegions kRegionDateStyles[] = {
    {"de at", DateStyle::DottedDayMonth},
    {"gb fr es it pt nl be au nz ie dk", DateStyle::DayMonth},
    {"cn jp kr", DateStyle::YearMonthDay},
};
// The member called regions holds language codes here, which lets find_row search this table too.
constexpr DateStyleRegions kLanguageDateStyles[] = {
    {"de", DateStyle::DottedDayMonth},
    {"fr", DateStyle::DayMonth},
    {"zh ja ko", DateStyle::YearMonthDay},
};

// Works for any row type with a regions member. The result points into the table itself, or is
// null if no row lists the code.
template <class Row, std::size_t count>
const Row* find_row(const Row (&rows)[count], std::string_view code) {
  const Row* row =
      std::ranges::find_if(rows, [&](const Row& each) { return lists_word(each.regions, code); });
  return row == std::end(rows) ? nullptr : row;
}

}  // namespace

std::string_view region_currency(std::string_view region) {
  // A listed region can still have no money of its own: "aq" gives XXX, the ISO 4217 code for no
  // currency, and not the fallback.
  const auto* row = find_row(kCurrencies, region);
  return row != nullptr ? row->currency : "USD";
}

Weekday region_first_weekday(std::string_view region) {
  const auto* row = find_row(kFirstWeekdays, region);
  return row != nullptr ? row->first_weekday : 1;
}

// The region outranks the language: German in "ch" gets apostrophes, while German in "us", which
// has no row, gets the comma format. The returned reference stays valid for the whole run because
// it refers to a namespace constant.
const NumberFormat& regional_number_format(std::string_view region, std::string_view language) {
  if (const auto* row = find_row(kRegionFormats, region)) return row->format;
  if (lists_word("de it pt nl", language)) return kCommaFormat;
  if (language == "fr") return kNarrowSpaceFormat;
  // Most Spanish-speaking regions beyond those listed write "1,234.5".
  if (language == "es" && region.empty()) return kSpanishFormat;
  // Reached, for example, by Spanish in "mx": the region has no row, and the language counts for
  // Spanish only when no region is given.
  return kPointFormat;
}

// French in "ca" has no region row and so takes DayMonth from the language; English there falls
// through to MonthDay.
DateStyle regional_date_style(std::string_view region, std::string_view language) {
  if (const auto* row = find_row(kRegionDateStyles, region)) return row->style;
  if (const auto* row = find_row(kLanguageDateStyles, language)) return row->style;
  return DateStyle::MonthDay;
}

}  // namespace calculator
