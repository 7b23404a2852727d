#pragma once

/// One of 0 to 9.
constexpr bool is_digit(int character) { return character >= '0' && character <= '9'; }
