// Words that may name a zone, and how far the clocks of two zones are apart.
#include "lexer/place_at.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "time/zone_abbreviation.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Decides whether words name a time zone and computes the difference between the clocks of two
// zones. The readers build on parse_time_zone_spec, which leaves the place it found in the
// context's notes, where parse_named_zone picks it up. Optional words are consumed inside an
// Attempt, so that a reading that fails gives them back.
bool is_duration(std::optional<UnitRow> unit) {
  return unit && unit_at(*unit).type == UnitType::Duration;
}

/// "hours" in "5pm in hours".
bool duration_unit_follows(const ParserContext& context) {
  const WordRun words = context.unit_words_ahead(max_unit_name_words());
  // Unit names can have several words, so each run from the current word on is looked up, up to
  // the longest possible name.
  for (std::uint32_t count = 1; count <= words.count(); ++count) {
    if (is_duration(find_unit(words.first(count), context.measurement_system()))) return true;
  }
  return false;
}

struct NamedZone {
  ZoneSpec zone;
  std::optional<ZoneReference> place;
};
std::optional<NamedZone> parse_named_zone(ParserContext& context) {
  // Elsewhere "us" is a unit.
  if (context.peek_word_is(0, "us")) {
    context.annotate_token(context.position++, "timezone");
    const Place* country = find_place("usa");
    return NamedZone{ZoneSpec::named(country->time_zone), country};
  }
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, true);
  if (!zone) return std::nullopt;
  // The place is copied out here because the next call of parse_time_zone_spec clears the note.
  return NamedZone{*zone, context.notes().place};
}

}  // namespace

// Looks at the current token without moving the position.
bool is_zone_word(ParserContext& context, bool explicit_zone) {
  if (explicit_zone) {
    if (context.peek_as<token::ProviderRecord>() != nullptr) return true;
    context.record_unmatched_token();
  }
  const std::string_view text = context.token_source_text();
  return lookup_zone_abbreviation(text) || equal_ignoring_case(text, "utc") ||
         equal_ignoring_case(text, "gmt") ||
         find_place_at(context.tokens(), context.position).place != nullptr;
}

std::optional<ZoneSpec> parse_in_time_zone(ParserContext& context) {
  Attempt attempt(context);
  // The duration is looked for only behind "in"; without that word the zone may follow directly,
  // as in "5pm PST".
  if (context.eat_word("in") && duration_unit_follows(context)) return std::nullopt;
  if (context.token_source_text().empty() || !is_zone_word(context, false)) return std::nullopt;
  const std::optional<ZoneSpec> zone = parse_time_zone_spec(context, false);
  if (!zone) return std::nullopt;
  context.eat_word("time");
  return attempt.keep(zone);
}

CalcResult time_difference(ParserContext& context, std::uint32_t words_to_skip) {
  context.position += words_to_skip;
  context.eat_word("between");
  ++context.operation_count;
  const std::optional<NamedZone> first = parse_named_zone(context);
  if (!first) return error_unrecognized("time difference");
  if (!context.eat_word("and")) context.eat(Symbol::Ampersand);
  // Opened behind the first zone and its "and", so a missing second zone gives back just the "to".
  Attempt attempt(context);
  context.eat_word("to");  // not that of "to minutes"
  const std::optional<NamedZone> other = parse_named_zone(context);
  // Without a second zone a default NamedZone is compared, and having no place it gets no note.
  const NamedZone second = other ? attempt.keep(*other) : NamedZone{};
  if (first->place && second.place) {
    context.note_expression(note::TimeDifferenceBetweenPlaces{*first->place, *second.place});
  }
  const int first_offset = TRY(utc_offset_now(first->zone, context.clock()));
  const int second_offset = TRY(utc_offset_now(second.zone, context.clock()));
  // Positive when the first zone is ahead: UTC+5:30 against UTC is 19800 / 3600 = 5.5 hours. Both
  // offsets are those of the present moment, so the answer can change with daylight saving time.
  const Decimal hours = TRY(checked_divide(first_offset - second_offset, 3600));
  return Quantity{hours, {"hours"_unit}};
}

}  // namespace calculator
