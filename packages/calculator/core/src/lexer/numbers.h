// Number literals as a locale writes them: "1,234.5", "1.234,5", "0x1F", "2e-3".
#pragma once

#include <cstddef>
#include <string_view>

#include "calc_error.h"
#include "lexer/token.h"
#include "locale/locale_profile.h"

namespace calculator {

struct NumberLiteral {
  TokenKind kind;  // a Number or a BasedInteger
  std::size_t length = 0;
};
/// The literal with which the characters begin: with a digit, or with a decimal separator and a
/// digit. `comma_ends_number`: the comma separates arguments.
Result<NumberLiteral> scan_number(std::u32string_view characters, const LocaleProfile& locale,
                                  bool comma_ends_number);

}  // namespace calculator
