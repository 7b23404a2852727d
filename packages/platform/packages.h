// Application packages: one is installed when its folder, named by its full name, stands in the
// folder of packages.
#pragma once

#include <array>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "platform/file_watch.h"
#include "platform/process.h"

namespace platform {

/// "Kestrix.Kestrix_2.18.1.0_x64__m4tz7qv1bw9xh": name, version, architecture, resource, publisher.
struct PackageName {
  std::string name;
  std::array<std::uint16_t, 4> version;
  std::string architecture;
  std::string resource;  // mostly empty
  std::string publisher;

  static std::optional<PackageName> parse(std::string_view full_name);
  /// "Kestrix.Kestrix_m4tz7qv1bw9xh", the same for all versions. Case means nothing in it.
  std::string family() const { return name + '_' + publisher; }
};

/// The version in a full name; all zeros in a text that is none.
std::array<std::uint16_t, 4> version_of(std::string_view full_name);

/// A program of a package: "Kestrix.Kestrix_m4tz7qv1bw9xh!App".
struct ApplicationId {
  std::string family;
  std::string application;

  static std::optional<ApplicationId> parse(std::string_view text);
};

/// `WindowsApps` in the folder that the variable `ProgramW6432` or `ProgramFiles` names, which is
/// `ProgramFiles` of the machine folder where neither is set.
std::filesystem::path packages_folder();

struct Package {
  std::string full_name;
  std::filesystem::path folder;
};

/// The installed packages of a family, the newest first. None are no error.
Result<std::vector<Package>> installed_packages(std::string_view family);
/// The package that a program belongs to, by where it stands; nothing for others. The path is the
/// system's own and has no links in it.
std::optional<Package> package_of(const std::filesystem::path& program);
/// The same for a running program.
Result<std::optional<Package>> package_of(const Process& process);

/// What `packages/FULLNAME` in the machine folder says; without the file a package is ready.
struct PackageStatus {
  bool deploying = false;
  bool servicing = false;
  bool broken = false;
  bool pending = false;  // an update is registered as soon as nobody runs the package

  bool is_ready() const { return !deploying && !servicing && !broken; }
};
Result<PackageStatus> package_status(std::string_view full_name);

/// A package is replaced by another: progress, and at last the outcome.
struct PackageEvent {
  bool done;
  std::uint32_t code;  // a result code: failures have the top bit set
  std::string source;  // full names
  std::string target;
};

/// The events from now on, from `packages/events` in the machine folder: a line each, such as
/// "done 0x80073CF6 SOURCE TARGET" or "progress 0x00000000 SOURCE TARGET".
class PackageEvents {
 public:
  static Result<PackageEvents> open();
  /// Waits for the next one.
  Result<PackageEvent> next(Patience patience = {});

 private:
  PackageEvents(Descriptor file, FileWatch watch)
      : file_(std::move(file)), watch_(std::move(watch)) {}

  Descriptor file_;
  FileWatch watch_;
  std::string unread_;
};

/// Starts a program of the newest ready package of its family, in the package's folder and a
/// session of its own, and returns the process id. The text becomes its command line. Fails with
/// `kNoSuchApplication` where no package has the program.
Result<pid_t> activate(const ApplicationId& application, std::string_view command_line);
inline constexpr std::uint32_t kNoSuchApplication = 0x80070490;

}  // namespace platform
