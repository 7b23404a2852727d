/*
 * Builds the calculator's errors and turns them into sentences for the user. The error_ functions
 * wrap a CalcError in a Failure, so a function can return it directly whatever the value type of
 * its Result. They store the kind and any names involved; message() later picks the sentence by
 * kind and fills those names in.
 */
#include "calc_error.h"

#include <fmt/format.h>

namespace calculator {

std::string CalcError::message() const {
  switch (kind_) {
    case ErrorKind::Empty:
      return "The provided expression was empty";
    case ErrorKind::Unrecognized:
      return fmt::format("Unrecognized expression near '{}'", subject_);
    case ErrorKind::NoValue:
      // The host knows by the mark that a stock was asked for.
      if (!subject_.empty()) return "STOCK_NOT_FOUND: No stock matches " + subject_;
      return "The expression didn't result in any value";
    case ErrorKind::OutOfRange:
      return "The result is out of range";
    case ErrorKind::DivisionByZero:
      return "Division by zero";
    case ErrorKind::IncompatibleUnits:
      // error_incompatible_units leaves both names empty and error_cannot_convert passes them on,
      // so an empty subject selects the general wording.
      if (subject_.empty()) return "Incompatible units";
      return fmt::format("Cannot convert {} to {}", subject_, target_);
    case ErrorKind::UnknownCurrency:
      return fmt::format("Unknown currency '{}'", subject_);
    case ErrorKind::Unsupported:
      return fmt::format("Unsupported expression kind: {}", subject_);
  }
  // Reaching this is undefined behaviour, so a new ErrorKind needs a case that returns.
  std::unreachable();
}

Failure error_empty() { return Failure(ErrorKind::Empty); }
Failure error_unrecognized(std::string_view near) {
  // The string copies the view, so the error can outlive the text it names.
  return Failure(std::in_place, ErrorKind::Unrecognized, std::string(near));
}
Failure error_no_value() { return Failure(ErrorKind::NoValue); }
Failure error_out_of_range() { return Failure(ErrorKind::OutOfRange); }
Failure error_division_by_zero() { return Failure(ErrorKind::DivisionByZero); }
Failure error_incompatible_units() { return Failure(ErrorKind::IncompatibleUnits); }
Failure error_cannot_convert(std::string_view from, std::string_view to) {
  return Failure(std::in_place, ErrorKind::IncompatibleUnits, std::string(from), std::string(to));
}
Failure error_unknown_currency(std::string_view code) {
  return Failure(std::in_place, ErrorKind::UnknownCurrency, std::string(code));
}
Failure error_unsupported(std::string_view feature) {
  return Failure(std::in_place, ErrorKind::Unsupported, std::string(feature));
}

}  // namespace calculator
