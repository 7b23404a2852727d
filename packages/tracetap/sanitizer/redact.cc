/*
 * Rewrites the payload of an event property by property, so that texts are cut to what the rules
 * allow and user identifiers are blanked. `redact(TraceEvent&)` first sorts out events to refuse
 * or to pass untouched, then walks the properties and hands each value to the function for its
 * type. Whatever has an unknown shape makes the whole event fail instead of being copied. Sizes
 * are updated along with the bytes, since the properties describe how the payload is laid out.
 */
#include "tracetap/sanitizer/redact.h"

#include <algorithm>

#include "base/utf16.h"
#include "tracetap/sanitizer/event_kinds.h"
#include "tracetap/sanitizer/names.h"

namespace tracetap {
namespace {

using platform::TraceEvent, platform::TraceProperty;

// Flags of properties.
constexpr std::uint16_t kStructure = 1;
constexpr std::uint16_t kSizeElsewhere = 2 | 4;

constexpr std::uint16_t kUserItem = 2;

std::string everything(std::string_view text) { return std::string(text); }

/// What is kept of texts; nothing of others. The first rule that fits holds.
struct Rule {
  std::string_view property;
  std::string (*keep)(std::string_view);
  std::optional<TraceProvider> provider = std::nullopt;  // whose events it is for; none for all
};
// Order matters: the rule for method names from JavaScript must stand before the general one,
// which would keep the script's folders.
constexpr Rule kRules[] = {
    {"MethodName", function_name, kJavaScriptEvents},
    {"MethodName", everything},
    {"MethodNamespace", everything},
    {"MethodSignature", everything},
    {"PackageFullName", everything},
    {"ApplicationId", everything},
    {"FullyQualifiedAssemblyName", everything},
    {"ImageFileName", file_name},
    {"FileName", file_name},
    {"ModuleILPath", file_name},
    {"ModuleNativePath", file_name},
    {"LogFileNameString", file_name},
    {"NativePdbBuildPath", file_name},
    {"ManagedPdbBuildPath", file_name},
    {"Url", script_name},
};

// Names must match exactly, including case. A rule without a provider takes the event's own and so
// fits it. A text that no rule names becomes empty.
std::string keep(const TraceProvider& provider, std::string_view property, std::string_view text) {
  for (const Rule& rule : kRules) {
    if (rule.property == property && rule.provider.value_or(provider) == provider) {
      return rule.keep(text);
    }
  }
  return "";
}

// Keeps the terminator, so an emptied text still takes 2 bytes. None if the terminator is missing
// or the text can't be converted.
std::optional<std::string> redact_utf16(const TraceProvider& provider, std::string_view name,
                                        std::string_view bytes) {
  // Goes in steps of two, because a single zero byte is half of many ordinary characters, such as
  // "A".
  std::size_t end = 0;
  while (end + 2 <= bytes.size() && (bytes[end] != 0 || bytes[end + 1] != 0)) end += 2;
  const auto text = utf8_from_utf16(bytes.substr(0, end));
  if (end + 2 > bytes.size() || !text) return std::nullopt;
  return utf16_from_utf8(keep(provider, name, *text)) + std::string(2, '\0');
}

std::optional<std::string> redact_ansi(std::string_view name, std::string_view bytes) {
  const std::size_t end = bytes.find('\0');
  if (end == bytes.npos) return std::nullopt;
  return (name == "ImageFileName" ? file_name(bytes.substr(0, end)) : "") + '\0';
}

/// The new value of a property; none where it isn't known what it may hold.
std::optional<std::string> redact(const TraceProvider& provider, const TraceProperty& property,
                                  std::string_view value) {
  const bool is_text =
      property.type == platform::kUtf16Text || property.type == platform::kAnsiText;
  if (property.flags & kStructure) return std::nullopt;
  // The size of such a text can't be relied on here, or it is not a single text.
  if (is_text && (property.flags & kSizeElsewhere || property.count != 1)) return std::nullopt;
  switch (property.type) {
    case platform::kUtf16Text:
      return redact_utf16(provider, property.name, value);
    case platform::kAnsiText:
      return redact_ansi(property.name, value);
    case platform::kSid: {
      std::string nobody(12, '\0');  // S-1-0-0
      // The revision and the number of sub-authorities, both 1; the authority and the one
      // sub-authority stay 0. That makes 2 + 6 + 4 = 12 bytes.
      nobody[0] = nobody[1] = 1;
      return nobody;
    }
    case platform::kUserSid:
      return std::string(4, '\0');
    case 308:  // a size
      return std::string(value);
    default:
      // Types 3 to 21 are copied as they are; one that is neither among them nor handled above
      // refuses the event.
      if (property.type < 3 || property.type > 21) return std::nullopt;
      return std::string(value);
  }
}

// Providers not named here have their payload passed on unread, so a new kind of event with texts
// in it must be added.
bool may_be_private(const TraceEvent& event) {
  if (event.provider == kThreadEvents) return is_about_life(event) || event.opcode == kThreadName;
  if (event.provider == kTraceEvents) return event.opcode == kTraceHeader;
  return event.provider == kImageEvents || event.provider == kProcessEvents ||
         event.provider == kJavaScriptEvents || event.provider == kRuntimeEvents ||
         event.provider == kRundownEvents;
}

}  // namespace

// On false the event may be half rewritten, with its payload cut short, so the caller has to drop
// it.
bool redact(TraceEvent& event) {
  if (std::ranges::count(event.items, kUserItem, &platform::TraceItem::type) > 0) return false;
  if (!may_be_private(event)) return true;

  // `rest` points into this buffer, so it has to live until the end of the function.
  const std::vector<std::uint8_t> old = std::move(event.payload);
  std::string_view rest(reinterpret_cast<const char*>(old.data()), old.size());
  event.payload.clear();
  for (TraceProperty& property : event.properties) {
    if (property.size > rest.size()) return false;
    const auto value = redact(event.provider, property, rest.substr(0, property.size));
    if (!value) return false;
    rest.remove_prefix(property.size);
    // The new size may differ: "C:\x\tool.exe" takes 28 bytes with its terminator, and "tool.exe"
    // takes 18.
    property.size = static_cast<std::uint32_t>(value->size());
    event.payload.insert(event.payload.end(), value->begin(), value->end());
  }
  // Bytes behind the last property aren't copied. For the life of threads they may hold anything;
  // elsewhere they must be zero, or the event has more in it than its properties tell.
  const bool may_have_more = event.provider == kThreadEvents && is_about_life(event);
  if (!may_have_more && rest.find_first_not_of('\0') != rest.npos) return false;
  return true;
}

}  // namespace tracetap
