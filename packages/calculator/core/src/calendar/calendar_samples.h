// Sample dates from which the host learns the names of a calendar's months, eras and years.
#pragma once

#include <string_view>

#include "text/json.h"

namespace calculator {

/// {"months": {"M01": {"common": date, "leap": date}}, "eras": {"ce": date}, "years": {"1": date}}
Json calendar_samples(std::string_view calendar_identifier);

}  // namespace calculator
