#include "docminer/pdf/page_text.h"

#include <algorithm>
#include <span>
#include <string_view>

#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>

#include "docminer/pdf/accents.h"
#include "docminer/pdf/khmer_words.h"
#include "docminer/pdf/lines.h"
#include "docminer/pdf/reading_order.h"

namespace docminer {
namespace {

struct TextLine {
  std::u16string text;
  float left;
  float right;
  Letter largest;  // stands for the others
};

TextLine read(Line line) {
  TextLine result{
      {}, line.front().left, line.back().right, *std::ranges::max_element(line, {}, &Letter::size)};
  for (const Letter& letter : in_reading_order(std::move(line))) result.text += letter.text;
  return result;
}

/// How far the line stands below the last, in sizes of its letters.
float distance(const TextLine& last, const TextLine& line) {
  return (line.largest.baseline - last.largest.baseline) / line.largest.size;
}

/// The distance between the lines of a paragraph: some texts are set wider than others.
float usual_distance(const std::vector<TextLine>& lines) {
  constexpr float kLeast = 1.2F, kMost = 3;
  std::vector<float> distances;
  for (std::size_t i = 1; i < lines.size(); ++i) {
    const float next = distance(lines[i - 1], lines[i]);
    if (next > 0 && next < kMost) distances.push_back(next);
  }
  if (distances.empty()) return kLeast;
  const auto usual = distances.begin() + static_cast<std::ptrdiff_t>(distances.size() / 4);
  std::ranges::nth_element(distances, usual);
  return std::max(*usual, kLeast);
}

/// Whether the line is the next of the same paragraph.
bool follows(const TextLine& last, const TextLine& line, float usual) {
  constexpr float kMost = 1.2F, kLeastSize = 0.9F;
  const auto [smaller, larger] = std::minmax(last.largest.size, line.largest.size);
  const float below = distance(last, line);
  return last.largest.direction == line.largest.direction && smaller > kLeastSize * larger &&
         below > 0 && below < kMost * usual && line.left < last.right && line.right > last.left;
}

constexpr std::u16string_view kHyphens = u"-\u00ad\u2010";

bool ends_in_hyphen(std::u16string_view line) {
  return line.size() > 1 && kHyphens.contains(line.back()) && line[line.size() - 2] != u' ' &&
         !kHyphens.contains(line[line.size() - 2]);
}

bool has_hyphen_within(std::u16string_view word) {
  return word.find_first_of(kHyphens) < word.size() - 1;
}

/// Whether the hyphen at the end of a line only divides a word: that of "USB-Kabel" doesn't, and
/// "due-today-color" isn't divided elsewhere.
bool is_divided(std::u16string_view line, std::u16string_view next) {
  const std::u16string_view start = line.substr(line.rfind(u' ') + 1);
  const std::u16string_view end = next.substr(0, next.find(u' '));
  const char16_t last = start[start.size() - 2];
  if (!u_isalpha(last) || !u_isalpha(end[0])) return false;
  if (has_hyphen_within(start) || has_hyphen_within(end)) return false;
  if (!u_isupper(last)) return !u_isupper(end[0]);
  return std::ranges::none_of(start, u_islower) && std::ranges::none_of(end, u_islower);
}

/// Whether the script has no blanks between words.
bool has_no_blanks(char16_t unit) {
  constexpr char16_t kFirst = u'\u0e00', kLongVowel = u'\u30fc';
  if (unit < kFirst) return false;
  UErrorCode error = U_ZERO_ERROR;
  switch (uscript_getScript(unit, &error)) {
    case USCRIPT_HAN:
    case USCRIPT_HIRAGANA:
    case USCRIPT_KATAKANA:
    case USCRIPT_LAO:
    case USCRIPT_THAI:
      return true;
    default:
      return unit == kLongVowel;
  }
}

/// Whether the line ended only because its paragraph isn't wider.
bool is_full(const TextLine& line, float right) {
  constexpr float kShortest = 10, kRagged = 4;  // in sizes of a letter
  const float size = line.largest.size;
  return line.right - line.left > kShortest * size && line.right > right - kRagged * size;
}

/// Whether a word of the line goes on in the next. A hyphen that only divides it goes.
bool join_word(std::u16string& text, std::u16string_view line, std::u16string_view next) {
  if (!ends_in_hyphen(line) || !u_isalnum(next[0])) return false;
  if (is_divided(line, next)) text.pop_back();
  return true;
}

void end_line(std::u16string& text, std::u16string_view end) {
  if (text.ends_with(u' ')) text.pop_back();
  text += end;
}

void add_paragraph(std::u16string& text, std::span<const TextLine> lines) {
  const float right = std::ranges::max_element(lines, {}, &TextLine::right)->right;
  text += lines[0].text;
  for (std::size_t i = 1; i < lines.size(); ++i) {
    const TextLine &last = lines[i - 1], &line = lines[i];
    const bool is_joined =
        join_word(text, last.text, line.text) ||
        (is_full(last, right) && has_no_blanks(last.text.back()) && has_no_blanks(line.text[0]));
    if (!is_joined) end_line(text, u"\n");
    text += line.text;
  }
}

}  // namespace

std::string text_of(std::vector<Letter> letters) {
  std::vector<TextLine> lines;
  for (Line& line : lines_of(with_accents(std::move(letters)))) {
    lines.push_back(read(std::move(line)));
  }
  const float usual = usual_distance(lines);
  const auto ends_paragraph = [&](const TextLine& line, const TextLine& next) {
    return !follows(line, next, usual);
  };

  std::u16string text;
  for (auto first = lines.begin(); first != lines.end();) {
    if (first != lines.begin() && !join_word(text, first[-1].text, first->text)) {
      end_line(text, u"\n\n");
    }
    const auto last = std::adjacent_find(first, lines.end(), ends_paragraph);
    const auto end = last == lines.end() ? last : last + 1;
    add_paragraph(text, {first, end});
    first = end;
  }
  end_line(text, u"");
  divide_khmer_words(text);
  std::string utf8;
  icu::UnicodeString(false, text.data(), static_cast<int>(text.size())).toUTF8String(utf8);
  return utf8;
}

}  // namespace docminer
