#pragma once

#include "helper/result.h"

namespace sysknob {

/// The text of an export, which is UTF-8 or, with its mark, UTF-16.
helper::Result<std::string> decode_export(std::string bytes);

}  // namespace sysknob
