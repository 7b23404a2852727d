// Operators as ordered tables. A rule is a small function whose parameters name the two kinds of
// value that it combines; of the rules that fit a pair, the first that has an answer gives it.
#pragma once

#include <cstddef>
#include <optional>

#include "units/conversion.h"
#include "value/calc_value.h"
#include "value/kind_set.h"

namespace calculator {

template <class... Kinds>
bool is_any_of(const CalcValue& value) {
  return KindSet::of<Kinds...>().contains(value);
}

/// Kinds that rules treat alike. They are read from a value as an alternative of `CalcValue` is.
struct PlainNumber {
  Decimal value;
  static std::optional<PlainNumber> from(const CalcValue& value) {
    if (const auto* number = std::get_if<Number>(&value)) return PlainNumber{number->value};
    if (const auto* number = std::get_if<FlaggedDecimal>(&value)) return PlainNumber{number->value};
    return std::nullopt;
  }
};

/// A span of time or a lap time.
struct ElapsedTime {
  Decimal seconds;
  static std::optional<ElapsedTime> from(const CalcValue& value) {
    if (const auto* span = std::get_if<Timespan>(&value)) return ElapsedTime{span->seconds};
    if (const auto* lap = std::get_if<Laptime>(&value)) return ElapsedTime{lap->seconds};
    return std::nullopt;
  }
};

/// A unit rate that has a value; the ones without come from a division by nothing.
struct KnownRate {
  Decimal value;
  UnitRef numerator;
  UnitRef denominator;
  operator UnitRate() const { return {value, numerator, denominator}; }
  UnitQuotient units() const { return {numerator.row, denominator.row}; }
  static std::optional<KnownRate> from(const CalcValue& value) {
    const auto* rate = std::get_if<UnitRate>(&value);
    if (rate == nullptr || !rate->value) return std::nullopt;
    return KnownRate{*rate->value, rate->numerator, rate->denominator};
  }
};

inline UnitType type_of(UnitRef unit) { return unit_at(unit.row).type; }

/// The number that a rate is whose units are of one type: 8 hours a day are a third.
Reading<Decimal> ratio_of_rate(const KnownRate& rate);

/// The operands of rules that work on products of units.
CompoundQuantity as_compound(const Quantity& quantity);
CompoundQuantity as_compound(const KnownRate& rate);
/// A span of time in seconds: quantities have more rules.
Quantity as_quantity(const Timespan& span);

/// What points to the value as a `Kind`, or to nothing. `CalcValue` itself stands for any kind.
template <class Kind>
auto read_as(const CalcValue& value) {
  if constexpr (std::same_as<Kind, CalcValue>) {
    return &value;
  } else if constexpr (requires { Kind::from(value); }) {
    return Kind::from(value);
  } else {
    return std::get_if<Kind>(&value);
  }
}

/// The kinds from which a `Kind` may be read.
template <class Kind>
constexpr KindSet sources_of() {
  if constexpr (std::same_as<Kind, CalcValue> || requires { &Kind::from; }) {
    return KindSet::all();
  } else {
    return KindSet::of<Kind>();
  }
}

/// Made from a lambda that takes a left operand, a right operand and, where the operator has one,
/// its context, and that returns a `Result` or a `Reading`.
template <class Answer, class... Context>
class Rule {
 public:
  template <class Function>
  constexpr Rule(Function function) : Rule(function, +function) {}  // NOLINT: table rows

  /// Whether the rule is worth asking.
  bool may_fit(const CalcValue& left, const CalcValue& right) const {
    return left_.contains(left) && right_.contains(right);
  }
  Reading<Answer> operator()(const CalcValue& left, const CalcValue& right,
                             const Context&... context) const {
    return apply_(left, right, context...);
  }

 private:
  using Apply = Reading<Answer> (*)(const CalcValue&, const CalcValue&, const Context&...);

  template <class Function, class Returned, class Left, class Right, class... Rest>
  constexpr Rule(Function, Returned (*)(const Left&, const Right&, Rest...))
      : left_(sources_of<Left>()),
        right_(sources_of<Right>()),
        apply_([](const CalcValue& left, const CalcValue& right,
                  const Context&... context) -> Reading<Answer> {
          const auto l = read_as<Left>(left);
          if (!l) return not_mine;
          const auto r = read_as<Right>(right);
          if (!r) return not_mine;
          if constexpr (sizeof...(Rest) == 0) {
            return Function{}(*l, *r);
          } else {
            return Function{}(*l, *r, context...);
          }
        }) {}

  KindSet left_;
  KindSet right_;
  Apply apply_;
};

template <std::size_t count, class Answer, class... Context>
Reading<Answer> first_answer(const Rule<Answer, Context...> (&rules)[count], const CalcValue& left,
                             const CalcValue& right, const Context&... context) {
  for (const auto& rule : rules) {
    if (!rule.may_fit(left, right)) continue;
    Reading<Answer> answer = rule(left, right, context...);
    if (!answer || *answer) return answer;
  }
  return not_mine;
}

/// For tables that must have an answer; `purpose` names what it is wanted for.
template <class Answer>
Result<Answer> expect_answer(Reading<Answer> answer, std::string_view purpose) {
  if (!answer) return std::unexpected(std::move(answer).error());
  if (!*answer) return error_unrecognized(purpose);
  return **std::move(answer);
}

}  // namespace calculator
