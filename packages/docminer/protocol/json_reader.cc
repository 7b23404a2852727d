/*
 * Reads JSON in one pass over a view, with at_ as the only position. Callers ask for the type they
 * expect; on a mismatch fail_type reads the value that stands there, to name it in the message.
 * Arrays and objects share list(), which calls back for each part, and the callback must consume
 * exactly that part. An error is returned at once through TRY, with the place reached so far.
 */
#include "docminer/protocol/json_reader.h"

#include <algorithm>
#include <charconv>

#include <fmt/format.h>
#include <unicode/utf16.h>

#include "base/is_digit.h"
#include "base/utf8.h"

namespace docminer {
namespace {

// Bounds the recursion of nested lists, which would otherwise use up the stack: 128 may be open at
// once, the next one fails.
constexpr int kDeepest = 128;

}  // namespace

std::unexpected<std::string> JsonReader::fail(std::string_view message) const {
  const std::string_view read = text_.substr(0, at_);
  const auto line = 1 + std::ranges::count(read, '\n');
  const std::size_t column = read.size() - (read.rfind('\n') + 1);
  return std::unexpected(fmt::format("{} at line {} column {}", message, line, column));
}

std::unexpected<std::string> JsonReader::fail_type(std::string_view expected) {
  std::string found;
  switch (peek()) {
    case 0:
      return fail("EOF while parsing a value");
    case '"': {
      auto content = text();
      if (!content) return std::unexpected(content.error());
      found = fmt::format("string \"{}\"", *content);
      break;
    }
    case '[':
      found = "sequence";
      break;
    case '{':
      found = "map";
      break;
    default:
      // Words are tried before numbers, because digits() fails with its own message on anything
      // else.
      if (null()) {
        found = "null";
      } else if (eat_word("true")) {
        found = "boolean `true`";
      } else if (eat_word("false")) {
        found = "boolean `false`";
      } else {
        const auto number = digits();
        if (!number) return std::unexpected(number.error());
        // Judged by spelling, not by value: 1e3 counts as floating point.
        const bool whole = number->find_first_of(".eE") == std::string_view::npos;
        found = fmt::format("{} `{}`", whole ? "integer" : "floating point", *number);
      }
  }
  return fail(fmt::format("invalid type: {}, expected {}", found, expected));
}

char JsonReader::peek() {
  // Where only white space is left, the search gives npos, which min turns into the end of the
  // text.
  at_ = std::min(text_.find_first_not_of(" \t\r\n", at_), text_.size());
  return at_ < text_.size() ? text_[at_] : '\0';
}

bool JsonReader::eat(char character) {
  if (peek() != character) return false;
  ++at_;
  return true;
}

bool JsonReader::eat_word(std::string_view word) {
  peek();
  // What follows the word isn't looked at: of truex the x stays, for the next read to stumble
  // over.
  if (!text_.substr(at_).starts_with(word)) return false;
  at_ += word.size();
  return true;
}

bool JsonReader::null() { return eat_word("null"); }

Decoded<bool> JsonReader::boolean() {
  if (eat_word("true")) return true;
  if (eat_word("false")) return false;
  return fail_type("a boolean");
}

// Checks the spelling by JSON's rules and returns a view into the input, with the sign, without
// computing a value.
Decoded<std::string_view> JsonReader::digits() {
  peek();
  const std::size_t start = at_;
  const auto next_is = [&](std::string_view characters) {
    return at_ < text_.size() && characters.find(text_[at_]) != std::string_view::npos;
  };
  const auto eat_digits = [&] {
    const std::size_t first = at_;
    while (at_ < text_.size() && is_digit(text_[at_])) ++at_;
    return at_ > first;
  };
  if (next_is("-")) ++at_;
  const bool leading_zero = next_is("0");
  const std::size_t first = at_;
  if (!eat_digits()) return fail("expected value");
  // 0 and 0.5 pass, since one digit was eaten before the point; 01 has eaten two and fails.
  if (leading_zero && at_ > first + 1) return fail("invalid number");
  if (next_is(".")) {
    ++at_;
    if (!eat_digits()) return fail("invalid number");
  }
  if (next_is("eE")) {
    ++at_;
    if (next_is("+-")) ++at_;
    if (!eat_digits()) return fail("invalid number");
  }
  return text_.substr(start, at_ - start);
}

Decoded<std::uint64_t> JsonReader::number(std::uint64_t most, std::string_view type) {
  if (const char first = peek(); first != '-' && !is_digit(first)) return fail_type(type);
  const std::string_view written = TRY(digits());
  std::uint64_t value = 0;
  const auto [end, error] = std::from_chars(written.begin(), written.end(), value);
  // from_chars stops at the point of 1.5 or the e of 1e3, so neither is taken as a whole number.
  if (end != written.end() && written.find_first_of(".eE") != std::string_view::npos) {
    return fail(fmt::format("invalid type: floating point `{}`, expected {}", written, type));
  }
  // Three cases meet here: -1, where an unsigned from_chars reads nothing; 21 digits, which are
  // all read but overflow; and 70000 where the most is 65535.
  if (end != written.end() || error != std::errc() || value > most) {
    return fail(fmt::format("invalid value: integer `{}`, expected {}", written, type));
  }
  return value;
}

Decoded<std::uint32_t> JsonReader::four_digits() {
  const std::string_view written = text_.substr(at_, 4);
  std::uint32_t unit = 0;
  const char* const end = std::from_chars(written.begin(), written.end(), unit, 16).ptr;
  // Fewer than four characters are left at the end of the text, and from_chars stops early at one
  // that is no hexadecimal digit.
  if (written.size() < 4 || end != written.end()) return fail("invalid escape");
  at_ += 4;
  return unit;
}

// Starts behind the backslash and appends the character that the escape means. The two constants
// belong together position by position.
Decoded<void> JsonReader::escape(std::string& text) {
  constexpr std::string_view kLetters = "\"\\/bfnrt", kMeanings = "\"\\/\b\f\n\r\t";
  const char letter = at_ < text_.size() ? text_[at_++] : '\0';
  if (const auto at = kLetters.find(letter); letter && at != std::string_view::npos) {
    text += kMeanings[at];
    return {};
  }
  if (letter != 'u') return fail("invalid escape");
  char32_t character = TRY(four_digits());
  // Characters beyond U+FFFF are written as two escapes: D83D and DE00 together give U+1F600.
  if (U16_IS_LEAD(character) && text_.substr(at_).starts_with("\\u")) {
    const std::size_t behind_first = at_;
    at_ += 2;
    const std::uint32_t second = TRY(four_digits());
    if (U16_IS_TRAIL(second)) {
      character = U16_GET_SUPPLEMENTARY(character, second);
    } else {
      // The second escape is a character of its own. Going back leaves it to be read by the next
      // round of any_text.
      at_ = behind_first;
    }
  }
  append_character(text, character);
  return {};
}

Decoded<std::string> JsonReader::text(std::string_view expected) {
  if (peek() != '"') return fail_type(expected);
  std::string text = TRY(any_text());
  // Refuses half a surrogate pair from an escape as well as broken bytes in the input itself.
  if (!is_utf8(text)) return fail("invalid unicode code point");
  return text;
}

Decoded<std::string> JsonReader::any_text() {
  // Steps over the opening quote without a check; callers must have seen it with peek().
  ++at_;
  std::string text;
  while (true) {
    const std::size_t start = at_;
    while (at_ < text_.size() && text_[at_] != '"' && text_[at_] != '\\' &&
           static_cast<unsigned char>(text_[at_]) >= 0x20) {
      ++at_;
    }
    text += text_.substr(start, at_ - start);
    if (at_ == text_.size()) return fail("EOF while parsing a string");
    const char stop = text_[at_++];
    if (stop == '"') break;
    if (stop != '\\') return fail("control character found while parsing a string");
    TRY(escape(text));
  }
  return text;
}

Decoded<void> JsonReader::list(char close, const Element& part) {
  if (++depth_ > kDeepest) return fail("recursion limit exceeded");
  // The closing character is accepted only at the start of a round. Behind a comma a part must
  // follow, so [1,] fails in the part's own reader.
  for (bool first = true; !eat(close); first = false) {
    if (peek() == 0) return fail("EOF while parsing a value");
    if (!first && !eat(',')) return fail(fmt::format("expected `,` or `{}`", close));
    TRY(part());
  }
  --depth_;
  return {};
}

Decoded<void> JsonReader::array(std::string_view expected, const Element& element) {
  if (!eat('[')) return fail_type(expected);
  return list(']', element);
}

Decoded<void> JsonReader::object(std::string_view expected, const Member& member) {
  if (!eat('{')) return fail_type(expected);
  return list('}', [&]() -> Decoded<void> {
    if (peek() != '"') return fail("key must be a string");
    // Names aren't checked for valid UTF-8, so a half surrogate in one is no error here.
    const std::string name = TRY(any_text());
    if (!eat(':')) return fail("expected `:`");
    return member(name);
  });
}

Decoded<void> JsonReader::skip() {
  switch (peek()) {
    case '{':
      // The expected type may be empty, as peek() has already seen the bracket and the message
      // can't come up.
      return object("", [&](const std::string&) { return skip(); });
    case '[':
      return array("", [&] { return skip(); });
    case '"':
      TRY(any_text());
      return {};
    default:
      if (null() || eat_word("true") || eat_word("false")) return {};
      TRY(digits());
      return {};
  }
}

Decoded<void> JsonReader::end() {
  // peek() also gives 0 for a zero byte within the text, so the position decides.
  if (peek() != 0 || at_ < text_.size()) return fail("trailing characters");
  return {};
}

}  // namespace docminer
