#pragma once

#include <string_view>

namespace docminer {

/// Tells standard error why the worker can't go on, and ends the program at once: the thread that
/// reads the input may wait for ever.
[[noreturn]] void give_up(std::string_view what_happened, std::string_view reason);

}  // namespace docminer
