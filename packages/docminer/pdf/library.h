// The PDF library's errors are jumps, over which no destructor would run, so they end here.
#pragma once

#include <expected>
#include <string>

#include <mupdf/fitz.h>
#include <mupdf/pdf.h>

namespace docminer {

/// Runs calls of the library; the error is its message. What they create must be declared outside:
/// an error jumps out of them and runs no destructor.
template <class Calls>
std::expected<void, std::string> attempt(fz_context* context, const Calls& calls) {
  fz_try(context) { calls(); }
  fz_catch(context) { return std::unexpected(std::string(fz_caught_message(context))); }
  return {};
}

/// What the library made is dropped with its owner.
template <class T, void (*drop)(fz_context*, T*)>
struct Held {
  explicit Held(fz_context* context) : context(context) {}
  Held(const Held&) = delete;
  ~Held() { drop(context, item); }

  fz_context* context;
  T* item = nullptr;
};

}  // namespace docminer
