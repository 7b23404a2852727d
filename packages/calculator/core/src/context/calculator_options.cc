/*
 * Builds the `CalculatorConfig` from the options of the host. The locale grows in layers: the
 * locale tag first, then a full profile, then the two separator options. A faulty profile stops
 * everything with a message, whereas unusable separators, rates and numbers are passed over in
 * favour of what was there before. Nothing is returned on failure but the message, so a
 * half-filled locale never gets out.
 */
#include "context/calculator_options.h"

#include <algorithm>
#include <cmath>

#include "calendar/calendar_system.h"
#include "locale/presentation_record.h"
#include "text/unicode.h"

namespace calculator {
namespace {

using Checked = std::expected<void, std::string>;

// Counts characters, not bytes, so a narrow no-break space of three bytes in UTF-8 passes. Empty
// text fails like text that is too long.
std::optional<char32_t> only_character(std::string_view text) {
  const std::u32string characters = utf8_to_characters(text);
  if (characters.size() != 1) return std::nullopt;
  return characters.front();
}

std::unexpected<std::string> invalid_profile(std::string_view what) {
  return std::unexpected(fmt::format("Invalid locale profile {}", what));
}

Checked read_separators(const LocaleProfileOptions& options, LocaleProfile& locale) {
  const auto decimal = only_character(options.decimal_separator);
  if (!decimal) return invalid_profile("decimalSeparator");
  if (!only_character(options.grouping_separator)) return invalid_profile("groupingSeparator");
  locale.decimal_separator = *decimal;
  // Set for any separator other than the point, not just for a comma.
  locale.decimal_comma = *decimal != U'.';
  locale.grouping_separator = options.grouping_separator;
  // The list replaces that of the locale tag. `apply_profile` later adds the grouping separator
  // itself if the host left it out.
  locale.input_grouping_separators.clear();
  for (const std::string& text : options.input_grouping_separators) {
    const auto separator = only_character(text);
    if (!separator) return invalid_profile("inputGroupingSeparators");
    locale.input_grouping_separators += *separator;
  }
  return {};
}

Checked read_styles(const LocaleProfileOptions& options, LocaleProfile& locale) {
  constexpr std::string_view kDateStyles[] = {"monthDay", "dayMonth", "dottedDayMonth",
                                              "yearMonthDay"};
  const auto* style = std::ranges::find(kDateStyles, options.date_style);
  if (style == std::end(kDateStyles)) return invalid_profile("dateStyle");
  // The position in the list becomes the enum value, so the names must stay in the order of
  // `DateStyle`.
  locale.date_style = static_cast<DateStyle>(style - kDateStyles);

  locale.hour_cycle_24 = options.hour_cycle == "h23";
  // Only "h23" and "h12" are accepted; others fail instead of quietly meaning twelve hours.
  if (!locale.hour_cycle_24 && options.hour_cycle != "h12") return invalid_profile("hourCycle");
  return {};
}

// Checks the locale after the profile has been copied into it. A decimal separator that also
// groups digits would make numbers ambiguous, and group sizes of 0 would describe no grouping.
Checked check_counts(const LocaleProfile& locale) {
  const char32_t decimal = locale.decimal_separator;
  if (only_character(locale.grouping_separator) == decimal ||
      locale.input_grouping_separators.contains(decimal) || locale.primary_grouping_size == 0 ||
      locale.secondary_grouping_size == 0 || locale.minimum_grouping_digits == 0) {
    return invalid_profile("number grouping");
  }
  if (locale.month_names.size() != 12 || locale.weekday_names.size() != 7) {
    return invalid_profile("calendar names");
  }
  if (!locale.presentation_override) return {};
  const LocalePresentation& presentation = *locale.presentation_override;
  // The digits are counted as characters because those of many scripts take several bytes each.
  // The lists must be complete, so that later code can index them by hour, month or weekday.
  if (count_characters(presentation.digits) != 10 || presentation.day_periods.size() != 24 ||
      presentation.months.size() != 12 || presentation.standalone_months.size() != 12 ||
      presentation.short_months.size() != 12 || presentation.weekdays.size() != 7 ||
      presentation.short_weekdays.size() != 7) {
    return std::unexpected("Invalid locale presentation data");
  }
  return {};
}

/// Lays the host's conventions over those of the locale tag.
Checked apply_profile(const LocaleProfileOptions& options, LocaleProfile& locale) {
  TRY(read_separators(options, locale));
  TRY(read_styles(options, locale));
  if (options.presentation) {
    auto presentation = read_presentation(*options.presentation);
    if (!presentation) return std::unexpected(std::move(presentation).error().message);
    // The calendar is read before the next line moves the presentation away.
    locale.calendar = calendar_kind_from_identifier(presentation->calendar);
    locale.presentation_override = *std::move(presentation);
  }
  locale.primary_grouping_size = options.primary_grouping_size;
  locale.secondary_grouping_size = options.secondary_grouping_size;
  locale.minimum_grouping_digits = options.minimum_grouping_digits;
  locale.month_names = options.month_names;
  locale.weekday_names = options.weekday_names;
  // Must follow the assignments above, since it tests the copied values and not the options.
  TRY(check_counts(locale));

  // Safe to dereference: `read_separators` has already refused a grouping separator that is not
  // one character.
  const char32_t grouping = *only_character(locale.grouping_separator);
  if (!locale.input_grouping_separators.contains(grouping)) {
    locale.input_grouping_separators += grouping;
  }
  // Comes last, when the names and separators of the profile are settled.
  build_locale_patterns(locale);
  return {};
}

/// What a user may type where the separator is written: one kind of space or apostrophe stands for
/// the others.
std::u32string typed_forms(char32_t grouping_separator) {
  // A no-break space is hard to type, so "1 000" with a plain space has to be read as well.
  if (is_white_space(grouping_separator)) return U" \u00A0\u202F";
  if (grouping_separator == U'\'' || grouping_separator == U'\u2019') return U"'\u2019";
  return std::u32string(1, grouping_separator);
}

/// The two separator options count only together, and only when they can be told apart.
void apply_separators(const CalculatorOptions& options, LocaleProfile& locale) {
  if (!options.decimal_separator || !options.grouping_separator) return;
  const auto decimal = only_character(*options.decimal_separator);
  const auto grouping = only_character(*options.grouping_separator);
  if (!decimal || !grouping || decimal == grouping) return;
  std::u32string input_separators = typed_forms(*grouping);
  // The typed forms can clash where the separators themselves do not: a straight apostrophe as
  // decimal separator is among the forms of a curly grouping one. Nothing has been changed yet, so
  // returning keeps the locale whole.
  if (input_separators.contains(*decimal)) return;
  locale.decimal_separator = *decimal;
  locale.grouping_separator = *options.grouping_separator;
  locale.input_grouping_separators = std::move(input_separators);
}

Decimal positive_or(std::optional<double> option, Decimal otherwise) {
  // NaN and infinity have no decimal value. They fall back like a missing option, as do zero and
  // negative numbers.
  if (!option || !std::isfinite(*option)) return otherwise;
  const auto value = exact_decimal_from_f64(*option);
  return value && value->is_positive() ? *value : otherwise;
}

}  // namespace

CurrencyRates rates_from_host(const HostRates& rates) {
  CurrencyRates result;
  for (const auto& [code, rate] : rates) {
    // A rate that is no finite number is left out alone; the other currencies stay usable.
    if (!std::isfinite(rate)) continue;
    if (const auto value = exact_decimal_from_f64(rate)) result.emplace(code, *value);
  }
  return result;
}

std::expected<CalculatorConfig, std::string> make_config(const CalculatorOptions& options,
                                                         std::shared_ptr<const Clock> clock) {
  CalculatorConfig config;
  config.locale = parse_locale_tag(options.locale);
  if (options.locale_profile) TRY(apply_profile(*options.locale_profile, config.locale));
  // Runs after the profile, so separators set on their own win over those in it.
  apply_separators(options, config.locale);

  config.currency_rates = complete_currency_rates(rates_from_host(options.rates));
  // The value already in the config is the fallback: 16 here and 8 for the work hours, unless the
  // host gives a positive number.
  config.rem_to_px_rate = positive_or(options.rem_to_px_rate, config.rem_to_px_rate);
  config.work_hours_per_day = positive_or(options.work_hours_per_day, config.work_hours_per_day);
  config.input_mode = options.input_mode;
  // The colour mode always detects colours, the plain calculator only on request, and the date and
  // duration pickers never.
  config.color_detection = options.input_mode == InputMode::Color ||
                           (options.input_mode == InputMode::Calculator && options.color_detection);
  config.stock_lookup = options.input_mode == InputMode::Calculator && options.has_stock_fetcher;
  config.clock = std::move(clock);
  return config;
}

}  // namespace calculator
