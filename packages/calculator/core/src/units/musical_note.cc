/*
 * Turns frequencies into MIDI note numbers and note names, and note names back into numbers, with
 * A4 at 440 Hz as note 69. A value is first converted to hertz, then rounded to the nearest
 * semitone, and shown as a number or a name. Both directions start octave -1 at note 0, so they
 * agree.
 */
#include "units/musical_note.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <system_error>
#include <utility>

#include <fmt/format.h>

#include "text/ascii.h"
#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr int kSemitones = 12;  // in an octave
constexpr std::array<std::string_view, kSemitones> kNotes = {"C",  "C#", "D",  "D#", "E",  "F",
                                                             "F#", "G",  "G#", "A",  "A#", "B"};
// Counted up from C, where the octave number changes, so A comes first yet is 9.
constexpr std::array<int, 7> kLetters = {9, 11, 0, 2, 4, 5, 7};  // semitones of A to G

Result<int> nearest_note(const CalcValue& value) {
  const double hertz = TRY(pitch_frequency(value));
  // The logarithm needs a positive frequency.
  if (hertz <= 0) return error_unrecognized("pitch");
  // Each doubling adds 12: 880 Hz gives 81.
  return static_cast<int>(std::lround(kSemitones * std::log2(hertz / 440) + 69));
}

}  // namespace

Result<double> pitch_frequency(const CalcValue& value) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_unrecognized("pitch");
  return TRY(convert_between_units(quantity->value, quantity->unit.row, "hertz"_unit)).to_double();
}

CalcResult frequency_to_midi_note(const CalcValue& value) {
  return Number{TRY(nearest_note(value))};
}

CalcResult frequency_to_note_name(const CalcValue& value) {
  const int note = TRY(nearest_note(value));
  // A remainder can be negative in C++. Note -1 becomes semitone 11, and the octave below divides
  // exactly: "B-2".
  const int semitone = (note % kSemitones + kSemitones) % kSemitones;
  return Pitch{fmt::format("{}{}", kNotes[semitone], (note - semitone) / kSemitones - 1)};
}

std::optional<int> note_name_semitone(std::string_view name) {
  if (name.empty()) return std::nullopt;
  const char letter = ascii_lower(name.front());
  if (letter < 'a' || letter > 'g') return std::nullopt;
  name.remove_prefix(1);
  std::int64_t semitone = kLetters[letter - 'a'];
  if (name.starts_with('#') || name.starts_with('b')) {
    // A flat may drop below C: "Cb4" is -1 + 60 = 59, the same note as "B3".
    semitone += name.front() == '#' ? 1 : -1;
    name.remove_prefix(1);
  }
  // from_chars would take a sign.
  if (name.empty() || !is_ascii_digit(name.front())) return std::nullopt;
  std::int32_t octave = 0;
  const char* const end = name.data() + name.size();
  const auto [stop, error] = std::from_chars(name.data(), end, octave);
  // Rejects trailing text and octaves too large for 32 bits.
  if (stop != end || error != std::errc()) return std::nullopt;
  // Computed in 64 bits, so a huge octave cannot overflow before the range check.
  const std::int64_t note = (octave + std::int64_t{1}) * kSemitones + semitone;
  if (!std::in_range<std::int32_t>(note)) return std::nullopt;
  return static_cast<int>(note);
}

}  // namespace calculator
