#include "platform/packages.h"

#include <fcntl.h>

#include <algorithm>
#include <fstream>
#include <ranges>

#include "base/ignoring_case.h"
#include "base/parse_unsigned.h"
#include "platform/child.h"
#include "platform/command_line.h"
#include "platform/files.h"
#include "platform/machine_folder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

std::vector<std::string> split(std::string_view text, char separator) {
  std::vector<std::string> parts;
  for (const auto part : text | std::views::split(separator)) {
    parts.emplace_back(part.begin(), part.end());
  }
  return parts;
}

bool is_identifier(std::string_view text, std::size_t least, std::size_t most) {
  return text.size() >= least && text.size() <= most && std::ranges::all_of(text, [](char c) {
           return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
                  c == '.' || c == '-';
         });
}

/// The program that the file `applications` in a package's folder names.
fs::path program_of(const Package& package, std::string_view application) {
  std::ifstream file(package.folder / "applications");
  std::string name, program;
  while (file >> name && std::getline(file >> std::ws, program)) {
    if (equal_ignoring_case(name, application)) return package.folder / program;
  }
  return {};
}

/// The first is the system's own answer; a program may stand in any.
std::vector<fs::path> packages_folders() {
  std::vector<fs::path> folders;
  for (const char* variable : {"ProgramW6432", "ProgramFiles"}) {
    const char* const folder = std::getenv(variable);
    if (folder && *folder) folders.push_back(fs::path(folder) / "WindowsApps");
  }
  if (folders.empty()) folders.push_back(machine_folder() / "ProgramFiles" / "WindowsApps");
  return folders;
}

}  // namespace

std::optional<PackageName> PackageName::parse(std::string_view full_name) {
  const auto parts = split(full_name, '_');
  if (parts.size() != 5) return std::nullopt;
  PackageName name = {parts[0], {}, parts[2], parts[3], parts[4]};
  const auto numbers = split(parts[1], '.');
  if (numbers.size() != name.version.size()) return std::nullopt;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    const auto number = parse_unsigned<std::uint16_t>(numbers[i]);
    if (!number) return std::nullopt;
    name.version[i] = *number;
  }
  constexpr std::string_view kArchitectures[] = {"x64", "x86", "arm", "arm64", "neutral"};
  if (!is_identifier(name.name, 3, 50) || !is_identifier(name.resource, 0, 30) ||
      !is_identifier(name.publisher, 13, 13) ||
      std::ranges::none_of(kArchitectures, [&](auto known) {
        return equal_ignoring_case(known, name.architecture);
      })) {
    return std::nullopt;
  }
  return name;
}

std::array<std::uint16_t, 4> version_of(std::string_view full_name) {
  const auto name = PackageName::parse(full_name);
  return name ? name->version : std::array<std::uint16_t, 4>();
}

std::optional<ApplicationId> ApplicationId::parse(std::string_view text) {
  const auto parts = split(text, '!');
  if (parts.size() != 2 || !is_identifier(parts[1], 1, 64)) return std::nullopt;
  const auto family = split(parts[0], '_');
  if (family.size() != 2 || !is_identifier(family[0], 3, 50) || !is_identifier(family[1], 13, 13)) {
    return std::nullopt;
  }
  return ApplicationId{parts[0], parts[1]};
}

fs::path packages_folder() { return packages_folders().front(); }

Result<std::vector<Package>> installed_packages(std::string_view family) {
  std::vector<Package> packages;
  const auto folders = entries_of(packages_folder());
  if (!folders && folders.error().code != kFileNotFound) return Failure(folders.error());
  for (const fs::path& folder : folders.value_or(Paths())) {
    const std::string full_name = folder.filename();
    const auto name = PackageName::parse(full_name);
    if (name && equal_ignoring_case(name->family(), family))
      packages.push_back({full_name, folder});
  }
  std::ranges::stable_sort(packages, std::ranges::greater(),
                           [](const Package& package) { return version_of(package.full_name); });
  return packages;
}

std::optional<Package> package_of(const fs::path& program) {
  for (const fs::path& place : packages_folders()) {
    std::error_code error;
    const fs::path folder = fs::canonical(place, error);
    const fs::path below = error ? fs::path() : program.lexically_relative(folder);
    if (below.empty() || !PackageName::parse(below.begin()->native())) continue;
    return Package{*below.begin(), folder / *below.begin()};
  }
  return std::nullopt;
}

Result<std::optional<Package>> package_of(const Process& process) {
  return package_of(TRY(image_of(process)).path);
}

Result<PackageStatus> package_status(std::string_view full_name) {
  std::error_code error;
  const fs::path path = machine_folder() / "packages" / full_name;
  if (!fs::exists(path, error)) {
    return error ? Result<PackageStatus>(Failure(error_from(error.value()))) : PackageStatus{};
  }
  std::ifstream file(path);
  if (!file) return last_failure();
  constexpr std::pair<std::string_view, bool PackageStatus::*> kWords[] = {
      {"deploying", &PackageStatus::deploying},
      {"servicing", &PackageStatus::servicing},
      {"broken", &PackageStatus::broken},
      {"pending", &PackageStatus::pending},
  };
  PackageStatus status;
  for (std::string word; file >> word;) {
    for (const auto& [name, flag] : kWords) {
      if (word == name) status.*flag = true;
    }
  }
  return status;
}

Result<PackageEvents> PackageEvents::open() {
  const fs::path path = TRY(machine_folder("packages")) / "events";
  Descriptor file(::open(path.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0644));
  if (!file || lseek(file.number(), 0, SEEK_END) < 0) return last_failure();
  return PackageEvents(std::move(file), TRY(FileWatch::open(path)));
}

Result<PackageEvent> PackageEvents::next(Patience patience) {
  while (true) {
    if (const std::size_t end = unread_.find('\n'); end != std::string::npos) {
      const auto fields = split(std::string_view(unread_).substr(0, end), ' ');
      unread_.erase(0, end + 1);
      if (fields.size() != 4) continue;
      const auto code = static_cast<std::uint32_t>(std::strtoll(fields[1].c_str(), nullptr, 0));
      return PackageEvent{fields[0] == "done", code, fields[2], fields[3]};
    }
    char buffer[4096];
    const std::size_t size = TRY(read_some(file_, buffer, sizeof buffer));
    unread_.append(buffer, size);
    if (size == 0) TRY(watch_.wait(patience));
  }
}

Result<pid_t> activate(const ApplicationId& application, std::string_view command_line) {
  for (const Package& package : TRY(installed_packages(application.family))) {
    const fs::path program = program_of(package, application.application);
    if (program.empty() || !TRY(package_status(package.full_name)).is_ready()) continue;
    return TRY(Child::start({.program = program,
                             .arguments = split_command_line(command_line),
                             .folder = package.folder,
                             .new_session = true}))
        .id();
  }
  return failure(kNoSuchApplication);
}

}  // namespace platform
