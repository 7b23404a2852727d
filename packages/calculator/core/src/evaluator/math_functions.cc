// Functions that are computed in binary floating point.
#include <cmath>
#include <limits>

#include "evaluator/evaluator.h"
#include "text/ascii.h"
#include "text/string_map.h"
#include "text/unicode.h"

namespace calculator {
namespace {

struct NamedFunction {
  std::string_view name;
  MathFunction function;
};

// Angles are in radians, "ln" is the natural logarithm and "log" the one to base 10. Arguments
// outside a function's domain are not checked here: `ln` of −1 gives NaN, and whoever calls the
// function has to deal with it. "round" takes halves away from zero, so −2.5 becomes −3.
constexpr NamedFunction kMathFunctions[] = {
    {"ln", [](double x) { return std::log(x); }},
    {"log", [](double x) { return std::log10(x); }},
    {"log10", [](double x) { return std::log10(x); }},
    {"log2", [](double x) { return std::log2(x); }},
    {"exp", [](double x) { return std::exp(x); }},
    {"sqrt", [](double x) { return std::sqrt(x); }},
    {"√", [](double x) { return std::sqrt(x); }},
    {"cbrt", [](double x) { return std::cbrt(x); }},
    {"∛", [](double x) { return std::cbrt(x); }},
    {"∜", [](double x) { return std::sqrt(std::sqrt(x)); }},
    {"sin", [](double x) { return std::sin(x); }},
    {"cos", [](double x) { return std::cos(x); }},
    {"tan", [](double x) { return std::tan(x); }},
    {"cot", [](double x) { return std::cos(x) / std::sin(x); }},
    {"csc", [](double x) { return 1 / std::sin(x); }},
    {"sec", [](double x) { return 1 / std::cos(x); }},
    {"sinh", [](double x) { return std::sinh(x); }},
    {"cosh", [](double x) { return std::cosh(x); }},
    {"tanh", [](double x) { return std::tanh(x); }},
    {"asinh", [](double x) { return std::asinh(x); }},
    {"acosh", [](double x) { return std::acosh(x); }},
    {"atanh", [](double x) { return 0.5 * std::log1p(2 * x / (1 - x)); }},
    {"ceil", [](double x) { return std::ceil(x); }},
    {"floor", [](double x) { return std::floor(x); }},
    {"round", [](double x) { return std::round(x); }},
};

// These have a lookup of their own, so a caller can tell that the result is an angle. As "acot" is
// the arctangent of 1/x, −1 gives −π/4 and not 3π/4, and 0 gives π/2, because 1/0 is infinity in
// floating point.
constexpr NamedFunction kInverseTrigFunctions[] = {
    {"asin", [](double x) { return std::asin(x); }},
    {"arcsin", [](double x) { return std::asin(x); }},
    {"acos", [](double x) { return std::acos(x); }},
    {"arccos", [](double x) { return std::acos(x); }},
    {"atan", [](double x) { return std::atan(x); }},
    {"arctan", [](double x) { return std::atan(x); }},
    {"acot", [](double x) { return std::atan(1 / x); }},
};

MathFunction find_function(const RowIndex<NamedFunction>& functions, std::string_view name) {
  const NamedFunction* found = functions.find(name);
  return found != nullptr ? found->function : nullptr;
}

}  // namespace

// Fails where no decimal can be made of the value. If one can but has lost digits, the value stays
// a `Float`. `value_from_f64` builds on this and turns the failure into a `Float` too.
CalcResult number_from_f64(double value) {
  const Decimal number = TRY(decimal_from_f64(value));
  if (!equal_but_for_rounding(number.to_double(), value)) return Float{value};
  return Number{number};
}

MathFunction lookup_math_function(std::string_view name) {
  // The index is built from the table on the first call and kept for later ones. An unknown name
  // gives a null pointer, which the caller must test.
  static const RowIndex kByName(kMathFunctions, &NamedFunction::name);
  return find_function(kByName, name);
}

MathFunction lookup_inverse_trig_function(std::string_view name) {
  static const RowIndex kByName(kInverseTrigFunctions, &NamedFunction::name);
  return find_function(kByName, name);
}

// Reads "log2" as 2 and "log₁₆" as 16. Bare "log" leaves the base at 0 and is refused together
// with 0 and 1, which are no bases of a logarithm.
std::optional<std::uint32_t> parse_log_base(std::string_view name) {
  constexpr std::string_view kLog = "log";
  if (!name.starts_with(kLog)) return std::nullopt;
  std::uint64_t base = 0;
  for (const char32_t digit : utf8_to_characters(name.substr(kLog.size()))) {
    const bool subscript = digit >= U'₀' && digit <= U'₉';
    if (!subscript && !is_ascii_digit(digit)) return std::nullopt;
    base = base * 10 + digit - (subscript ? U'₀' : U'0');
    // Checked after each digit, so the 64-bit number can't overflow however long the name is.
    if (base > std::numeric_limits<std::uint32_t>::max()) return std::nullopt;
  }
  if (base <= 1) return std::nullopt;
  return static_cast<std::uint32_t>(base);
}

CalcResult decimal_log_base(const Decimal& number, const Decimal& base) {
  // The logarithm needs a positive number and base, and base 1 would divide by ln 1, which is 0.
  if (!number.is_positive() || !base.is_positive() || base == 1) return error_out_of_range();
  return number_from_f64(std::log(number.to_double()) / std::log(base.to_double()));
}

CalcResult decimal_nth_root(const Decimal& number, const Decimal& degree) {
  if (degree.is_zero()) return error_division_by_zero();
  const double exponent = 1 / degree.to_double();
  // `std::pow` gives NaN for a negative number and a fractional exponent, so an odd root is taken
  // of the absolute value and negated: the third root of −8 is −2. An even root of a negative
  // number still ends up as NaN.
  if (degree.is_odd_integer() && number.is_negative()) {
    return number_from_f64(-std::pow(number.abs().to_double(), exponent));
  }
  return number_from_f64(std::pow(number.to_double(), exponent));
}

}  // namespace calculator
