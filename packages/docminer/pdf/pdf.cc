/*
 * Joins the native text of a PDF's pages with the text recognised on those that need it.
 * join_pages hands the pages in order to one PageJoiner, which appends the native text, decides
 * whether recognition is wanted and still allowed, and runs it through the PageOcr. Its counters
 * and flags last from page to page, so a failure to open or a reached limit also holds for later
 * pages, and finish turns them into hints. A page that can't be recognised keeps its native text.
 */
#include "docminer/pdf/pdf.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include <fmt/format.h>

#include "base/trimmed.h"
#include "base/utf8.h"
#include "docminer/isolation/cpu_budget.h"
#include "docminer/protocol/response.h"
#include "log/event.h"

namespace docminer {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Kind = ExtractError::Kind;

constexpr std::string_view kTarget = "semantic_index::extract";

/// The end of a time that starts now; a limit beyond all clocks is none.
std::optional<Clock::time_point> deadline_after(const std::optional<Duration>& limit) {
  // In nanoseconds kFar is 10^18, which fits a signed 64-bit count of at most about 9.2 * 10^18;
  // far larger limits would overflow when added to the clock.
  constexpr std::uint64_t kFar = 1'000'000'000;  // seconds
  if (!limit || limit->seconds > kFar) return std::nullopt;
  return Clock::now() + std::chrono::seconds(limit->seconds) +
         std::chrono::nanoseconds(limit->nanoseconds);
}

class PageJoiner {
 public:
  PageJoiner(const std::filesystem::path& path, const PdfOptions& options, PageOcr* ocr,
             CpuBudget& budget)
      : path_(path),
        options_(options),
        ocr_(ocr),
        budget_(budget),
        deadline_(deadline_after(options.ocr_time_limit)) {}

  // The limits are asked about only for pages that want recognition, so the others use up none of
  // ocr_max_pages. In interactive requests a page of mere blanks wants it too.
  void add(std::uint32_t number, const PdfPageText& page) {
    if (!options_.ocr_only && !page.text.empty()) add_piece(page.text);
    const bool looks_empty = options_.interactive && trimmed(page.text).empty();
    if ((page.needs_ocr || looks_empty) && may_recognise(number)) recognise(number);
  }

  PdfContent finish(const PdfText& text) &&;

 private:
  void add_piece(std::string_view piece) {
    // The flag decides, not whether the text is empty: an empty first piece is still followed by a
    // line break.
    if (has_pieces_) content_.text += '\n';
    has_pieces_ = true;
    content_.text += piece;
  }
  bool may_recognise(std::uint32_t number);
  bool open();
  void recognise(std::uint32_t number);
  void fail(std::uint32_t number, const ExtractError& error);
  /// What can never be recognised isn't missing.
  void note_missing(const ExtractError& error) {
    content_.ocr_incomplete |= error.kind != Kind::UnsupportedMedia;
  }

  const std::filesystem::path& path_;
  const PdfOptions& options_;
  PageOcr* ocr_;
  CpuBudget& budget_;
  std::optional<Clock::time_point> deadline_;
  PdfContent content_;
  bool has_pieces_ = false;
  bool unreadable_ = false;
  std::uint32_t recognised_ = 0;
  std::uint32_t skipped_ = 0;
  bool no_engine_ = false;
  bool warned_ = false;
};

// The order matters for the counts: without a provider, or once opening has failed, a page isn't
// counted as skipped. An attempt counts against the limit even if it fails later: with
// ocr_max_pages 2 and three scanned pages, the third raises skipped_ to 1.
bool PageJoiner::may_recognise(std::uint32_t number) {
  if (!ocr_ || !ocr_->available()) {
    logging::debug(kTarget, "no OCR provider; indexing native text only for image-heavy PDF page",
                   {{"page", number}});
    no_engine_ = true;
    return false;
  }
  if (unreadable_) return false;
  if ((deadline_ && Clock::now() >= *deadline_) || recognised_ >= options_.ocr_max_pages) {
    ++skipped_;
    return false;
  }
  ++recognised_;
  return true;
}

bool PageJoiner::open() {
  const auto opened = ocr_->open();
  if (opened) return true;
  // Makes may_recognise turn down the later pages, so that the failure is met and logged once.
  unreadable_ = true;
  logging::warn(kTarget,
                "failed to open PDF for page rendering; keeping native text for all its pages",
                {{"path", path_}, {"error", logging::Shown(display_text(opened.error()))}});
  note_missing(opened.error());
  return false;
}

void PageJoiner::recognise(std::uint32_t number) {
  // Work that nobody waits for pauses before each page, for 2 seconds at most.
  if (!options_.interactive) {
    std::this_thread::sleep_for(std::min<CpuBudget::Span>(budget_.pause(), 2s));
  }
  if (!open()) return;
  auto status = ocr_->recognise(number);
  if (!status) return fail(number, status.error());
  // ocr::Empty matches neither branch: a page without text adds no piece and leaves the content
  // complete.
  if (auto* found = std::get_if<ocr::Found>(&*status)) {
    add_piece(found->text);
  } else if (auto* failed = std::get_if<ocr::Failed>(&*status)) {
    content_.ocr_incomplete = true;
    content_.ocr_errors.push_back(std::move(failed->message));
  }
}

void PageJoiner::fail(std::uint32_t number, const ExtractError& error) {
  // One warning is enough for a file of a thousand pages.
  logging::write(
      {std::exchange(warned_, true) ? logging::Level::Debug : logging::Level::Warn,
       kTarget,
       "failed to render or OCR PDF page; keeping native text",
       {{"path", path_}, {"page", number}, {"error", logging::Shown(display_text(error))}}});
  note_missing(error);
}

PdfContent PageJoiner::finish(const PdfText& text) && {
  content_.ocr_incomplete |= text.broke_off;
  // "0" is given only if a page wanted recognition and no provider was there; a PDF whose pages
  // all had enough text reports "1" even without one.
  content_.hints = {{"page_count", std::to_string(text.page_count)},
                    {"ocr_rev", no_engine_ ? "0" : "1"}};
  if (skipped_ > 0) {
    logging::info(
        kTarget,
        "PDF reached the OCR page cap; remaining scanned pages keep only their native text",
        {{"path", path_}, {"ocr_pages", recognised_}, {"ocr_pages_skipped", skipped_}});
    content_.hints.emplace_back("ocr_pages_skipped", std::to_string(skipped_));
  }
  return std::move(content_);
}

}  // namespace

Extraction<PdfContent> join_pages(const std::filesystem::path& path, const PdfText& text,
                                  const PdfOptions& options, PageOcr* ocr, CpuBudget& budget) {
  PageJoiner joiner(path, options, ocr, budget);
  for (std::uint32_t number = 0; number < text.pages.size(); ++number) {
    joiner.add(number, text.pages[number]);
  }
  PdfContent content = std::move(joiner).finish(text);
  // An interactive request gets an error instead of a shortened text; the others get the text cut
  // to the limit.
  if (options.interactive && content.text.size() > kLongestText) {
    return failed(Kind::UnsupportedMedia,
                  fmt::format("this PDF has more than {} MB of text", kLongestText >> 20));
  }
  cut_to(content.text, kLongestText);
  return content;
}

}  // namespace docminer
