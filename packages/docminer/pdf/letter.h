#pragma once

#include <string>

namespace docminer {

/// What a page shows at one place: mostly a letter, sometimes a few that are drawn as one.
struct Letter {
  std::u16string text;  // is never empty
  int direction;        // in which it is written, in degrees; its place is seen along it
  float left;           // where it begins
  float right;          // and ends
  float baseline;       // grows from line to line
  float size;           // of its font
};

}  // namespace docminer
