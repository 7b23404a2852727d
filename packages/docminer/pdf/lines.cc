#include "docminer/pdf/lines.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <utility>

#include <unicode/uchar.h>

namespace docminer {
namespace {

bool is_blank(const Letter& letter) {
  return letter.text.size() == 1 && u_isUWhiteSpace(letter.text[0]);
}

/// Whether the letter goes on with the line in which `last` was drawn last. What is raised or
/// lowered has to stand right beside it.
bool continues(const Letter& last, const Letter& letter) {
  constexpr float kSameHeight = 0.25F, kRaised = 0.8F, kBeside = 0.5F;  // in sizes of a letter
  if (letter.direction != last.direction) return false;
  const float size = std::max(last.size, letter.size);
  const float height = std::abs(letter.baseline - last.baseline) / size;
  return height < kSameHeight || (height < kRaised && letter.left < last.right + kBeside * size &&
                                  letter.right > last.left - kBeside * size);
}

bool stands_before(const Letter& letter, const Letter& next) { return letter.left < next.left; }

/// Letters are drawn twice to look bold.
bool is_repeated(const Letter& letter, const Letter& next) {
  constexpr float kShift = 0.1F;
  return letter.text == next.text && next.left - letter.left < kShift * letter.size;
}

bool is_covered(const Letter& letter, const Letter& next) {
  if (is_blank(letter) || is_blank(next)) return false;
  const float width = std::min(letter.right - letter.left, next.right - next.left);
  return width > 0 && letter.right - next.left > width / 2;
}

/// Files draw the letters of a line in any order. But where some cover others, a text is too long
/// for its cell and runs into the next: these are lines of their own.
void add_sorted(Line line, std::vector<Line>& lines) {
  Line drawn;
  if (!std::ranges::is_sorted(line, stands_before)) {
    drawn = line;
    std::ranges::stable_sort(line, stands_before);
  }
  const auto repeated = std::ranges::unique(line, is_repeated);
  line.erase(repeated.begin(), repeated.end());
  if (drawn.empty() || std::ranges::adjacent_find(line, is_covered) == line.end()) {
    lines.push_back(std::move(line));
    return;
  }
  for (auto at = drawn.begin(); at != drawn.end();) {
    const auto end = std::is_sorted_until(at, drawn.end(), stands_before);
    lines.emplace_back(std::move_iterator(at), std::move_iterator(end));
    at = end;
  }
}

bool is_wide(const Letter& letter) {
  constexpr char16_t kFirst = u'\u1100';
  return letter.text[0] >= kFirst &&
         u_getIntPropertyValue(letter.text[0], UCHAR_EAST_ASIAN_WIDTH) == U_EA_WIDE;
}

/// Whether people see a blank between two letters: many files draw none, and some draw one where
/// there is no gap. East Asian letters are set a little apart from others.
bool is_gap(const Letter& last, const Letter& letter, float width, bool has_blank) {
  constexpr float kLeast = 0.05F, kUsual = 0.13F, kWide = 0.3F;
  if (has_blank) return width > kLeast;
  return width > kWide || (width > kUsual && is_wide(last) == is_wide(letter));
}

/// How far apart all letters of the line are set, as those of some headings.
float spacing_of(const Line& line) {
  constexpr float kMost = 0.2F;  // between words there is more
  if (line.size() < 3) return 0;
  float least = kMost;
  for (std::size_t i = 1; i < line.size() && least > 0; ++i) {
    least = std::min(least, (line[i].left - line[i - 1].right) / line[i].size);
  }
  return least < kMost ? std::max(least, 0.0F) : 0;
}

Line with_blanks(Line line) {
  Line result;
  result.reserve(line.size() * 5 / 4);
  const auto add_blank = [&] {
    result.push_back(result.back());
    result.back().text = u" ";
  };
  const float spacing = spacing_of(line);
  bool has_blank = false;
  float end = 0;
  for (Letter& letter : line) {
    if (is_blank(letter)) {
      has_blank = true;
      continue;
    }
    const float gap = (letter.left - end) / letter.size - spacing;
    if (result.empty()) {
      end = letter.right;
    } else if (is_gap(result.back(), letter, gap, has_blank)) {
      add_blank();
    }
    end = std::max(end, letter.right);
    has_blank = false;
    result.push_back(std::move(letter));
  }
  if (has_blank && !result.empty()) add_blank();
  return result;
}

}  // namespace

std::vector<Line> lines_of(std::vector<Letter> letters) {
  std::vector<Line> lines;
  for (auto at = letters.begin(); at != letters.end();) {
    const auto last = std::adjacent_find(at, letters.end(), std::not_fn(continues));
    const auto end = last == letters.end() ? last : last + 1;
    add_sorted(Line(std::move_iterator(at), std::move_iterator(end)), lines);
    at = end;
  }
  for (Line& line : lines) line = with_blanks(std::move(line));
  std::erase_if(lines, [](const Line& line) { return line.empty(); });
  return lines;
}

}  // namespace docminer
