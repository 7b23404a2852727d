#include "log/span.h"

#include <utility>

namespace logging {
namespace {

thread_local std::vector<Event> spans;

}  // namespace

Span::Span(Event event) { spans.push_back(std::move(event)); }

Span::~Span() { spans.pop_back(); }

std::span<const Event> current_spans() { return spans; }

}  // namespace logging
