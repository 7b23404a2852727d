#pragma once

#include "docminer/recognition/picture.h"

namespace docminer {

/// A picture whose lines of text lie askew, with level ones. Nothing where they are level, or a
/// little askew as any scan. `ink` is the same picture in black and white.
Picture straightened(const Picture& picture, const Picture& ink);

}  // namespace docminer
