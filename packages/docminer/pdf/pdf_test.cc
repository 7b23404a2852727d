/*
 * Checks how the pages' own text and what is recognised on them become one answer, and how PDF
 * errors are sorted into kinds. The helper join flattens an answer into one line: the text, the
 * hints, then marks for incomplete recognition and its errors, so one comparison covers them
 * together. ScriptedOcr takes the place of a real recogniser and hands out its answers in order,
 * whatever page is asked for. A script is used up across calls, so where one object serves several
 * joins, their order matters.
 */
#include "docminer/pdf/pdf.h"

#include <gtest/gtest.h>

#include "docminer/isolation/cpu_budget.h"
#include "docminer/log_line.h"
#include "docminer/protocol/response.h"

namespace docminer {
namespace {

using Kind = ExtractError::Kind;
using Pages = std::vector<PdfPageText>;

/// Answers page after page what the test says; real pages don't fail when asked to.
struct ScriptedOcr : PageOcr {
  explicit ScriptedOcr(std::vector<Extraction<OcrStatus>> pages) : pages(std::move(pages)) {}

  bool available() override { return true; }
  Extraction<void> open() override {
    ++opened;
    return opening;
  }
  // A call beyond the script throws from at(), so a test also fails when more pages are recognised
  // than it foresees.
  Extraction<OcrStatus> recognise(std::uint32_t) override { return pages.at(recognised++); }

  std::vector<Extraction<OcrStatus>> pages;
  // Success unless a test assigns an error.
  Extraction<void> opening;
  int opened = 0;
  std::size_t recognised = 0;
};

std::unexpected<ExtractError> error(Kind kind) { return failed(kind, "x"); }

/// The answer without what it holds in any case.
std::string join(const Pages& pages, const PdfOptions& options, PageOcr* ocr,
                 CpuBudget budget = {}) {
  const auto content =
      join_pages("a.pdf", {static_cast<std::uint32_t>(pages.size()), pages}, options, ocr, budget);
  // A refusal becomes text too, so that expectations for answers and for errors look alike.
  if (!content) return display_text(content.error());
  std::string line = content->text;
  for (const auto& [name, value] : content->hints) line += fmt::format("|{}={}", name, value);
  if (content->ocr_incomplete) line += "|incomplete";
  for (const std::string& error : content->ocr_errors) line += "|" + error;
  return line;
}

constexpr PdfOptions kBackground = {.ocr_only = false, .ocr_max_pages = 50, .interactive = false};
constexpr PdfOptions kInteractive = {.ocr_only = false, .ocr_max_pages = 50, .interactive = true};

TEST(Pdf, PagesAreFollowedByWhatIsRecognisedOnThem) {
  // With an empty script, asking for even one page would throw. No page here is flagged, and the
  // recogniser must not even be opened.
  ScriptedOcr unused({});
  EXPECT_EQ(join({{"A", false}, {"", false}, {"B\n", false}}, kBackground, &unused),
            "A\nB\n|page_count=3|ocr_rev=1");
  EXPECT_EQ(unused.opened, 0);

  // Three of the four pages are flagged. The second answer is empty and adds neither text nor a
  // line feed; the others follow their own page's text.
  ScriptedOcr ocr({ocr::Found("O "), ocr::Empty(), ocr::Found("P")});
  EXPECT_EQ(join({{"N", true}, {"", true}, {"M", false}, {"", true}}, kBackground, &ocr),
            "N\nO \nM\nP|page_count=4|ocr_rev=1");

  // The pages' own text is left out: neither N nor the unflagged M appears, and only the flagged
  // page is recognised.
  PdfOptions options = kBackground;
  options.ocr_only = true;
  ScriptedOcr only({ocr::Found("O")});
  EXPECT_EQ(join({{"N", true}, {"M", false}}, options, &only), "O|page_count=2|ocr_rev=1");
}

TEST(Pdf, PagesThatLookEmptyAreRecognisedWhenAPersonWaits) {
  ScriptedOcr ocr({ocr::Found("O")});
  // The page holds only white space and isn't flagged. The background call leaves the scripted
  // answer unused, so the interactive call after it still gets the O.
  EXPECT_EQ(join({{" \n", false}}, kBackground, &ocr), " \n|page_count=1|ocr_rev=1");
  EXPECT_EQ(join({{" \n", false}}, kInteractive, &ocr), " \n\nO|page_count=1|ocr_rev=1");
}

TEST(Pdf, RecognitionHasLimits) {
  const Pages pages(5, {"", true});
  PdfOptions options = kBackground;
  // Two of five flagged pages are recognised and the other three are counted as skipped.
  options.ocr_max_pages = 2;
  ScriptedOcr ocr({ocr::Found("1"), ocr::Found("2")});
  EXPECT_EQ(join(pages, options, &ocr), "1\n2|page_count=5|ocr_rev=1|ocr_pages_skipped=3");

  // No time at all means no page at all: the script is used up by now, and a further request would
  // throw.
  options.ocr_time_limit = Duration{0, 0};
  EXPECT_EQ(join(pages, options, &ocr), "|page_count=5|ocr_rev=1|ocr_pages_skipped=5");
  // Without a recogniser, ocr_rev is 0 and no skipped pages are reported, although all five are
  // flagged.
  EXPECT_EQ(join(pages, options, nullptr), "|page_count=5|ocr_rev=0");

  // The largest number of seconds must not wrap round into a short limit; the page limit is what
  // stops this run, after two pages.
  options.ocr_time_limit = Duration{~std::uint64_t{0}, 0};
  ScriptedOcr patient({ocr::Found("1"), ocr::Found("2")});
  EXPECT_EQ(join(pages, options, &patient), "1\n2|page_count=5|ocr_rev=1|ocr_pages_skipped=3");
}

TEST(Pdf, BackgroundWorkPausesForTheBudget) {
  using namespace std::chrono_literals;
  CpuBudget budget;
  budget.charge(600'250ms);  // half a second beyond the burst
  std::string log;
  logging::set_sink([&](const logging::Event& event) { log += log_line(event); });
  ScriptedOcr ocr({ocr::Found("O"), ocr::Found("O")});
  // Interactive work comes first, because an empty log is the proof that it asked for no pause.
  // join takes the budget by value, so both calls are handed the same charged one.
  join({{"", true}}, kInteractive, &ocr, budget);
  EXPECT_EQ(log, "") << "the budget was asked for a pause";
  const auto start = CpuBudget::Clock::now();
  join({{"", true}}, kBackground, &ocr, budget);
  // Only a lower bound is checked, so a slow machine can't fail the test.
  EXPECT_GT(CpuBudget::Clock::now() - start, 200ms);
  // The sink refers to the local log and must be gone before that is.
  logging::set_sink({});
}

TEST(Pdf, PagesKeepTheirOwnTextWhenRecognitionFails) {
  const Pages pages = {{"a", true}, {"b", true}, {"c", true}};
  std::string levels;
  // Keeps the first letter of each level, so WD is a warning followed by a debug line.
  logging::set_sink([&](const logging::Event& event) { levels += logging::name(event.level)[0]; });
  ScriptedOcr damaged({error(Kind::Media), error(Kind::Media), ocr::Found("C")});
  // Two damaged pages don't stop the third from being recognised; they only mark the answer as
  // incomplete.
  EXPECT_EQ(join(pages, kBackground, &damaged), "a\nb\nc\nC|page_count=3|ocr_rev=1|incomplete");
  EXPECT_EQ(levels, "WD");  // one warning is enough
  logging::set_sink({});

  // This failure also leaves its own message in the answer, behind the incomplete mark, and the
  // pages after it are still tried.
  ScriptedOcr failing({ocr::Failed("boom"), ocr::Empty(), ocr::Found("C")});
  EXPECT_EQ(join(pages, kBackground, &failing),
            "a\nb\nc\nC|page_count=3|ocr_rev=1|incomplete|boom");

  PdfOptions options = kBackground;
  options.ocr_max_pages = 1;
  ScriptedOcr closed({});
  closed.opening = error(Kind::Media);
  EXPECT_EQ(join(pages, options, &closed), "a\nb\nc|page_count=3|ocr_rev=1|incomplete");
  // Opening is tried once, not again for each flagged page. The empty script shows that nothing is
  // recognised afterwards.
  EXPECT_EQ(closed.opened, 1);
  // An unsupported file isn't marked as incomplete, unlike the damaged one above.
  closed.opening = error(Kind::UnsupportedMedia);
  EXPECT_EQ(join(pages, options, &closed), "a\nb\nc|page_count=3|ocr_rev=1");
}

TEST(Pdf, SaysThatPagesAreMissing) {
  // Three pages are announced but only one has come; the last field says so, and the answer is
  // incomplete even without a recogniser.
  const auto content = join_pages("a.pdf", {3, {{"a", false}}, true}, kBackground, nullptr);
  EXPECT_TRUE(content->ocr_incomplete);
}

TEST(Pdf, HasNoMoreTextThanAnAnswerMayHold) {
  // The halves alone would fit; the line feed takes them over the limit. Background work gets the
  // text cut to size, while an interactive request is refused.
  const std::string half(kLongestText / 2, 'a');
  const Pages pages = {{half, false}, {half, false}};  // and a line feed between them
  const auto cut = join_pages("a.pdf", {2, pages}, kBackground, nullptr);
  ASSERT_TRUE(cut);
  EXPECT_EQ(cut->text.size(), kLongestText);
  EXPECT_EQ(join(pages, kInteractive, nullptr),
            "Unsupported media: this PDF has more than 16 MB of text");
}

TEST(Pdf, LockedFilesAreNotSupported) {
  // Upper and lower case make no difference to either word; an error with neither of them counts
  // as invalid input.
  EXPECT_EQ(display_text(pdf_error("File is Encrypted")),
            "Unsupported media: PDF cannot be indexed: File is Encrypted");
  EXPECT_EQ(display_text(pdf_error("bad PASSWORD")),
            "Unsupported media: PDF cannot be indexed: bad PASSWORD");
  EXPECT_EQ(display_text(pdf_error("no xref")), "Invalid input: PDF extraction failed: no xref");
}

}  // namespace
}  // namespace docminer
