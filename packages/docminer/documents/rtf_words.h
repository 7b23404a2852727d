// The control words of RTF that matter for the text, of some 1,800.
#pragma once

#include <string_view>

namespace docminer {

enum class RtfWord {
  Other,
  Binary,
  Character,  // stands for one, the value of its row
  CodePage,   // has it as its number, or as the value of its row
  DefaultFont,
  Font,
  FontCharset,
  FontTable,
  Note,  // begins a group that is a text of its own
  Plain,
  Skipped,  // begins a group that isn't text
  Shown,    // begins a group that is text, although older programs may skip it
  Unicode,
  UnicodeFallback,
};

struct RtfWordRow {
  std::string_view name;
  RtfWord word = RtfWord::Other;
  char32_t value = 0;
};

/// The row of a word; one for `Other` where it has none.
const RtfWordRow& find_rtf_word(std::string_view name);

/// The encoding of a font's characters, by the font's `\fcharset`; 0 where it names none.
int code_page_of_charset(int charset);

}  // namespace docminer
