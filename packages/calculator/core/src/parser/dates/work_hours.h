// Hours of work in a period or between dates: "work hours in March".
#pragma once

#include "parser/parser.h"

namespace calculator {

/// The position is behind "work hours".
CalcResult tell_work_hours(ParserContext& context);

}  // namespace calculator
