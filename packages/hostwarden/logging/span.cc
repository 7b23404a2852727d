#include "hostwarden/logging/span.h"

#include <utility>

namespace hostwarden {
namespace {

thread_local std::vector<logging::Event> spans;

}  // namespace

Span::Span(logging::Event event) { spans.push_back(std::move(event)); }

Span::~Span() { spans.pop_back(); }

std::span<const logging::Event> current_spans() { return spans; }

}  // namespace hostwarden
