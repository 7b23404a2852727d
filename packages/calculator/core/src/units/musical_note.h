// Frequencies and the notes of the equal-tempered scale. Notes are numbered in semitones as in
// MIDI: A4, the 440 Hz of a tuning fork, is 69, and C4 is 60.
#pragma once

#include <optional>
#include <string_view>

#include "value/calc_value.h"

namespace calculator {

/// In hertz.
Result<double> pitch_frequency(const CalcValue& value);
CalcResult frequency_to_midi_note(const CalcValue& value);
CalcResult frequency_to_note_name(const CalcValue& value);
/// "A4" is 69.
std::optional<int> note_name_semitone(std::string_view name);

}  // namespace calculator
