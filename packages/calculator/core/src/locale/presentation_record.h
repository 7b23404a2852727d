// The presentation that the host hands over as JSON.
#pragma once

#include "locale/locale_profile.h"
#include "text/json_record.h"

namespace calculator {

/// Checks the kinds of the values, not how many names there are.
JsonReading<LocalePresentation> read_presentation(const Json& value);

}  // namespace calculator
