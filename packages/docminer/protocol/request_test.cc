/*
 * Checks decode_request by turning its result into one line of text and comparing that with the
 * expected one. `read` picks the format by the kind of request that the variant holds, and gives
 * the error's text where decoding failed, so that requests and refusals are compared alike. Rows
 * of a file pair payloads with their lines; unpaired surrogates and the depth of nesting are
 * tested in code.
 */
#include "docminer/protocol/request.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "tests/cases.h"

namespace docminer {
namespace {

/// What was read, on one line, or the error.
std::string read(std::string_view payload) {
  const auto request = decode_request(payload);
  if (!request) return request.error();
  struct {
    std::string operator()(const OcrImageRequest& image) const {
      const OcrOptions& options = image.options;
      return fmt::format("OcrImage {} {}{}{}{}", image.path.native(),
                         options.level == OcrLevel::Fast ? "fast" : "accurate",
                         options.background ? " background" : "",
                         options.allow_cloud_download ? " download" : "",
                         options.skip_undecodable ? " skip" : "");
    }
    std::string operator()(const PdfRequest& pdf) const {
      const PdfOptions& options = pdf.options;
      std::string text =
          fmt::format("Pdf {} {}{}{}", pdf.path.native(), options.ocr_max_pages,
                      options.ocr_only ? " only" : "", options.interactive ? " interactive" : "");
      if (const auto& limit = options.ocr_time_limit) {
        // Padded to nine digits, so that 1 second and 5 nanoseconds read 1.000000005 and not 1.5.
        text += fmt::format(" {}.{:09}", limit->seconds, limit->nanoseconds);
      }
      return text;
    }
    std::string operator()(const DocumentRequest& document) const {
      return fmt::format("Document {}", document.path.native());
    }
  } const line;
  return std::visit(line, *request);
}

TEST(Request, IsReadOrRefusedWithTheReason) {
  for (const auto& row : test::read_cases("docminer/requests.jsonl")) {
    const std::string payload = row[0], expected = row[1];
    const std::string actual = read(payload);
    EXPECT_TRUE(test::matches(expected, actual)) << payload << "\n  " << actual;
  }
  // 55296 is half of a surrogate pair without its other half and stays as three bytes; 55357 and
  // 56832 are a pair and become one character of four bytes. The literal is split because "A"
  // would otherwise count as a digit of \x80.
  EXPECT_EQ(read(R"({"Document":[{"Wide":[55296,65,55357,56832]}]})"),
            "Document \xED\xA0\x80"
            "A\U0001F600");
}

TEST(Request, NestsNoDeeperThan128Levels) {
  const auto nested = [](std::size_t levels) {
    // The two objects around the arrays count too: 126 arrays make 128 levels, 127 are one too
    // many.
    return read(R"({"Document":{"path":{"Text":"a"},"x":)" + std::string(levels, '[') +
                std::string(levels, ']') + "}}");
  };
  EXPECT_EQ(nested(126), "Document a");
  EXPECT_TRUE(nested(127).starts_with("recursion limit exceeded"));
  EXPECT_TRUE(nested(1'000'000).starts_with("recursion limit exceeded"));
}

}  // namespace
}  // namespace docminer
