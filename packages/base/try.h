// Errors are values: `std::expected` all over the project, and the one way to pass them on.
#pragma once

#include <expected>
#include <utility>

/// The value of a `std::expected`; its error is returned from the function around. Not for use
/// inside the braces that build a struct: GCC then forgets to destroy the members before it.
#define TRY(expression)                                                       \
  ({                                                                          \
    auto&& try_result_ = (expression);                                        \
    if (!try_result_) return std::unexpected(std::move(try_result_).error()); \
    *std::move(try_result_);                                                  \
  })
