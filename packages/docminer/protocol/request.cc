/*
 * Decodes one JSON request into the variant that the worker acts on. Records are described as
 * lists of parts, each a name with a function that reads the value straight into its target;
 * read_record and read_alternative walk the input and call these functions. Both also accept short
 * forms: an array in place of an object, a bare name in place of an object with one member. Their
 * errors carry the type and field names of the format.
 */
#include "docminer/protocol/request.h"

#include <algorithm>
#include <limits>
#include <vector>

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <unicode/utf16.h>

#include "base/utf8.h"

namespace docminer {
namespace {

constexpr std::uint64_t kNanosecondsInSecond = 1'000'000'000;

/// A member of a record; also an alternative, where exactly one must be given.
struct Part {
  std::string_view name;
  JsonReader::Element read;
  // Applies to the object form only; an array must hold a value for each part.
  bool optional = false;
};
using Parts = std::vector<Part>;

/// "`a` or `b`", "one of `a`, `b`, `c`"
std::string listed(const Parts& parts) {
  std::vector<std::string> names;
  for (const Part& part : parts) names.push_back(fmt::format("`{}`", part.name));
  if (names.size() == 2) return fmt::format("{}", fmt::join(names, " or "));
  return fmt::format("one of {}", fmt::join(names, ", "));
}

// The name and length only go into messages, such as: invalid length 3, expected struct PdfOptions
// with 4 elements.
struct RecordRules {
  std::string_view name;
  std::string_view length = "";  // " with 2 elements"
  bool unknown_members = true;   // are stepped over
};

/// An object, or an array of the members' values in their order.
Decoded<void> read_record(JsonReader& json, const RecordRules& rules, const Parts& parts) {
  if (json.peek() == '[') {
    std::size_t count = 0;
    TRY(json.array(rules.name, [&] {
      // The count rises before the part is read and picks the reader by position. A value too many
      // fails here, too few are noticed below.
      return count < parts.size() ? parts[count++].read() : json.fail("trailing characters");
    }));
    if (count == parts.size()) return {};
    return json.fail(
        fmt::format("invalid length {}, expected {}{}", count, rules.name, rules.length));
  }

  std::vector<bool> given(parts.size());
  TRY(json.object(rules.name, [&](const std::string& name) -> Decoded<void> {
    // A name that isn't found gives the index behind the last part.
    const std::size_t at = std::ranges::find(parts, name, &Part::name) - parts.begin();
    if (at == parts.size()) {
      if (rules.unknown_members) return json.skip();
      return json.fail(fmt::format("unknown field `{}`, expected {}", name, listed(parts)));
    }
    // Fails before the second value is read, so it can't replace the first.
    if (given[at]) return json.fail(fmt::format("duplicate field `{}`", name));
    given[at] = true;
    return parts[at].read();
  }));
  // Goes by the order of the parts, so the first one missing there is the one reported.
  for (std::size_t at = 0; at < parts.size(); ++at) {
    if (!given[at] && !parts[at].optional) {
      return json.fail(fmt::format("missing field `{}`", parts[at].name));
    }
  }
  return {};
}

/// An object with one member that names one of the alternatives. `content` says what belongs to a
/// name; where nothing does, the name may stand alone, and its member holds null.
Decoded<void> read_alternative(JsonReader& json, std::string_view content, const Parts& parts) {
  // The pointer leads into the caller's parts, which outlive this call.
  const auto find = [&](const std::string& name) -> Decoded<const Part*> {
    const auto part = std::ranges::find(parts, name, &Part::name);
    if (part != parts.end()) return &*part;
    return json.fail(fmt::format("unknown variant `{}`, expected {}", name, listed(parts)));
  };
  if (json.peek() == '"') {
    const Part* const part = TRY(find(TRY(json.text())));
    if (content.empty()) return part->read();
    // The name is known but stands without its content, as in "Text" with no string to go with it.
    return json.fail(fmt::format("invalid type: unit variant, expected {}", content));
  }
  bool found = false;
  TRY(json.object("enum", [&](const std::string& name) -> Decoded<void> {
    // A second member is refused even if it repeats the first, so just one reader runs.
    if (found) return json.fail("expected `}`");
    found = true;
    const Part* const part = TRY(find(name));
    // The null is consumed here, because the readers of such alternatives read nothing themselves.
    if (content.empty() && !json.null()) return json.fail_type("null");
    return part->read();
  }));
  // An empty object names no alternative.
  return found ? Decoded<void>() : json.fail("expected value");
}

// Makes a reader that stores its result in the target. It keeps a reference, so the target must
// outlive it, and a failed read leaves the target as it was.
template <class T, class Read>
JsonReader::Element into(T& target, Read read) {
  return [&target, read]() -> Decoded<void> {
    target = TRY(read());
    return {};
  };
}

JsonReader::Element into(bool& target, JsonReader& json) {
  return into(target, [&json] { return json.boolean(); });
}

/// The units may be no valid UTF-16: what is unpaired stays in the path.
Decoded<std::filesystem::path> read_wide_path(JsonReader& json) {
  std::u16string units;
  TRY(json.array("a sequence", [&]() -> Decoded<void> {
    // The limit of 0xFFFF keeps the cast from losing bits.
    units += static_cast<char16_t>(TRY(json.number(0xFFFF, "u16")));
    return {};
  }));
  std::string path;
  for (std::size_t at = 0; at < units.size();) {
    UChar32 character;
    // Joins a pair into one character and moves past both units: 0xD83D, 0xDE00 become U+1F600. An
    // unpaired unit comes out as it is.
    U16_NEXT(units, at, units.size(), character);
    append_character(path, character);
  }
  return path;
}

Decoded<std::filesystem::path> read_path(JsonReader& json) {
  std::filesystem::path path;
  // Takes {"Text": "a"} or {"Wide": [97]} for the same path.
  TRY(read_alternative(json, "newtype variant",
                       {{"Text", into(path, [&] { return json.text(); })},
                        {"Wide", into(path, [&] { return read_wide_path(json); })}}));
  return path;
}

Decoded<OcrLevel> read_level(JsonReader& json) {
  OcrLevel level = OcrLevel::Fast;
  const auto chosen = [&](OcrLevel value) {
    // The name alone is the value, so this reader consumes no input and just stores the level.
    // Both "Fast" and {"Fast": null} end up here.
    return into(level, [=] { return Decoded<OcrLevel>(value); });
  };
  TRY(read_alternative(
      json, "", {{"Fast", chosen(OcrLevel::Fast)}, {"Accurate", chosen(OcrLevel::Accurate)}}));
  return level;
}

Decoded<OcrOptions> read_ocr_options(JsonReader& json) {
  OcrOptions options{};
  // The order of the parts is part of the format, since the array form has no names: changing it
  // would swap values without an error.
  TRY(read_record(json, {"struct OcrOptions", " with 4 elements"},
                  {{"level", into(options.level, [&] { return read_level(json); })},
                   {"background", into(options.background, json)},
                   {"allow_cloud_download", into(options.allow_cloud_download, json)},
                   {"skip_undecodable", into(options.skip_undecodable, json)}}));
  return options;
}

Decoded<std::optional<Duration>> read_time_limit(JsonReader& json) {
  // Null means no limit.
  if (json.null()) return std::nullopt;
  std::uint64_t seconds = 0, nanoseconds = 0;
  constexpr std::uint64_t kMost = std::numeric_limits<std::uint64_t>::max();
  // Here an unknown member is an error, unlike in the other records.
  TRY(read_record(json, {.name = "struct Duration", .unknown_members = false},
                  {{"secs", into(seconds, [&] { return json.number(kMost, "u64"); })},
                   {"nanos", into(nanoseconds, [&] { return json.number(0xFFFFFFFF, "u32"); })}}));
  const std::uint64_t carried = nanoseconds / kNanosecondsInSecond;
  // Compared by subtraction, because the sum could wrap. Nanoseconds may exceed a second:
  // 2,500,000,000 carry 2 seconds and leave 500,000,000.
  if (seconds > kMost - carried) return json.fail("overflow deserializing Duration");
  return Duration{seconds + carried,
                  static_cast<std::uint32_t>(nanoseconds % kNanosecondsInSecond)};
}

Decoded<PdfOptions> read_pdf_options(JsonReader& json) {
  PdfOptions options{};
  // Only ocr_time_limit may be missing from the object, which then leaves it without a value. The
  // page limit is checked against 32 bits before it is stored.
  TRY(read_record(json, {"struct PdfOptions", " with 4 elements"},
                  {{"ocr_only", into(options.ocr_only, json)},
                   {"ocr_max_pages",
                    into(options.ocr_max_pages, [&] { return json.number(0xFFFFFFFF, "u32"); })},
                   {"ocr_time_limit",
                    into(options.ocr_time_limit, [&] { return read_time_limit(json); }), true},
                   {"interactive", into(options.interactive, json)}}));
  return options;
}

}  // namespace

Decoded<Request> decode_request(std::string_view payload) {
  JsonReader json(payload);
  Request request;
  const auto path = [&](std::filesystem::path& target) -> Part {
    return {"path", into(target, [&] { return read_path(json); })};
  };
  const auto ocr_image = [&]() -> Decoded<void> {
    // The alternative must exist before its parts are listed, as they refer to its fields. A later
    // emplace would invalidate them, but read_alternative runs only one of the three readers.
    auto& image = request.emplace<OcrImageRequest>();
    return read_record(json, {"struct variant Request::OcrImage", " with 2 elements"},
                       {path(image.path),
                        {"options", into(image.options, [&] { return read_ocr_options(json); })}});
  };
  const auto pdf = [&]() -> Decoded<void> {
    auto& pdf = request.emplace<PdfRequest>();
    return read_record(
        json, {"struct variant Request::Pdf", " with 2 elements"},
        {path(pdf.path), {"options", into(pdf.options, [&] { return read_pdf_options(json); })}});
  };
  const auto document = [&]() -> Decoded<void> {
    return read_record(json, {"struct variant Request::Document", " with 1 element"},
                       {path(request.emplace<DocumentRequest>().path)});
  };
  TRY(read_alternative(json, "struct variant",
                       {{"OcrImage", ocr_image}, {"Pdf", pdf}, {"Document", document}}));
  // Anything but white space behind the request makes all of it invalid.
  TRY(json.end());
  return request;
}

}  // namespace docminer
