#include "hostwarden/ignore/ignore_index.h"

#include <utility>

#include "base/trimmed.h"
#include "base/utf8.h"
#include "log/event.h"
#include "platform/files.h"
#include "platform/volumes.h"

namespace hostwarden {
namespace {

constexpr std::string_view kLogTarget = "hostwarden::scanner::ignore_index";
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

}  // namespace

void IgnoreIndex::read(std::string_view file) {
  const auto content = platform::read_file(platform::machine_path(file), room_);
  if (content && is_utf8(*content)) {
    room_ -= content->size();
    return add(file, *content);
  }
  logging::debug(kLogTarget, "Failed to read ignore file",
                 {{"error", logging::Shown(content ? "The text is not UTF-8"
                                                   : platform::with_os_error(content.error()))},
                  {"path", file}});
  if (!content && content.error().code == platform::kFileTooLarge) warn_of_limit(file);
}

void IgnoreIndex::warn_of_limit(std::string_view path) {
  if (std::exchange(is_limited_, true)) return;  // once is enough: anybody can write such files
  logging::warn(kLogTarget, "Too many ignore rules, some don't count", {{"path", path}});
}

void IgnoreIndex::add(std::string_view file, std::string_view content) {
  IgnoreRules& rules = folders_[std::string(file.substr(0, file.rfind('\\')))];
  if (content.starts_with(kByteOrderMark)) content.remove_prefix(kByteOrderMark.size());
  while (!content.empty()) {
    const std::size_t end = std::min(content.find('\n'), content.size());
    std::string_view line = trimmed(content.substr(0, end));
    content.remove_prefix(std::min(end + 1, content.size()));
    if (line.starts_with('#')) continue;
    const bool keeps = line.starts_with('!');
    if (keeps) line.remove_prefix(1);
    rules.add(line, keeps ? IgnoreMatch::Kept : IgnoreMatch::Ignored);
  }
}

IgnoreMatch IgnoreIndex::match(std::string_view path, bool is_folder) {
  if (folders_.empty()) return IgnoreMatch::NoDecision;
  IgnoreQuestion question = {
      .path = path, .name = path.substr(path.rfind('\\') + 1), .is_folder = is_folder};
  std::string_view folder = path;
  for (std::size_t end; (end = folder.rfind('\\')) != folder.npos;) {
    folder = path.substr(0, end);
    if (!question.take_steps(folder.size() / 64)) break;
    const auto rules = folders_.find(folder);
    if (rules == folders_.end()) continue;
    question.path = path.substr(end + 1);
    const IgnoreMatch match = rules->second.match(question);
    if (match != IgnoreMatch::NoDecision) return match;
  }
  if (question.steps_left == 0) warn_of_limit(path);
  return IgnoreMatch::NoDecision;
}

}  // namespace hostwarden
