// Functions of lists: "average of 3 km and 500 m". The first value gives the unit and the kind.
#include <algorithm>
#include <cmath>

#include "evaluator/operators.h"
#include "text/name_lengths.h"
#include "text/string_map.h"
#include "text/unicode.h"

namespace calculator {
namespace {

using Decimals = std::vector<Decimal>;

Result<Decimal> sum(Decimals values) {
  Decimal total;
  for (const Decimal& value : values) total = TRY(checked_add(total, value));
  return total;
}

Result<Decimal> average(Decimals values) {
  const Decimal total = TRY(sum(values));
  // Needs at least one value, or it would divide by zero; evaluate_aggregate turns empty lists
  // away beforehand.
  return checked_divide(total, values.size());
}

Result<Decimal> midpoint(Decimals values) {
  // A midpoint lies between exactly two values; a longer or shorter list is an error, not an
  // average.
  if (values.size() != 2) return error_unrecognized("midpoint");
  return average(std::move(values));
}

Result<Decimal> median(Decimals values) {
  // The list was passed by value, so sorting it leaves the caller's order alone.
  std::ranges::sort(values);
  const Decimal& upper = values[values.size() / 2];
  if (values.size() % 2 != 0) return upper;
  const Decimal& lower = values[values.size() / 2 - 1];
  // Going up from the lower value by half the distance avoids the sum of both, which could
  // overflow. For 3 and 8 this is 3 + 5 / 2 = 5.5.
  if (const auto distance = checked_subtract(upper, lower)) {
    return checked_add(lower, TRY(checked_divide(*distance, 2)));
  }
  // The distance itself overflows when two huge values have opposite signs. Halving each one first
  // keeps the sum in range.
  const Decimal half = TRY(checked_divide(lower, 2));
  return checked_add(half, TRY(checked_divide(upper, 2)));
}

Result<Decimal> smallest(Decimals values) { return std::ranges::min(values); }
Result<Decimal> largest(Decimals values) { return std::ranges::max(values); }

/// That of a sample: the squares are divided by one less than their number.
Result<Decimal> standard_deviation(Decimals values) {
  // A single value would make the divisor below zero.
  if (values.size() < 2) return error_unrecognized("stdev");
  const Decimal mean = TRY(average(values));
  Decimal squares;
  for (const Decimal& value : values) {
    const Decimal deviation = TRY(checked_subtract(value, mean));
    squares = TRY(add_scaled(squares, deviation, deviation));
  }
  const Decimal variance = TRY(checked_divide(squares, values.size() - 1));
  // Only the root is taken in floating point, so the answer has no more than the precision of a
  // double. For 2, 4 and 6 the squares add up to 8, the variance is 4 and the result 2.
  return decimal_from_f64(std::sqrt(variance.to_double()));
}

// Euclid's method: 12 and 18 become 18 and 12, then 12 and 6, then 6 and 0. With a = 0 it returns
// b, which lets gcd start from 0.
uint128 greatest_common_divisor(uint128 a, uint128 b) {
  while (b != 0) a = std::exchange(b, a % b);
  return a;
}

std::optional<uint128> least_common_multiple(uint128 a, uint128 b) {
  // Zero has to be settled first: for two zeros the divisor below would be 0.
  if (a == 0 || b == 0) return 0;
  uint128 multiple = 0;
  // Dividing before multiplying leaves no remainder and keeps the product as small as it can be.
  // An overflow is still possible and is reported as no value.
  if (__builtin_mul_overflow(a / greatest_common_divisor(a, b), b, &multiple)) return std::nullopt;
  return multiple;
}

/// Combines the values as whole numbers of the smallest decimal place that any of them has.
template <class Combine>
Result<Decimal> combine_integers(const Decimals& values, std::string_view word, uint128 start,
                                 Combine combine) {
  int scale = 0;
  // Normalizing drops trailing zeros, so 1.50 counts as having one decimal place. For 0.5 and 0.75
  // the scale is 2: they become 50 and 75, whose common divisor 25 is read back as 0.25.
  for (const Decimal& value : values) scale = std::max(scale, value.normalized().scale());
  const Decimal places = *checked_power(10, scale);
  uint128 result = start;
  for (const Decimal& value : values) {
    const auto integer = checked_multiply(value, places);
    if (!integer) return error_unrecognized(word);
    // The mantissa has no sign, so negative values count by their size and the result is not
    // negative.
    const std::optional<uint128> combined = combine(result, integer->truncated().mantissa());
    if (!combined) return error_out_of_range();
    result = *combined;
  }
  // The 128 bits of the result hold more than a Decimal's mantissa can.
  if (result > Decimal::kMaxMantissa) return error_out_of_range();
  return Decimal::from_parts(result, scale, false);
}

Result<Decimal> gcd(Decimals values) {
  // 0 is the neutral start here, since the greatest common divisor of 0 and x is x.
  return combine_integers(values, "gcd", 0, greatest_common_divisor);
}
Result<Decimal> lcm(Decimals values) {
  // 1 is the neutral start here; from 0 every multiple would be 0.
  return combine_integers(values, "lcm", 1, least_common_multiple);
}

Result<Decimal> count(Decimals values) { return Decimal(values.size()); }

/// In the order of `Aggregate`. Errors name the word.
constexpr struct {
  std::string_view word;
  // Takes the list by value, so that a function may reorder it as median does.
  Result<Decimal> (*compute)(Decimals);
} kAggregates[] = {
    {"sum", sum},         {"count", count},  {"average", average}, {"midpoint", midpoint},
    {"median", median},   {"min", smallest}, {"lesser", smallest}, {"max", largest},
    {"greater", largest}, {"gcd", gcd},      {"lcm", lcm},         {"stdev", standard_deviation},
};

struct AggregateName {
  std::string_view text;
  Aggregate aggregate;
};
// Several names may lead to one aggregate. Errors use the word from kAggregates instead, so
// "halfway" with three values complains of "midpoint".
constexpr AggregateName kNames[] = {
    {"sum", Aggregate::Sum},
    {"total", Aggregate::Sum},
    {"count", Aggregate::Count},
    {"avg", Aggregate::Average},
    {"mean", Aggregate::Average},
    {"average", Aggregate::Average},
    {"midpoint", Aggregate::Midpoint},
    {"halfway", Aggregate::Midpoint},
    {"median", Aggregate::Median},
    {"min", Aggregate::Min},
    {"lesser", Aggregate::Lesser},
    {"smaller", Aggregate::Lesser},
    {"max", Aggregate::Max},
    {"greater", Aggregate::Greater},
    {"larger", Aggregate::Greater},
    {"gcd", Aggregate::Gcd},
    {"gcf", Aggregate::Gcd},
    {"greatest common factor", Aggregate::Gcd},
    {"greatest common divisor", Aggregate::Gcd},
    {"lcm", Aggregate::Lcm},
    {"lowest common multiple", Aggregate::Lcm},
    {"std dev", Aggregate::StandardDeviation},
    {"standard deviation", Aggregate::StandardDeviation},
};

/// Quoted texts can be counted by their characters, and compared.
std::optional<CalcValue> evaluate_texts(Aggregate aggregate, const std::vector<CalcValue>& values) {
  std::vector<std::string_view> texts;
  for (const CalcValue& value : values) {
    const auto* string = std::get_if<RawString>(&value);
    // One value that is not a text is enough to leave the whole list to the numeric path.
    if (string == nullptr) return std::nullopt;
    texts.push_back(string->text);
  }
  switch (aggregate) {
    case Aggregate::Count:
      // Only a single text is counted by its characters; with more of them the list goes on to the
      // numeric path.
      if (texts.size() != 1) return std::nullopt;
      return Number{count_characters(texts.front())};
    case Aggregate::Min:
    case Aggregate::Lesser:
      // The views point into `values`, so the winner is copied into a string of its own. They
      // compare by their bytes, which puts "Z" before "a".
      return RawString{std::string(std::ranges::min(texts))};
    case Aggregate::Max:
    case Aggregate::Greater:
      return RawString{std::string(std::ranges::max(texts))};
    default:
      return std::nullopt;
  }
}

}  // namespace

std::uint32_t aggregate_name_max_words(std::string_view first_word) {
  // The lookup is built on the first call and then shared by later ones.
  static const NameLengths lengths(kNames, &AggregateName::text);
  return lengths.most_words(first_word);
}

std::optional<Aggregate> aggregate_kind_from_word(std::string_view text) {
  static const RowIndex kByText(kNames, &AggregateName::text);
  const AggregateName* name = kByText.find(text);
  return name != nullptr ? std::optional(name->aggregate) : std::nullopt;
}

CalcResult evaluate_aggregate(Aggregate aggregate, const std::vector<CalcValue>& values,
                              const CalculatorConfig& config) {
  // The enum's value is the index into kAggregates. A change to the order of either one alone
  // would silently compute a different function.
  const auto& [word, compute] = kAggregates[static_cast<std::size_t>(aggregate)];
  // Empty lists have to stop here: average divides by the number of values, and median reads from
  // the middle of the list.
  if (values.empty()) return error_unrecognized(word);
  if (auto result = evaluate_texts(aggregate, values)) return *std::move(result);
  const CalcValue& first = values.front();
  Decimals magnitudes{TRY(magnitude_for(first, word))};
  for (const CalcValue& value : std::span(values).subspan(1)) {
    // Later values are converted into the unit of the first, so 3 km and 500 m become 3 and 0.5,
    // with an average of 1.75 km. A value for which there is no such measure counts with its bare
    // magnitude, while a failed conversion ends the call.
    const auto measured = TRY(measure_in_unit_of(first, value, config));
    magnitudes.push_back(measured ? *measured : TRY(magnitude_for(value, word)));
  }
  // A count has no unit, so it becomes a plain number; every other result is shaped like the first
  // value.
  return like(aggregate == Aggregate::Count ? Number{} : first, compute(std::move(magnitudes)));
}

}  // namespace calculator
