/*
 * Builds fonts for Type 3 resources that hold just widths and a character for each code, and puts
 * them into the library's store under the font's object. The library finds them there when it
 * meets the font, so load_drawn_fonts() must run before the text is read. load() lets the library
 * read the names first, then corrects the result by the conventions of TeX. read_widths() also
 * takes a height from the widest letter, for size_of().
 */
#include "docminer/pdf/drawn_font.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace docminer {
namespace {

constexpr int kLetters = 256;

using Font = Held<pdf_font_desc, pdf_drop_font>;

void read_names(fz_context* context, pdf_obj* encoding, const char** names) {
  pdf_obj* const base = pdf_dict_get(context, encoding, PDF_NAME(BaseEncoding));
  pdf_load_encoding(names, pdf_to_name(context, base ? base : encoding));
  pdf_obj* const changes = pdf_dict_get(context, encoding, PDF_NAME(Differences));
  // A number sets the code, and each name after it takes the next one: 65 /A /B names 65 and 66.
  // Names for codes outside 0 to 255 are dropped, as the table has no room for them.
  for (int i = 0, letter = 0; i < pdf_array_len(context, changes); ++i) {
    pdf_obj* const change = pdf_array_get(context, changes, i);
    if (pdf_is_int(context, change)) {
      letter = pdf_to_int(context, change);
    } else if (letter >= 0 && letter < kLetters) {
      names[letter++] = pdf_to_name(context, change);
    }
  }
}

/// Old fonts of TeX name a letter after its code: "A", "#0C". Other names give 0.
int code_in_tex(const char* name) {
  constexpr int kHex = 16;
  if (!name || !name[0]) return 0;
  // "#" alone ends here, too, and gives its own code.
  if (!name[1]) return static_cast<unsigned char>(name[0]);
  return name[0] == '#' ? static_cast<int>(std::strtol(name + 1, nullptr, kHex)) : 0;
}

/// It mostly is that of Latin-1.
int character_in_tex(int code) {
  constexpr int kFirstLigature = 11, kLastLigature = 15, kLigatures = 0xFB00;
  // "#0C" is 12, which gives 0xFB01, the ligature fi.
  if (code >= kFirstLigature && code <= kLastLigature) return kLigatures + code - kFirstLigature;
  const bool has_look = (code >= ' ' && code < 0x7F) || (code > 0xA0 && code < kLetters);
  return has_look ? code : 0;
}

void read_widths(fz_context* context, pdf_obj* source, pdf_font_desc* font) {
  constexpr float kUnits = 1000, kWidest = 1e6F;  // of the library, in the size of the font
  const fz_matrix matrix = pdf_dict_get_matrix(context, source, PDF_NAME(FontMatrix));
  const int first = std::clamp(pdf_dict_get_int(context, source, PDF_NAME(FirstChar)), 0, kLetters);
  pdf_obj* const widths = pdf_dict_get(context, source, PDF_NAME(Widths));
  font->ascent = 0;
  for (int letter = first; letter < kLetters; ++letter) {
    // A width of 500 with a matrix of 0.001 gives 500 units and a height of 0.5; 50 with a matrix
    // of 1 gives 50000 and 50.
    const float width = pdf_array_get_real(context, widths, letter - first) * matrix.a * kUnits;
    if (!(std::abs(width) < kWidest)) continue;  // nor is it a number
    pdf_add_hmtx(context, font, letter, letter, static_cast<int>(width));
    font->ascent = std::max(font->ascent, width / kUnits);  // the widest letters are about as high
  }
  pdf_end_hmtx(context, font);
}

void load(fz_context* context, pdf_document* document, pdf_obj* source, pdf_font_desc* font) {
  const char* names[kLetters] = {};
  read_names(context, pdf_dict_get(context, source, PDF_NAME(Encoding)), names);
  // Codes of one byte stand for themselves, so cid_to_ucs can be indexed by code.
  font->encoding = pdf_new_identity_cmap(context, 0, 1);
  pdf_load_to_unicode(context, document, font, names, nullptr,
                      pdf_dict_get(context, source, PDF_NAME(ToUnicode)));
  for (int letter = 0; letter < kLetters; ++letter) {
    unsigned short& character = font->cid_to_ucs[letter];
    int code = code_in_tex(names[letter]);
    // A name like "g65" says nothing.
    if (code == 0 && letter >= ' ' && character == FZ_REPLACEMENT_CHARACTER) code = letter;
    // 0 keeps what the library found, as for "eacute".
    if (const int meant = character_in_tex(code)) character = static_cast<unsigned short>(meant);
  }
  read_widths(context, source, font);
}

}  // namespace

void load_drawn_fonts(fz_context* context, pdf_document* document, pdf_obj* resources) {
  pdf_obj* const fonts = pdf_dict_get(context, resources, PDF_NAME(Font));
  for (int i = 0; i < pdf_dict_len(context, fonts); ++i) {
    pdf_obj* const source = pdf_dict_get_val(context, fonts, i);
    if (pdf_dict_get(context, source, PDF_NAME(Subtype)) != PDF_NAME(Type3)) continue;
    Font font(context), known(context);
    // A damaged one is left to the library.
    (void)attempt(context, [&] {
      // Made before the search because the store tells kinds of items apart by their drop
      // function, which is taken from here.
      font.item = pdf_new_font_desc(context);
      known.item =
          static_cast<pdf_font_desc*>(pdf_find_item(context, font.item->storable.drop, source));
      if (known.item) return;
      load(context, document, source, font.item);
      // Comes last, so that a font whose loading breaks off isn't stored.
      pdf_store_item(context, source, font.item, font.item->size);
    });
  }
}

// A widest letter of 0.5 counts as usual and gives 1; one of 50 gives 50.
float size_of(const pdf_font_desc& font) {
  constexpr float kLeast = 0.1F, kMost = 10;
  const bool is_usual =
      font.font || font.ascent == 0 || (font.ascent > kLeast && font.ascent < kMost);
  return is_usual ? 1 : font.ascent;
}

}  // namespace docminer
