/*
 * Reads the text of an RTF file in one pass, without building a tree. read_body() takes byte after
 * byte: braces push and pop a Group of inherited settings, a backslash goes to control(), and the
 * rest is text. Finished text gathers in text_ as UTF-8, while bytes in a font's encoding wait in
 * bytes_ until decode_bytes() converts them as a run. That must happen before anything else is
 * added to text_ and before the font or the group changes, or the order or the code page would be
 * wrong.
 */
#include <unicode/unistr.h>
#include <unicode/utf16.h>

#include <cctype>
#include <cstdlib>
#include <map>
#include <optional>
#include <span>
#include <utility>

#include <fmt/format.h>

#include "base/is_digit.h"
#include "base/utf8.h"
#include "docminer/documents/readers.h"
#include "docminer/documents/rtf_input.h"
#include "docminer/documents/rtf_words.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

constexpr std::size_t kDeepest = 10'000;
constexpr std::size_t kLongestWord = 32;

std::unexpected<std::string> lexer_error(std::string_view reason) {
  return std::unexpected(fmt::format("[RTF Lexer] : {}", reason));
}
std::unexpected<std::string> parser_error(std::string_view reason) {
  return std::unexpected(fmt::format("[RTF Parser] : {}", reason));
}

bool is_letter(int c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
/// Files are cut into lines anywhere, also within a character.
bool is_between(int c) { return c == '\r' || c == '\n' || c == '\0'; }
bool is_blank(int c) { return c == ' ' || c == '\t' || is_between(c); }
bool is_markup(int c) { return c == '\\' || c == '{' || c == '}'; }

/// Whether a byte is the first of two in a code page.
bool begins_pair(int page, int byte) {
  // In page 932 the bytes from 0xA0 to 0xDF stand alone, so they don't begin a pair.
  if (page == 932) return (byte >= 0x81 && byte < 0xA0) || byte >= 0xE0;
  return (page == 936 || page == 949 || page == 950) && byte >= 0x81;
}

/// How a letter beyond ASCII stands in the file: as it is, or in digits.
enum class Spelling { Plain, Escaped };

class RtfReader {
 public:
  explicit RtfReader(const platform::Descriptor& file) : input_(file) {}

  Readable<std::string> read();

 private:
  /// What a group inherits from the one around it.
  struct Group {
    // Inherited, so that a group within a skipped one can't become visible again.
    bool skipped = false;
    bool lists_fonts = false;
    bool is_note = false;  // not inherited
    std::int16_t font = 0;
    int fallback_length = 1;  // how many characters repeat a Unicode one for older programs
  };

  Readable<void> read_beginning();
  Readable<void> read_body();
  Readable<void> read_rest();
  std::unexpected<std::string> early_end() const;

  void control(bool begins_group);
  void control_word(std::string_view name, std::optional<int> parameter);
  void escaped_byte();
  void unicode_unit(char16_t unit);
  /// A character or what stands for one: part of the text, unless it is skipped.
  void add(char32_t character);
  bool is_text();
  int code_page() const;
  void add_byte(int byte, Spelling spelling);
  void decode_bytes();

  RtfInput input_;
  std::string text_;
  std::vector<Group> groups_;
  std::map<std::int16_t, int> code_pages_;  // of the fonts
  int default_code_page_ = 1252;
  std::int16_t default_font_ = 0;
  int fallback_left_ = 0;
  bool may_skip_ = false;  // after "\*": whoever doesn't know the next word skips the group
  std::string bytes_;      // in the font's encoding; a character may have several
  Spelling spelling_ = Spelling::Plain;  // of these bytes
  bool is_half_ = false;                 // the last of them begins a character of two
  bool plain_is_utf8_ = true;            // until a word is in the font's encoding
  char16_t lead_ = 0;                    // the first half of a surrogate pair
};

// The input also ends when reading fails, so that error goes first.
std::unexpected<std::string> RtfReader::early_end() const {
  if (input_.error()) return std::unexpected(platform::with_os_error(*input_.error()));
  return lexer_error("Invalid last char, should be '}'");
}

Readable<void> RtfReader::read_beginning() {
  if (input_.peek() == RtfInput::kEnd && !input_.error()) {
    return parser_error("No more token to parse");
  }
  // A file that stops within these characters ended early; one with another character there isn't
  // RTF. The brace eaten here is the one that opens the first group.
  for (const char character : std::string_view("{\\rtf")) {
    if (input_.peek() == RtfInput::kEnd) return early_end();
    if (!input_.eat(character)) return parser_error("the file doesn't begin with {\\rtf");
  }
  while (is_digit(input_.peek())) input_.next();
  input_.eat(' ');
  groups_.emplace_back();
  return {};
}

Readable<void> RtfReader::read_body() {
  bool begins_group = false;
  // Ends either when the first group is closed or when the text is long enough; the waiting bytes
  // count too, as they may be a long run.
  while (!groups_.empty() && text_.size() + bytes_.size() <= kLongestText) {
    const int character = input_.next();
    // Passed over before begins_group is reset, so "\*" still counts as first in its group when a
    // line break stands between it and the brace.
    if (is_between(character)) continue;
    const bool is_first = std::exchange(begins_group, false);
    // The second byte of a Chinese, Japanese or Korean character may look like a letter.
    const bool completes_half = is_half_ && character > ' ' && !is_markup(character);
    if (character >= 0x80 || completes_half) {
      add_byte(character, Spelling::Plain);
      continue;
    }
    // Nothing is decoded yet: the escape may be a further byte of the waiting run.
    if (character == '\\') {
      control(is_first);
      continue;
    }
    decode_bytes();
    switch (character) {
      case RtfInput::kEnd:
        return early_end();
      case '{':
        // 10,000 groups may be open at once; the next brace is refused.
        if (groups_.size() == kDeepest) return parser_error("too many groups in each other");
        groups_.push_back(groups_.back());
        groups_.back().is_note = false;
        // A brace ends the fallback, even if fewer characters came than were announced.
        fallback_left_ = 0;
        begins_group = true;
        break;
      case '}':
        fallback_left_ = 0;
        // Before the pop, because add() asks the innermost group whether it is skipped.
        if (groups_.back().is_note) add('\n');
        groups_.pop_back();
        break;
      default:
        if (is_text()) text_ += static_cast<char>(character);
    }
  }
  // Needed when the limit ended the loop, as bytes may still be waiting then.
  decode_bytes();
  return {};
}

/// Some programs write a brace too many.
Readable<void> RtfReader::read_rest() {
  while (is_blank(input_.peek()) || input_.peek() == '}') input_.next();
  if (input_.peek() != RtfInput::kEnd || input_.error()) return early_end();
  return {};
}

Readable<std::string> RtfReader::read() {
  TRY(read_beginning());
  TRY(read_body());
  // After a stop at the limit groups are still open, and what follows in the file is of no
  // interest.
  if (groups_.empty()) TRY(read_rest());
  return to_valid_utf8(std::move(text_));
}

void RtfReader::control(bool begins_group) {
  if (!is_letter(input_.peek())) {
    const int symbol = input_.next();
    if (symbol == '\'') return escaped_byte();
    // The second byte of a pair may equal a backslash or a brace and is then escaped: in page 932,
    // "\'83" followed by "\\" gives the bytes 83 5C, which are one character.
    if (is_half_ && is_markup(symbol)) return add_byte(symbol, spelling_);
    decode_bytes();
    switch (symbol) {
      case '*':
        // It has a meaning only directly after the opening brace.
        may_skip_ = begins_group;
        return;
      case '~':
        return add(U'\u00A0');
      case '_':
        return add(U'\u2011');
      // Of a CR and LF only the CR comes here; read_body() passes over the LF, so one line break
      // results.
      case '\r':
      case '\n':
        return add('\n');
      case '\\':
      case '{':
      case '}':
        return add(static_cast<char32_t>(symbol));
      default:
        return;
    }
  }
  // The word may change the font, and the waiting bytes belong to the font before it.
  decode_bytes();
  std::string name, digits;
  while (is_letter(input_.peek()) && name.size() < kLongestWord) {
    name += static_cast<char>(input_.next());
  }
  if (input_.eat('-')) digits += '-';
  while (is_digit(input_.peek()) && digits.size() < kLongestWord) {
    digits += static_cast<char>(input_.next());
  }
  // One blank ends the word and belongs to it; a second would be text.
  input_.eat(' ');
  control_word(name, digits.empty() ? std::nullopt : std::optional(std::atoi(digits.c_str())));
}

void RtfReader::control_word(std::string_view name, std::optional<int> parameter) {
  Group& group = groups_.back();
  const RtfWordRow& row = find_rtf_word(name);
  // Cleared by whatever word comes next, so "\*" can't reach a later one.
  const bool may_skip = std::exchange(may_skip_, false);
  switch (row.word) {
    case RtfWord::Other:
      // Without "\*" before it, an unknown word is ignored and the text of its group stays.
      group.skipped |= may_skip;
      break;
    case RtfWord::Binary:
      // Skips as many raw bytes as the number says, so that braces and backslashes in the data
      // don't count. A missing or negative number skips none.
      for (int left = parameter.value_or(0); left > 0 && input_.next() != RtfInput::kEnd;) --left;
      break;
    case RtfWord::Character:
      add(row.value);
      break;
    case RtfWord::CodePage:
      default_code_page_ = parameter.value_or(static_cast<int>(row.value));
      break;
    case RtfWord::DefaultFont:
      // Also sets the current group, so that text before the first font word has the right font.
      default_font_ = group.font = static_cast<std::int16_t>(parameter.value_or(0));
      break;
    case RtfWord::Font:
      group.font = static_cast<std::int16_t>(parameter.value_or(default_font_));
      break;
    case RtfWord::FontCharset:
      // In the font table, group.font is the font being described: after "\f2" the charset is
      // stored for font 2.
      if (group.lists_fonts) code_pages_[group.font] = code_page_of_charset(parameter.value_or(0));
      break;
    case RtfWord::FontTable:
      // The names of fonts aren't text, but their words are still read for the charsets.
      group.skipped = group.lists_fonts = true;
      break;
    case RtfWord::Note:
      group.is_note = true;
      add('\n');
      break;
    case RtfWord::Plain:
      group.font = default_font_;
      break;
    case RtfWord::Shown:
      break;
    case RtfWord::Skipped:
      // A missing number differs from 0 too, so the bare word skips.
      group.skipped |= parameter != 0;  // "\deleted0": it isn't
      break;
    case RtfWord::Unicode:
      unicode_unit(static_cast<char16_t>(parameter.value_or(0)));
      fallback_left_ = group.fallback_length;
      break;
    case RtfWord::UnicodeFallback:
      group.fallback_length = parameter.value_or(1);
      break;
  }
}

void RtfReader::escaped_byte() {
  char digits[3] = {};
  for (char& digit : std::span(digits, 2)) {
    // What isn't a hexadecimal digit stays in the input, and the zeros of the array end the
    // number.
    if (std::isxdigit(input_.peek())) digit = static_cast<char>(input_.next());
  }
  add_byte(static_cast<int>(std::strtol(digits, nullptr, 16)), Spelling::Escaped);
}

void RtfReader::unicode_unit(char16_t unit) {
  if (groups_.back().skipped) return;
  if (U16_IS_LEAD(unit)) {
    lead_ = unit;
    return;
  }
  const char16_t lead = std::exchange(lead_, 0);
  append_character(text_, lead && U16_IS_TRAIL(unit) ? U16_GET_SUPPLEMENTARY(lead, unit) : unit);
}

// Not a mere question: each call uses up one fallback character, so it must be called just once
// for each.
bool RtfReader::is_text() {
  if (fallback_left_ > 0) {
    --fallback_left_;
    return false;
  }
  return !groups_.back().skipped;
}

void RtfReader::add(char32_t character) {
  if (is_text()) append_character(text_, character);
}

int RtfReader::code_page() const {
  // A font without a page of its own, or with page 0, has that of the document.
  const auto of_font = code_pages_.find(groups_.back().font);
  return of_font == code_pages_.end() || of_font->second == 0 ? default_code_page_
                                                              : of_font->second;
}

void RtfReader::add_byte(int byte, Spelling spelling) {
  if (!is_text()) return;
  // Only plain runs may turn out to be UTF-8, so the two spellings aren't mixed, except where a
  // byte completes a pair.
  if (spelling != spelling_ && !is_half_) {
    decode_bytes();
    spelling_ = spelling;
  }
  bytes_ += static_cast<char>(byte);
  // The second byte of a pair never begins another, whatever its value.
  is_half_ = !is_half_ && begins_pair(code_page(), byte);
}

void RtfReader::decode_bytes() {
  if (bytes_.empty()) return;
  is_half_ = false;
  if (spelling_ == Spelling::Plain) {
    // Once a plain run isn't UTF-8, no later one is taken for it. The bytes C3 A9 give "é" as they
    // are; after a lone E9, page 1252 would make "Ã©" of them.
    plain_is_utf8_ &= is_utf8(bytes_);
    if (plain_is_utf8_) {
      text_ += std::exchange(bytes_, {});
      return;
    }
  }
  // Some code pages are known under another name, some not at all.
  for (const char* const name : {"windows-{}", "ibm-{}", "windows-1252"}) {
    const icu::UnicodeString text(bytes_.data(), static_cast<std::int32_t>(bytes_.size()),
                                  fmt::format(fmt::runtime(name), code_page()).c_str());
    // A converter that ICU doesn't know leaves the string bogus, and the next name is tried; the
    // last one has no number in it.
    if (text.isBogus()) continue;
    // Appends to the text, it doesn't replace it.
    text.toUTF8String(text_);
    break;
  }
  bytes_.clear();
}

}  // namespace

// A reader keeps the state of one file, so each call makes a new one.
Readable<std::string> read_rtf(const platform::Descriptor& file) { return RtfReader(file).read(); }

}  // namespace docminer
