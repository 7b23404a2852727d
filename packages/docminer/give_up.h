// The two ways in which the program ends. It ends at once: the thread that reads the input may wait
// for ever. Where two threads end it, the first decides.
#pragma once

#include <string_view>

namespace docminer {

/// Nothing is left to do.
[[noreturn]] void end_quietly();
/// Tells standard error why the worker can't go on.
[[noreturn]] void give_up(std::string_view what_happened, std::string_view reason);

}  // namespace docminer
