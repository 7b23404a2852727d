/*
 * Checks what `redact` does to single events built in memory. One test reads whole payloads from a
 * file of cases, one feeds single texts through the naming rules, and one looks at the items
 * attached to an event. Refusal and rewriting are both covered, and the text cases also compare
 * the sizes of the properties.
 */
#include "tracetap/sanitizer/redact.h"

#include <gtest/gtest.h>

#include <map>

#include "base/utf16.h"
#include "tests/cases.h"
#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {
namespace {

// The providers by the names that the case file uses; `at` throws for others.
const std::map<std::string, TraceProvider> kProviders = {
    {"Image", kImageEvents}, {"Process", kProcessEvents}, {"Thread", kThreadEvents}};

// A row gives a payload in hex and what should become of it, where null means that the event must
// be refused.
TEST(Redact, TakesOutWhatIsPrivate) {
  for (const auto& row : test::read_cases("tracetap/private_events.jsonl")) {
    SCOPED_TRACE(row["name"]);
    platform::TraceEvent event = {.provider = kProviders.at(row["provider"]),
                                  .opcode = row["opcode"]};
    // A property is a list of name, type and size, with the flags as an optional fourth entry.
    for (const auto& property : row["properties"]) {
      event.properties.push_back(
          {.name = property[0],
           .type = property[1],
           .flags = property.size() > 3 ? property[3].get<std::uint16_t>() : std::uint16_t{0},
           .size = property[2]});
    }
    const std::string payload = test::from_hex(row["payload"].get<std::string>());
    event.payload.assign(payload.begin(), payload.end());
    ASSERT_EQ(redact(event), !row["expected"].is_null());
    // The payload of a refused event isn't specified, so it isn't compared.
    if (row["expected"].is_null()) continue;
    EXPECT_EQ(
        test::to_hex({reinterpret_cast<const char*>(event.payload.data()), event.payload.size()}),
        row["expected"]);
  }
}

// The provider is JavaScript's in each row, so "MethodName" goes through `function_name` and not
// through the rule that keeps everything.
TEST(Redact, KeepsOfTextsWhatTellsNothingOfPeople) {
  const std::tuple<const char*, const char*, const char*> rows[] = {
      {"FileName", "\\Device\\HarddiskVolume3\\Users\\ann\\secret\\tool.exe", "tool.exe"},
      {"FileName", "C:\\Users\\ann #1\\C# tool.exe", "C# tool.exe"},
      {"FileName", "C:\\dir\\", ""},
      {"filename", "C:\\x.exe", ""},
      {"Url", "https://h/a/b/app.js?token=/x#y", "app.js"},
      {"Url", "file:///C:/Users/ann/main.js", "main.js"},
      {"Url", "data:text/javascript,alert(1)", ""},
      {"Url", "data:/x/ann", ""},
      {"Url", "abcd", "abcd"},
      {"Url", "https://h/a#/b/c", "a"},
      {"Url", "HTTPS://h/a;b/c.js;id=x", "c.js"},
      {"Url", "https://h/%2Fhome%5cann%2fa.js", "a.js"},
      {"Url", "https://ann:secret@h?x", ""},
      {"Url", "C:\\Users\\ann\\main.js", "main.js"},
      {"Url", "DATA:text/html,ann", ""},
      {"Url", "mailto:a/ann@h", ""},
      {"Url", "node:fs", "node:fs"},
      {"Url", "node:internal/url", "url"},
      {"Url", "blob:https://h/5a1c", "5a1c"},
      {"CommandLine", "tool --password x", ""},
      {"MethodName", "a/b?c", "a/b?c"},
      {"MethodName", "JS:~a/b c d/e app.js:1:20", "JS:~a/b c d/e app.js:1:20"},
      {"MethodName", "JS:*get x /home/ann b/#1;2.js:1:20", "JS:*get x #1;2.js:1:20"},
      {"MethodName", "JS:*x C:\\Users\\Ann B\\a.js:1:20", "JS:*x a.js:1:20"},
      {"MethodName", "JS:*x node:internal/url:1:20", "JS:*x node:internal/url:1:20"},
      {"MethodName", "JS:*x https://h/a.js?id=x7:1:20", "JS:*x a.js:1:20"},
      {"MethodName", "JS:*x data:,ann:1:20", "JS:*x :1:20"},
      {"PackageFullName", "Äpp_1.0.0.0_x64__0123456789abc", "Äpp_1.0.0.0_x64__0123456789abc"},
  };
  for (const auto& [name, text, kept] : rows) {
    // `expected` is copied before a property is added, so the two differ just in the text.
    platform::TraceEvent event = {.provider = kJavaScriptEvents}, expected = event;
    event.add(name, platform::kUtf16Text, utf16_from_utf8(std::string(text) + '\0'));
    expected.add(name, platform::kUtf16Text, utf16_from_utf8(std::string(kept) + '\0'));
    ASSERT_TRUE(redact(event)) << text;
    EXPECT_EQ(event.payload, expected.payload) << text;
    // The size has to follow the shortened text, or a reader would look for the next property in
    // the wrong place.
    EXPECT_EQ(event.properties[0].size, expected.properties[0].size) << text;
  }
}

// Disk events pass without a look at their payload, so the outcome here hangs on the items alone:
// type 1 is let through, type 2 is not.
TEST(Redact, RefusesEventsThatNameTheirUser) {
  platform::TraceEvent event = {.provider = kDiskEvents, .items = {{.type = 1, .data = {}}}};
  EXPECT_TRUE(redact(event));
  event.items.push_back({.type = 2, .data = {1, 1}});
  EXPECT_FALSE(redact(event));
}

}  // namespace
}  // namespace tracetap
