#pragma once

#include "docminer/pdf/lines.h"

namespace docminer {

/// The letters of a line, which stand from left to right, in the order in which people read them:
/// Hebrew and Arabic from the right.
Line in_reading_order(Line line);

}  // namespace docminer
