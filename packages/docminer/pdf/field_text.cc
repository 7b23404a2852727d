/*
 * Decides what text a form field contributes. nullopt leaves it to what is drawn, or says that its
 * kind isn't handled here; a string, even an empty one, is the text to take.
 */
#include "docminer/pdf/field_text.h"

#include "docminer/pdf/letter_text.h"

namespace docminer {
namespace {

/// The program that filled it in may leave it to the reader to draw it.
bool has_looks(fz_context* context, pdf_document* document, pdf_annot* field) {
  // Where the entry is missing it counts as false, and the field's own looks are believed.
  constexpr const char* kNoneHas = "Root/AcroForm/NeedAppearances";
  return pdf_dict_get(context, pdf_annot_obj(context, field), PDF_NAME(AP)) &&
         !pdf_to_bool(context, pdf_dict_getp(context, pdf_trailer(context, document), kNoneHas));
}

std::u16string value_of(fz_context* context, pdf_annot* field) {
  // A value that the page wouldn't show is left out, as if the field were empty.
  constexpr int kUnseen = PDF_ANNOT_IS_INVISIBLE | PDF_ANNOT_IS_HIDDEN | PDF_ANNOT_IS_NO_VIEW;
  if (pdf_annot_flags(context, field) & kUnseen) return {};
  const char* const value = pdf_annot_field_value(context, field);
  return utf16(value);
}

}  // namespace

std::optional<std::u16string> field_text(fz_context* context, pdf_document* document,
                                         pdf_annot* field) {
  const int flags = pdf_annot_field_flags(context, field);
  const bool is_drawn = has_looks(context, document, field);
  switch (pdf_widget_type(context, field)) {
    case PDF_WIDGET_TYPE_TEXT:
      // Comes before the question of looks, so that a password gives no text, drawn or not.
      if (flags & PDF_TX_FIELD_IS_PASSWORD) return u"";
      // Drawn into a box for each letter, it is no word.
      if (is_drawn && !(flags & PDF_TX_FIELD_IS_COMB)) return std::nullopt;
      return value_of(context, field);
    case PDF_WIDGET_TYPE_COMBOBOX:
    case PDF_WIDGET_TYPE_LISTBOX:
      if (is_drawn) return std::nullopt;
      return value_of(context, field);
    case PDF_WIDGET_TYPE_CHECKBOX:
    case PDF_WIDGET_TYPE_RADIOBUTTON:
      if (is_drawn) return std::nullopt;
      // An undrawn box has a state but no words.
      return u"";
    case PDF_WIDGET_TYPE_SIGNATURE:
      if (pdf_widget_is_signed(context, field)) return std::nullopt;
      return u"";
    default:
      return std::nullopt;
  }
}

}  // namespace docminer
