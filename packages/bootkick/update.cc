#include "bootkick/update.h"

#include <fmt/format.h>

#include "bootkick/log_file.h"
#include "platform/accounts.h"
#include "platform/packages.h"
#include "platform/thread.h"

namespace bootkick {
namespace {

using namespace std::chrono_literals;

constexpr auto kParentLimit = 300s;
constexpr int kPasses = 300;
constexpr auto kPause = 2s;

/// Hears what the system tells about a package, from the moment this is made.
class Listener {
 public:
  explicit Listener(const std::string& package) : package_(package) {
    if (const auto started = start(); !started) {
      log_update(fmt::format("listener-failed={}; checking package status instead",
                             code_text(started.error().result_code())));
    }
  }
  ~Listener() { stop_.set(); }

  /// Waits that long for the end of the update.
  bool hears_completion(std::chrono::milliseconds time) const {
    return !platform::sleep_unless(completed_, time);
  }

 private:
  platform::Result<void> start() {
    auto events = TRY(platform::PackageEvents::open());
    thread_ = TRY(
        platform::start_thread([this, events = std::move(events)]() mutable { listen(events); }));
    return {};
  }

  void listen(platform::PackageEvents& events) {
    while (true) {
      const auto event = events.next({.stop = &stop_});
      if (!event && event.error().code != platform::kAborted) {
        log_update(fmt::format("callback-failed={}", code_text(event.error().result_code())));
      }
      if (!event) return;
      hear(*event);
    }
  }

  /// That the package could not be replaced is only logged: the system may try again.
  void hear(const platform::PackageEvent& event) {
    if (!event.done) return;
    const bool has_failed = event.code & 0x80000000;
    if (!has_failed && event.source == package_) completed_.set();
    if (has_failed && (event.source == package_ || event.target == package_)) {
      log_update(fmt::format("deployment-failed={} source={} target={}; continuing to wait",
                             code_text(event.code), event.source, event.target));
    }
  }

  const std::string package_;
  platform::Event stop_, completed_;
  std::jthread thread_;
};

/// Logs a failure unless it is the same as the last one.
class FailureLog {
 public:
  explicit FailureLog(std::string_view name) : name_(name) {}

  void tell(const platform::Error& error) {
    if (last_ == error) return;
    last_ = error;
    log_update(fmt::format("{}={}", name_, code_text(error.result_code())));
  }

 private:
  std::string_view name_;
  std::optional<platform::Error> last_;
};

ParentOutcome wait_for_parent(std::uint32_t id) {
  const auto parent = platform::Process::open(static_cast<pid_t>(id));
  // A shell that starts this program as its last command becomes it.
  if (!parent || parent->id() == platform::own_id()) return ParentOutcome::AlreadyGone;
  // Another program may have got the id of a parent that ended early.
  const auto started = parent->start_time();
  if (!started || *started > platform::own_start_time()) return ParentOutcome::AlreadyGone;
  return parent->wait({.time = kParentLimit}) ? ParentOutcome::Exited : ParentOutcome::Timeout;
}

/// A newer version that is ready to run.
platform::Result<std::optional<std::string>> newer_package(const std::string& package,
                                                           const std::string& family) {
  const auto version = platform::version_of(package);
  for (const platform::Package& found : TRY(platform::installed_packages(family))) {
    if (platform::version_of(found.full_name) <= version) continue;
    if (TRY(platform::package_status(found.full_name)).is_ready()) return found.full_name;
  }
  return std::nullopt;
}

/// Whether the update waits for the package's programs to end, and none of this user is left.
platform::Result<bool> is_registration_free(const std::string& package) {
  if (!TRY(platform::package_status(package)).pending) return false;
  for (const platform::Process& process : TRY(platform::processes_of(platform::own_user()))) {
    const auto its_package = platform::package_of(process);
    if (its_package && *its_package && (*its_package)->full_name == package) return false;
  }
  return true;
}

DeploymentOutcome wait_for_deployment(const std::string& package, const std::string& family,
                                      const Listener& listener) {
  FailureLog status_failures("status-query-failed");
  FailureLog registration_failures("registration-query-failed");
  for (int pass = 0; pass < kPasses; ++pass) {
    if (listener.hears_completion(pass == 0 ? 0s : kPause)) return CompletedByEvent();
    if (const auto found = newer_package(package, family); !found) {
      status_failures.tell(found.error());
    } else if (*found) {
      return CompletedByStatus(**found);
    }
    if (const auto is_free = is_registration_free(package); !is_free) {
      registration_failures.tell(is_free.error());
    } else if (*is_free) {
      return PendingRegistration();
    }
  }
  return listener.hears_completion(kPause) ? DeploymentOutcome(CompletedByEvent()) : NotCompleted();
}

}  // namespace

WaitReport wait_for_update(const Update& update, const std::string& application) {
  // Before the parent ends, or an update that completes meanwhile would be missed.
  const Listener listener(update.package);
  WaitReport report = {.parent = wait_for_parent(update.parent), .deployment = std::nullopt};
  const auto id = platform::ApplicationId::parse(application);
  if (report.parent != ParentOutcome::Timeout && id) {
    report.deployment = wait_for_deployment(update.package, id->family, listener);
  }
  return report;
}

}  // namespace bootkick
