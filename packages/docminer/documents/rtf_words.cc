/*
 * Looks up RTF control words and font charsets in two constant tables. A word is found by binary
 * search in the first, which therefore has to be sorted; a charset by going through the second,
 * whose order doesn't matter. What isn't listed gets a neutral answer, a row for Other or code
 * page 0, so callers need no separate check for a miss.
 */
#include "docminer/documents/rtf_words.h"

#include <algorithm>
#include <utility>

namespace docminer {
namespace {

// The third value is the character for Character rows and the code page for words that imply one:
// mac means 10000, while ansicpg has 0 here because its number follows it in the file. A new row
// has to go to its place in the alphabet.
constexpr RtfWordRow kWords[] = {
    {"ansicpg", RtfWord::CodePage},
    {"bin", RtfWord::Binary},
    {"bullet", RtfWord::Character, U'•'},
    {"cell", RtfWord::Character, U'\t'},
    {"colortbl", RtfWord::Skipped},
    {"column", RtfWord::Character, U'\n'},
    {"deff", RtfWord::DefaultFont},
    {"deleted", RtfWord::Skipped},  // by a change that is tracked
    {"emdash", RtfWord::Character, U'—'},
    {"emspace", RtfWord::Character, U'\u2003'},
    {"endash", RtfWord::Character, U'–'},
    {"enspace", RtfWord::Character, U'\u2002'},
    {"f", RtfWord::Font},
    {"fcharset", RtfWord::FontCharset},
    {"fldinst", RtfWord::Skipped},
    {"fonttbl", RtfWord::FontTable},
    {"footer", RtfWord::Skipped},
    {"footerf", RtfWord::Skipped},
    {"footerl", RtfWord::Skipped},
    {"footerr", RtfWord::Skipped},
    {"footnote", RtfWord::Note},
    {"header", RtfWord::Skipped},
    {"headerf", RtfWord::Skipped},
    {"headerl", RtfWord::Skipped},
    {"headerr", RtfWord::Skipped},
    {"info", RtfWord::Skipped},
    {"ldblquote", RtfWord::Character, U'“'},
    {"line", RtfWord::Character, U'\n'},
    {"listtext", RtfWord::Skipped},
    {"lquote", RtfWord::Character, U'‘'},
    {"mac", RtfWord::CodePage, 10000},
    {"nestcell", RtfWord::Character, U'\t'},
    {"nonshppict", RtfWord::Skipped},
    {"objdata", RtfWord::Skipped},
    {"page", RtfWord::Character, U'\n'},
    {"par", RtfWord::Character, U'\n'},
    {"pc", RtfWord::CodePage, 437},
    {"pca", RtfWord::CodePage, 850},
    {"pict", RtfWord::Skipped},
    {"plain", RtfWord::Plain},
    {"pntext", RtfWord::Skipped},
    {"qmspace", RtfWord::Character, U'\u2005'},
    {"rdblquote", RtfWord::Character, U'”'},
    {"row", RtfWord::Character, U'\n'},
    {"rquote", RtfWord::Character, U'’'},
    {"sect", RtfWord::Character, U'\n'},
    {"shpinst", RtfWord::Shown},
    {"shprslt", RtfWord::Skipped},  // repeats a text box for older programs
    {"sp", RtfWord::Skipped},
    {"stylesheet", RtfWord::Skipped},
    {"tab", RtfWord::Character, U'\t'},
    {"tc", RtfWord::Skipped},
    {"u", RtfWord::Unicode},
    {"uc", RtfWord::UnicodeFallback},
    {"xe", RtfWord::Skipped},
    {"zwj", RtfWord::Character, U'\u200D'},
    {"zwnj", RtfWord::Character, U'\u200C'},
};
// A row in the wrong place would make the binary search miss words silently, so it stops the build
// instead.
static_assert(std::ranges::is_sorted(kWords, {}, &RtfWordRow::name));

constexpr std::pair<int, int> kCodePages[] = {
    {0, 1252},   {77, 10000}, {128, 932},  {129, 949},  {134, 936},  {136, 950},
    {161, 1253}, {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256}, {186, 1257},
    {204, 1251}, {222, 874},  {238, 1250}, {254, 437},
};

}  // namespace

const RtfWordRow& find_rtf_word(std::string_view name) {
  // Static, as a reference to it is returned.
  static constexpr RtfWordRow kOther;
  const auto row = std::ranges::lower_bound(kWords, name, {}, &RtfWordRow::name);
  // The search gives the first name that isn't smaller, not necessarily the same one: "foo" lands
  // on "footer" and so gets kOther. A name after "zwnj" lands on the end, which must be ruled out
  // before the row is read.
  return row != std::end(kWords) && row->name == name ? *row : kOther;
}

int code_page_of_charset(int charset) {
  for (const auto& [of, code_page] : kCodePages) {
    if (of == charset) return code_page;
  }
  return 0;
}

}  // namespace docminer
