/*
 * Builds small PDF files in memory, extracts them as the program would and compares the text of
 * their only page. One test varies the drawing commands, the other fills in the fields of a form.
 */
#include "docminer/pdf/native_text.h"

#include <gtest/gtest.h>

#include "docminer/testing/files.h"

namespace docminer {
namespace {

/// The text of the only page of a file.
std::string text_of(const std::string& file) {
  const test::Machine machine;
  const auto text = extract_pdf_text(machine.write("a.pdf", file), Urgency::Interactive);
  return text ? text->pages.at(0).text : display_text(text.error());
}

// Objects are numbered by their place in the list: Courier is 5, the font of drawings 6, the form
// 7 and its glyphs 8. The form asks for /X and ends with two "Q" that lack a "q"; neither may
// disturb the text behind it.
std::string carry_out(std::string_view commands) {
  return text_of(make_pdf(
      {kOnePage, page("/Font<</F 5 0 R/D 6 0 R>>/XObject<</X 7 0 R>>"), stream("", commands),
       "<</Type/Font/Subtype/Type1/BaseFont/Courier>>",
       "<</Type/Font/Subtype/Type3/FontMatrix[1 0 0 1 0 0]/FontBBox[0 0 60 60]/FirstChar 97"
       "/Widths[60 60 60]/Encoding<</Differences[97/A/#2C/g3]>>"
       "/CharProcs<</A 8 0 R/#2C 8 0 R/g3 8 0 R>>>>",
       stream("/Type/XObject/Subtype/Form/BBox[0 0 900 900]/Matrix[1 0 0 1 60 0]"
              "/Resources<</Font<</F 5 0 R>>>>",
              "BT /F 10 Tf 10 700 Td (form) Tj ET /X Do Q Q"),
       stream("", "60 0 d0")}));
}

TEST(NativeText, FollowsTheCommandsOfThePage) {
  // At size 10 Courier's letters are 6 wide, so "Hello" ends at 40 and the form, moved by 60,
  // begins at 70: hence the blank. In the third row -5000 at size .1 is half a point beside
  // letters 6 wide, which is no gap.
  for (const auto& [commands, text] : {
           std::pair("10 700 Td (Hello) Tj ET /X Do BT 12 TL 10 700 Td (a) ' (b) '",
                     "Hello form\na\nb"),
           {"0 1 -1 0 50 50 Tm [(tur) -600 (ned)] TJ 0 -12 Td (page) Tj", "tur ned\npage"},
           {"/D .1 Tf 10 700 Td [(a) -5000 (bc)] TJ", "A,c"},  // its letters are drawings
           {"/Span<</ActualText(is)>>BDC /A BMC (w) Tj EMC (as) Tj EMC ( new) Tj", "is new"},
       }) {
    EXPECT_EQ(carry_out(fmt::format("BT /F 10 Tf {} ET", commands)), text) << commands;
  }
}

TEST(NativeText, HasWhatWasFilledIn) {
  const auto field = [](std::string_view content) {
    return fmt::format("<</Type/Annot/Subtype/Widget/Rect[10 10 90 20]/T(a){}>>", content);
  };
  // The first field's looks are empty, so its value has to be used. The password, the signature
  // and the button add nothing.
  const std::vector<std::string> objects = {
      kOnePage,
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 99 99]/Annots[4 0 R 5 0 R 6 0 R 7 0 R]>>",
      field("/FT/Tx/V(Margaret)/AP<</N 8 0 R>>"),
      field("/FT/Tx/V(secret)/Ff 8192"),
      field("/FT/Sig"),
      field("/FT/Btn/V/Yes/AS/Yes"),
      stream("/Type/XObject/Subtype/Form/BBox[0 0 80 10]", ""),
      "<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[4 0 R]/NeedAppearances true>>>>"};
  EXPECT_EQ(text_of(make_pdf(objects, "/Root 9 0 R")), "Margaret");
}

}  // namespace
}  // namespace docminer
