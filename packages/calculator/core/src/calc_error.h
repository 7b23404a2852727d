// What every fallible operation of the calculator returns: a value, or an error for the user.
#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/try.h"

namespace calculator {

enum class ErrorKind : std::uint8_t {
  Empty,
  Unrecognized,
  NoValue,
  OutOfRange,
  DivisionByZero,
  IncompatibleUnits,
  UnknownCurrency,
  Unsupported,
};

/// An error as the user reads it. The parser makes and drops many of them while it tries readings,
/// so the text is put together only when someone asks for it.
class CalcError {
 public:
  explicit CalcError(ErrorKind kind, std::string subject = {}, std::string target = {})
      : kind_(kind), subject_(std::move(subject)), target_(std::move(target)) {}

  ErrorKind kind() const { return kind_; }
  std::string message() const;

  friend bool operator==(const CalcError&, const CalcError&) = default;

 private:
  ErrorKind kind_;
  std::string subject_;  // what the message names; for "Cannot convert" the unit converted from
  std::string target_;   // the unit converted to
};

template <class T>
using Result = std::expected<T, CalcError>;

/// The answer of a reader that may find nothing of its kind: a value, `not_mine`, or an error.
template <class T>
using Reading = Result<std::optional<T>>;
inline constexpr std::nullopt_t not_mine = std::nullopt;

/// Errors in the form in which a function returns them: `return error_out_of_range();`.
using Failure = std::unexpected<CalcError>;

Failure error_empty();
Failure error_unrecognized(std::string_view near);
Failure error_no_value();
Failure error_out_of_range();
Failure error_division_by_zero();
Failure error_incompatible_units();
Failure error_cannot_convert(std::string_view from, std::string_view to);
Failure error_unknown_currency(std::string_view code);
Failure error_unsupported(std::string_view feature);

}  // namespace calculator
