// What a client asks of the scanner, and what it gets back: one request, then an `Entry` for each
// file and an `End`. Each is one message of the pipe and one archive.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

namespace hostwarden {

/// Of requests and answers.
inline constexpr std::size_t kLongestScanMessage = 4096;

struct Config {
  // Only files whose paths begin so; all, if there are none.
  std::set<std::string> search_paths = {};
  std::set<std::string> blocked_search_paths = {};
  bool include_hidden_files = false;
  bool respect_ignore_files = false;
  std::vector<std::string> exclude_patterns = {};
  std::uint32_t volume_parallelism = 0;  // volumes read at a time, at least one

  /// "Config { search_paths: {"C:\\"}, blocked_search_paths: {}, ... }"
  std::string debug_text() const;

  static constexpr std::tuple kFields{&Config::search_paths,         &Config::blocked_search_paths,
                                      &Config::include_hidden_files, &Config::respect_ignore_files,
                                      &Config::exclude_patterns,     &Config::volume_parallelism};
};

/// Reads the volumes anew.
struct Scan {
  Config config;
  static constexpr std::tuple kFields{&Scan::config};
};
/// Brings what is known of the volumes up to date. Ignore files don't count here.
struct Refresh {
  Config config;
  static constexpr std::tuple kFields{&Refresh::config};
};
using ScanRequest = std::variant<Scan, Refresh>;

struct ScanEntry {
  std::string_view name;
  std::string_view path;  // `\\.\C:\work\a.txt`
  bool is_dir = false;
  // Never sent.
  std::optional<std::uint64_t> reserved_1 = std::nullopt;
  std::optional<std::uint64_t> reserved_2 = std::nullopt;
  std::optional<std::uint64_t> reserved_3 = std::nullopt;

  static constexpr std::tuple kFields{&ScanEntry::name,       &ScanEntry::path,
                                      &ScanEntry::is_dir,     &ScanEntry::reserved_1,
                                      &ScanEntry::reserved_2, &ScanEntry::reserved_3};
};
struct Entry {
  ScanEntry file;
  static constexpr std::tuple kFields{&Entry::file};
};
struct End {};
using ScanMessage = std::variant<Entry, End>;

}  // namespace hostwarden
