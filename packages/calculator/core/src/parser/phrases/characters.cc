// "first 3 characters of "text"", "last 2 chars of "text"".
#include <algorithm>
#include <limits>

#include "parser/phrases/sentence.h"
#include "text/unicode.h"

namespace calculator {
namespace {

struct StringSlice {
  // Held as UTF-32, so that lengths count characters and not UTF-8 bytes.
  std::u32string text;
  std::size_t length = 0;  // to keep, at most that of the text
};

/// "3 characters of "text"".
Reading<StringSlice> parse_string_slice(ParserContext& context) {
  const auto* number = context.peek_as<token::Number>();
  // Without a number the sentence is refused untouched. After this point a wrong operand is an
  // error.
  if (number == nullptr) return not_mine;
  ++context.position;
  // Both this word and "of" may be missing.
  context.eat_any_word({"character", "characters", "char", "chars"});
  context.eat_word("of");
  const RawString string = TRY(expect_kind<RawString>(TRY(parse_primary(context)), "string slice"));
  const int128 length = number->value.to_int128();
  // Has to come before the cast to 64 bits below, which would wrap a larger number.
  if (length > std::numeric_limits<std::uint64_t>::max()) return error_out_of_range();
  ++context.operation_count;
  StringSlice slice{utf8_to_characters(string.text)};
  // Asking for 10 characters of "text" gives 4. The subtraction in last_characters relies on this
  // limit.
  slice.length = std::min<std::size_t>(slice.text.size(), static_cast<std::uint64_t>(length));
  return slice;
}

RuleOutcome first_characters(ParserContext& context) {
  const std::optional<StringSlice> slice = TRY(parse_string_slice(context));
  if (!slice) return not_mine;
  return RawString{characters_to_utf8(slice->text.substr(0, slice->length))};
}

RuleOutcome last_characters(ParserContext& context) {
  const std::optional<StringSlice> slice = TRY(parse_string_slice(context));
  if (!slice) return not_mine;
  // The last 2 of "text" start at 4 - 2 = 2, which gives "xt".
  return RawString{characters_to_utf8(slice->text.substr(slice->text.size() - slice->length))};
}

constexpr Sentence kSentences[] = {
    {"first", first_characters},
    {"last", last_characters},
};

}  // namespace

RuleOutcome rule_characters(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
