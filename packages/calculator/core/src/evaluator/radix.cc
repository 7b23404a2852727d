// Whole numbers in other radices.
#include <algorithm>

#include "evaluator/operators.h"

namespace calculator {
namespace {

Result<int128> whole_number(const CalcValue& value) {
  const auto magnitude = value_magnitude(value);
  // Such an integer is whole but too large for a decimal, so the error concerns range and not
  // kind.
  if (!magnitude && std::holds_alternative<BasedInteger>(value)) return error_out_of_range();
  if (!magnitude || !magnitude->is_integer()) return error_unrecognized("base");
  return magnitude->to_int128();
}

}  // namespace

CalcResult to_integer_value(const CalcValue& value, Radix radix) {
  const int128 integer = TRY(whole_number(value));
  return BasedInteger{integer, radix};
}

CalcResult convert_to_radix(const CalcValue& value, int radix) {
  const int128 integer = TRY(whole_number(value));
  std::string text;
  // The sign is set aside because the remainder of a negative number is negative and cannot index
  // the digits.
  int128 rest = integer < 0 ? -integer : integer;
  // Running at least once writes zero as "0". Digits come lowest first, hence the reversal.
  do {
    text += "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[rest % radix];
    rest /= radix;
  } while (rest != 0);
  if (integer < 0) text += '-';
  std::ranges::reverse(text);
  return RawString{std::move(text)};
}

}  // namespace calculator
