/*
 * Keeps each running trace as a folder that programs share through the file system. Starting a
 * session fills its folder and returns a descriptor of it; stopping moves the folder out of the
 * way and then deletes it, which whoever holds a descriptor sees by the link count. Flushing and
 * following both bring the trace back to size, by the number that stands first in the settings.
 * Flushing holds the lock of the trace meanwhile, so that nothing is appended between copying and
 * trimming.
 */
#include "platform/trace_session.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

#include <fmt/format.h>

#include "platform/file_watch.h"
#include "platform/files.h"
#include "platform/kernel_events.h"
#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/mapped_file.h"
#include "platform/new_files.h"
#include "platform/old_files.h"
#include "platform/process.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

Result<fs::path> find_session(const std::string& name) {
  fs::path folder = TRY(machine_folder("traces")) / name;
  std::error_code error;
  // An error while looking counts as a missing session too. One that is found can still be stopped
  // before the caller uses the path.
  if (!fs::exists(folder, error)) return failure(kNoSuchSession);
  return folder;
}

Result<void> add_setting(const fs::path& session, const std::string& line) {
  std::ofstream file(session / "settings", std::ios::app);
  // `std::endl` flushes, so a failed write shows here and not unnoticed when the file closes.
  if (!(file << line << std::endl)) return last_failure();
  return {};
}

/// Writes what a session begins with, and opens its folder.
Result<Descriptor> set_up(const fs::path& session, const TraceSettings& settings) {
  // Widened before multiplying: 1,024 buffers of 4,096 KB are 4,294,967,296 bytes, one more than
  // 32 bits can hold. This has to be the first line, since `room_of` reads just the number at the
  // beginning.
  const auto room = std::uint64_t{settings.most_buffers} * settings.buffer_kilobytes * 1024;
  TRY(add_setting(session, std::to_string(room)));
  TRY(add_setting(
      session, fmt::format("{} buffers of {} KB, {} at first, mode {:#x}, flushed every {} ms, "
                           "kernel events {:#x}",
                           settings.most_buffers, settings.buffer_kilobytes, settings.least_buffers,
                           settings.mode, settings.flush_milliseconds, settings.kernel_events)));
  for (const TraceEventKind& kind : settings.with_stacks) {
    TRY(add_setting(session,
                    fmt::format("stacks of {}, opcode {}", kind.provider.text(), kind.opcode)));
  }
  TRY(append_event(session / "events", describe_trace()));
  // Made empty, since a flush opens it whether or not anybody has captured what runs.
  TRY(write_events(session / "running", {}));
  Descriptor folder(open(session.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
  if (!folder) return last_failure();
  return folder;
}

/// How many bytes the buffers of a session hold.
std::uint64_t room_of(const fs::path& session) {
  // Stays 0 if the settings can't be read; a follower then drains the trace whenever it holds
  // anything.
  std::uint64_t bytes = 0;
  std::ifstream(session / "settings") >> bytes;
  return bytes;
}

}  // namespace

Result<void> check_trace_privilege() {
  if (access(TRY(machine_folder("traces")).c_str(), W_OK) != 0) return failure(kPrivilegeNotHeld);
  return {};
}

Result<Descriptor> start_trace_session(const std::string& name, const TraceSettings& settings) {
  const fs::path folder = TRY(machine_folder("traces")) / name;
  // If the name is taken, the call ends here, before the clean-up below could stop the session
  // that has it.
  TRY(make_private_folder(folder));
  auto session = set_up(folder, settings);
  // A session that is half set up would keep its name taken. What stopping it returns is dropped,
  // so that the caller learns the first error.
  if (!session) (void)stop_trace_session(name);
  return session;
}

// Works for any descriptor in a session, as an open file outlives its name: the count falls to 0
// with the deletion, not yet with the renaming. If the status can't be read, the session counts as
// running.
bool has_stopped(const Descriptor& session) {
  struct stat status;
  return fstat(session.number(), &status) == 0 && status.st_nlink == 0;
}

Result<void> enable_trace_provider(const std::string& name, const TraceRequest& request) {
  // Goes behind the earlier lines, so a second request for a provider doesn't replace the first.
  return add_setting(TRY(find_session(name)),
                     fmt::format("provider {}, level {}, keywords {:#x}{}{}",
                                 request.provider.text(), request.level, request.keywords,
                                 request.filter.empty() ? "" : ", only ", request.filter));
}

Result<void> stop_trace_session(const std::string& name) {
  const fs::path folder = TRY(find_session(name));
  // Out of reach first: whoever has an event to append would make the file again meanwhile.
  const fs::path hidden = folder.parent_path() / fmt::format(".{}-{}", name, own_id());
  std::error_code error;
  // What an interrupted stop left under this name would make the renaming fail, as a folder that
  // isn't empty can't be replaced. Nothing being there is no error.
  fs::remove_all(hidden, error);
  if (!error) fs::rename(folder, hidden, error);
  // Somebody else has moved the folder since `find_session` saw it; to the caller that is the same
  // as no session.
  if (error == std::errc::no_such_file_or_directory) return failure(kNoSuchSession);
  if (!error) fs::remove_all(hidden, error);
  if (error) return Failure(error_from(error.value()));
  return {};
}

Result<std::vector<std::string>> trace_sessions() {
  std::vector<std::string> names;
  for (const fs::path& session : TRY(entries_of(TRY(machine_folder("traces"))))) {
    std::string name = session.filename();
    // Names with a dot are sessions that `stop_trace_session` is deleting.
    if (!name.starts_with('.')) names.push_back(std::move(name));
  }
  return names;
}

Result<std::uint32_t> trace_events_lost(const std::string& name) {
  std::uint32_t count = 0;
  std::ifstream(TRY(find_session(name)) / "lost") >> count;
  return count;
}

Result<void> forget_trace_sessions() {
  return remove_old(TRY(machine_folder("traces")), BootClock::now().time_since_epoch(),
                    [](std::string_view) { return true; });
}

Result<void> capture_trace_state(const std::string& name) {
  return write_events(TRY(find_session(name)) / "running", TRY(describe_processes()));
}

Result<void> flush_trace_session(const std::string& name, const fs::path& file,
                                 std::chrono::milliseconds most) {
  const fs::path session = TRY(find_session(name)), trace = session / "events";
  const Descriptor lock = TRY(lock_file(trace, most));  // or reports would be lost meanwhile
  const auto header = TRY(TRY(TraceReader::open(trace)).next());
  // Just the time is taken from the old header. The rest is described anew, so a date that was
  // written under another clock setting doesn't get into the copy.
  const BootClock::time_point start(SystemTicks(header ? header->time : 0));
  TRY(write_events(file, {{describe_trace(start)}}));
  // When older events had to stay out, the trace becomes what the file holds now: the header and
  // the newest events. This has to come before `running` is added, or each flush would leave
  // another list of processes in the trace.
  if (!TRY(add_newest(trace, file, room_of(session)))) {
    TRY(replace_file(trace, TRY(MappedFile::open(file)).bytes()));
  }
  const MappedFile running = TRY(MappedFile::open(session / "running"));
  // Events stand one behind another in a trace, so the bytes of one can be added to another as
  // they are.
  return write_all(TRY(open_to_append(file)), running.bytes());
}

Result<TraceReader> open_trace_session(const std::string& name) {
  return TraceReader::open(TRY(find_session(name)) / "events");
}

Result<void> follow_trace(TraceReader& trace, const Event& stop,
                          const std::function<void(const TraceEvent&)>& show) {
  // Watched before the first look, so that an event which comes between reading and waiting still
  // ends the wait.
  FileWatch watch = TRY(FileWatch::open(path_of(trace.file())));
  std::error_code gone;
  // Looked up once at the beginning, while the folder still has its place; stopping moves it.
  const std::uint64_t room = room_of(fs::read_symlink(path_of(trace.file()), gone).parent_path());
  while (true) {
    // Asked before reading: what was appended up to the stop is still shown in this round. Asked
    // afterwards, events that came between the last read and the stop would be lost.
    const bool is_last_look = has_stopped(trace.file());
    while (const auto event = TRY(trace.next())) show(*event);
    if (is_last_look) return {};
    if (file_size(trace.file()) > room) TRY(trace.drain(show));
    // Fails once `stop` is set, which is how a follower that is called off leaves the loop.
    TRY(watch.wait({.stop = &stop}));
  }
}

}  // namespace platform
