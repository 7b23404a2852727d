#pragma once

#include <cstddef>

namespace platform {

/// Asks for this memory in large pages. Small ones are handed out one by one, which can take longer
/// than to fill them.
void prefer_large_pages(void* memory, std::size_t size);

/// Makes room for millions of elements. What stays unused costs nothing.
void make_room(auto& elements, std::size_t count) {
  elements.reserve(count);
  prefer_large_pages(elements.data(), elements.capacity() * sizeof *elements.data());
}

}  // namespace platform
