// The program as the launcher uses it, on a machine whose processes are real.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <algorithm>

#include <fmt/format.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "base/utf16.h"
#include "platform/child.h"
#include "platform/trace_session.h"
#include "tests/cases.h"
#include "tests/eventually.h"
#include "tests/fast_clock.h"
#include "tests/helper_host.h"
#include "tests/machine.h"
#include "tests/run.h"
#include "tests/staying_process.h"
#include "tracetap/messages.h"
#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono;
using platform::TraceEvent;

// The greatest deadline there is; the helper cuts it down to two days, as EndsAtTheLastDeadline
// shows.
constexpr StartRecording kForLong = {.deadline = ~std::uint64_t{0}};

// std::get throws if the answer is of another type, so a bare ask<Done>(...) is a check as well.
template <class Expected>
Expected ask(test::HelperHost& host, const Request& request) {
  const std::string answer = host.ask(archive::encode(request).value());
  return std::get<Expected>(archive::decode<Response>(answer).value());
}

std::string session_of(std::int64_t launcher, std::string_view kind) {
  return fmt::format("Kestrix-Trace-Production-{}-{}", launcher, kind);
}
// Sorted, so that lists can be compared whatever order the system names them in.
std::vector<std::string> sessions() {
  auto names = platform::trace_sessions().value();
  std::ranges::sort(names);
  return names;
}
// In sorted order, which the comparisons need: 0 is the JavaScript session, 1 the kernel's. This
// process plays the launcher, hence its own id.
const std::vector<std::string> kOurs = {session_of(getpid(), "JavaScript"),
                                        session_of(getpid(), "Kernel")};

TEST(Tracetap, AnswersAsTheTableTells) {
  for (const auto& row : test::read_cases("tracetap/exchanges.jsonl")) {
    SCOPED_TRACE(row["name"]);
    // Machine and helper are new for each row, so no recording or log carries over to the next.
    const test::Machine machine;
    test::HelperHost host("Tracetap");
    host.exchange(row["exchange"]);
    EXPECT_EQ(host.close(), 0);
    host.expect_log(row["log"]);
  }
}

/// What the kernel reports when a thread stops and another goes on, with the first one's stack.
void report_context_switch(const fs::path& trace, std::int64_t time, pid_t process) {
  TraceEvent change = {.provider = kThreadEvents, .opcode = kContextSwitch, .time = time};
  // These 8 bytes are what StackFilter needs to count the switch as one whose stack may go.
  change.add("NewThreadId", std::uint64_t{0});
  TraceEvent stack = {.provider = kStackEvents, .opcode = kStack, .flags = 0x40};
  stack.add("EventTimeStamp", time);
  stack.add("StackProcess", process);
  // A process's first thread has the same id as the process, which makes the pair match what the
  // trace tells of its threads.
  stack.add("StackThread", process);
  // A set top bit makes this an address of the kernel, so the stack has no part in the program.
  stack.add("Stack1", ~std::uint64_t{0});
  for (const TraceEvent& event : {change, stack}) platform::append_event(trace, event).value();
}

TEST(Tracetap, SavesWhatIsNotPrivate) {
  const test::Machine machine;
  // Perl's $0 replaces the command line that the system shows, so the password stands where a
  // trace of processes picks it up.
  const auto program = platform::Child::start(
      {.program = "/usr/bin/perl", .arguments = {"-e", "$0 = 'hunter2'; sleep"}});
  const std::string password = utf16_from_utf8("hunter2");

  test::HelperHost host("Tracetap");
  ask<Done>(host, kForLong);
  ASSERT_EQ(sessions(), kOurs);
  const fs::path traces = machine.folder() / "traces", captures = machine.folder() / "captures";
  machine.write(traces / kOurs[0] / "lost", "70000");
  machine.write(traces / kOurs[1] / "lost", "3");
  // The launcher's own stack has to stay. The one at time 2 belongs to this process's parent,
  // which doesn't descend from the launcher, so it has to go.
  report_context_switch(traces / kOurs[1] / "events", 1, getpid());
  report_context_switch(traces / kOurs[1] / "events", 2, getppid());

  fs::create_directory(captures);
  SaveCapture request = {.directory = captures};
  for (std::uint8_t i = 0; i < 16; ++i) request.id[i] = i;
  // The second and third groups of four bytes are the lost events, lowest byte first: 3 for the
  // kernel, then 0x00011170 = 70000 for JavaScript.
  EXPECT_EQ(test::to_hex(host.ask(archive::encode(Request(request)).value())),
            "020000000300000070110100000000000000000000000000");
  ask<SaveTooSoon>(host, request);
  EXPECT_TRUE(fs::is_empty(machine.folder() / "ProgramFiles"));
  // The raw trace does hold the password. Without this check, its absence from the capture would
  // prove nothing.
  EXPECT_NE(test::content_of(traces / kOurs[1] / "running").find(password), std::string::npos);

  // The folder's name is the request's id in hex, from 00 to 0f.
  const fs::path capture = captures / "000102030405060708090a0b0c0d0e0f";
  for (const char* file : {"kernel.etl.zst", "javascript.etl.zst"}) {
    EXPECT_EQ(test::run("/usr/bin/zstd", {"-dq", capture / file}).exit_code, 0);
  }
  // Searched in both encodings, UTF-16 and plain bytes.
  for (const std::string& text : {password, std::string("hunter2")}) {
    EXPECT_EQ(test::content_of(capture / "kernel.etl").find(text), std::string::npos);
  }
  std::vector<pid_t> stacks;
  bool knows_program = false;
  auto kernel = platform::TraceReader::open(capture / "kernel.etl").value();
  // The header has to come first, since the times of the rest are told by it.
  EXPECT_EQ(kernel.next().value()->provider, kTraceEvents);
  while (const auto event = kernel.next().value()) {
    if (event->provider == kStackEvents) stacks.push_back(*event->number<pid_t>(8));
    if (event->provider != kProcessEvents || event->number<pid_t>(8) != program->id()) continue;
    knows_program = true;
    // Behind the ids, which end at byte 16, only the program's name with its null and two more
    // zero bytes are left.
    EXPECT_EQ(std::string(event->payload.begin() + 16, event->payload.end()),
              std::string("perl\0\0\0", 7));
  }
  EXPECT_EQ(stacks, std::vector{getpid()});
  EXPECT_TRUE(knows_program);

  program->kill(1);
  EXPECT_EQ(host.close(), 0);
  EXPECT_TRUE(sessions().empty());
  host.expect_log({"info: Trace recorder initialized*", "info: Recording for 1*s",
                   "info: Saved a capture (events lost: [3, 70000])",
                   "info: Kestrix closed the RPC pipe, stopping"});
}

TEST(Tracetap, LeavesNothingOfAFailedSave) {
  const test::Machine machine;
  // The id of a request that sets none, so the first row meets a folder that already exists.
  const std::string id(32, '0');
  machine.write("old/" + id + "/keep.txt", "");
  // The first two rows fail before a folder is made. The third fails later, when the greatest
  // since_ms doesn't fit into a date, and the folder made by then has to be removed again.
  const std::tuple<const char*, std::uint64_t, std::string> rows[] = {
      {"old", 0,
       "create capture directory as the host user: Cannot create a file when that file already "
       "exists. (0x800700B7)"},
      {"missing", 0,
       "create capture directory as the host user: The system cannot find the file specified. "
       "(0x80070002)"},
      {"new", ~std::uint64_t{0},
       "sanitize trace and filter activity: number too large to fit in target type"},
  };
  fs::create_directory(machine.folder() / "new");
  test::HelperHost host("Tracetap");
  for (const auto& [folder, since_ms, error] : rows) {
    ask<Done>(host, kForLong);
    // Takes away the messages of the start, so that the warning is what expect_log finds.
    host.take_log();
    const SaveCapture request = {.directory = machine.folder() / folder, .since_ms = since_ms};
    EXPECT_EQ(ask<Failed>(host, request).text, error);
    host.expect_log({"warn: Could not save the capture: " + error});
    EXPECT_TRUE(fs::is_empty(machine.folder() / "ProgramFiles"));
    // A failed save doesn't end the recording.
    EXPECT_TRUE(ask<Status>(host, RecordingStatus{}).deadline);
    // Stopping also ends the wait between saves. Without it the next row would get SaveTooSoon,
    // and ask<Failed> would throw.
    ask<Done>(host, StopRecording{});
  }
  // Cleaning up after the failure must not touch a folder that the helper didn't make.
  EXPECT_TRUE(exists(machine.folder() / "old" / id / "keep.txt"));
  EXPECT_TRUE(fs::is_empty(machine.folder() / "new"));
}

TEST(Tracetap, SavesOnceInTenSeconds) {
  const test::Machine machine;
  // The helper's clock runs four times as fast, so its ten seconds take 2.5 real ones. The 2400 ms
  // below leave a little room.
  const test::FastClock clock(4);
  test::HelperHost host("Tracetap");
  ask<Done>(host, kForLong);
  const auto start = steady_clock::now();
  const Request request = SaveCapture{.directory = "/missing"};
  // A save that fails starts the wait too.
  ask<Failed>(host, request);
  ask<SaveTooSoon>(host, request);
  // Asking again for a recording that already runs doesn't shorten the wait.
  ask<Done>(host, kForLong);
  const std::string too_soon = archive::encode(Response(SaveTooSoon{})).value();
  EXPECT_TRUE(
      test::eventually([&] { return host.ask(archive::encode(request).value()) != too_soon; }));
  EXPECT_GE(steady_clock::now() - start, 2400ms);
}

TEST(Tracetap, EndsAtTheLastDeadline) {
  const test::Machine machine;
  test::HelperHost host("Tracetap");
  const auto now = [] { return floor<seconds>(system_clock::now()).time_since_epoch().count(); };
  const auto deadline = [&] { return ask<Status>(host, RecordingStatus{}).deadline; };
  const auto before = now();
  ask<Done>(host, kForLong);
  constexpr std::int64_t kTwoDays = 2 * 24 * 60 * 60;
  // The helper reads its clock somewhere between `before` and the second now(), so the deadline is
  // checked against both ends.
  EXPECT_GE(deadline(), before + kTwoDays);
  EXPECT_LE(deadline(), now() + kTwoDays);

  const auto soon = static_cast<std::uint64_t>(now()) + 3;
  // A new request replaces the deadline, even with an earlier one.
  ask<Done>(host, StartRecording{soon});
  // One second before now() was read. A deadline in the past is refused and leaves the one in
  // force as it is.
  ask<Failed>(host, StartRecording{soon - 4});
  EXPECT_EQ(deadline(), soon);
  EXPECT_EQ(sessions(), kOurs);
  EXPECT_TRUE(test::eventually([] { return sessions().empty(); }));
  EXPECT_GE(now(), soon);
  // No deadline means that nothing is being recorded.
  EXPECT_EQ(deadline(), std::nullopt);
  // Two days are 172,800 seconds; the pattern also allows for a second that has passed by then.
  host.expect_log({"info: Trace recorder initialized*", "info: Recording for 17*s",
                   "info: Reached the recording deadline"});
}

TEST(Tracetap, StopsSessionsThatOthersLeft) {
  const test::Machine machine;
  const std::string prefix = "Kestrix-Trace-Production-", gone = "999999999";
  // These have to survive: a launcher that still runs, ids that are no number, empty or 2^32 and
  // so too large for 32 bits, and a prefix in other letters.
  std::vector<std::string> staying = {session_of(getppid(), "Kernel"), prefix + "x-Kernel",
                                      prefix + "-Kernel", prefix + "4294967296-Kernel",
                                      "kestrix-trace-production-" + gone};
  // A plus sign or a missing kind doesn't hide the process id, so both count as orphans.
  const std::vector<std::string> orphans = {prefix + "+" + gone + "-Kernel", prefix + gone};
  for (const auto& names : {staying, orphans}) {
    for (const std::string& name : names) platform::start_trace_session(name, {}).value();
  }
  const fs::path left = machine.folder() / "traces" / kOurs[0] / "left";
  {
    test::HelperHost killed("Tracetap");
    ask<Done>(killed, kForLong);
    // SIGKILL gives the helper no chance to stop its sessions. Their launcher, this process, lives
    // on, so they are no orphans and have to be found by their names.
    kill(killed.helper(), SIGKILL);
    machine.write(left, "");
  }
  test::HelperHost host("Tracetap");
  ask<Done>(host, kForLong);
  // The file lay in the old session's folder. That it is gone shows that the session was stopped
  // and started anew, not taken over.
  EXPECT_FALSE(exists(left));
  staying.insert(staying.end(), kOurs.begin(), kOurs.end());
  std::ranges::sort(staying);
  EXPECT_EQ(sessions(), staying);
}

TEST(Tracetap, StartsAnewWhatOthersStopped) {
  const test::Machine machine;
  test::HelperHost host("Tracetap");
  ask<Done>(host, kForLong);
  // Losing one of the two is enough to end the recording. The kernel's still runs, and the next
  // start has to replace it as well.
  platform::stop_trace_session(kOurs[0]).value();
  EXPECT_FALSE(ask<Status>(host, RecordingStatus{}).deadline);
  ask<Done>(host, kForLong);
  EXPECT_EQ(sessions(), kOurs);
}

TEST(Tracetap, NeedsAThread) {
  const test::Machine machine;
  rlimit before;
  getrlimit(RLIMIT_STACK, &before);
  const rlimit endless = {rlim_t{1} << 47, before.rlim_max};  // more than there are addresses
  // The helper inherits the limit, which sets the default size of a thread's stack, so its first
  // thread can't be created. The old limit returns right after the start to spare this process and
  // later tests.
  setrlimit(RLIMIT_STACK, &endless);
  test::HelperHost host("Tracetap");
  setrlimit(RLIMIT_STACK, &before);
  EXPECT_EQ(host.close(), 101);
  host.expect_log(
      {"error: Fatal error: No more threads can be created in the system. (0x800700A4)"});
}

TEST(Tracetap, LeavesTheSessionsOfItsSuccessor) {
  const test::Machine machine;
  test::HelperHost busy("Tracetap");
  ask<Done>(busy, kForLong);
  test::HelperHost successor("Tracetap");
  ask<Done>(successor, kForLong);
  // The successor has stopped the sessions of `busy` and started others under the same names.
  // Closing `busy` must not stop those by name.
  EXPECT_EQ(busy.close(), 0);
  EXPECT_EQ(sessions(), kOurs);
}

TEST(Tracetap, LeavesNothingWhenTheLauncherIsKilled) {
  const test::Machine machine;
  {
    const test::StayingProcess launcher([] {
      // Static, so that the host outlives the function and the helper is still recording when its
      // launcher is killed.
      static test::HelperHost host("Tracetap");
      ask<Done>(host, kForLong);
    });
    // Only counted, because kOurs holds the id of this process and not that of the launcher here.
    EXPECT_EQ(sessions().size(), 2);
  }
  // Nobody closes the helper in an orderly way, so it has to notice the end of its launcher by
  // itself, which takes a moment.
  EXPECT_TRUE(test::eventually([] { return sessions().empty(); }));
}

}  // namespace
}  // namespace tracetap
