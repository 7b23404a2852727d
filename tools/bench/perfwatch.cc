#include <list>

#include "archive/encode.h"
#include "perfwatch/messages.h"
#include "tests/helper_host.h"
#include "tests/staying_process.h"
#include "tools/bench/measure.h"

int main() {
  using namespace perfwatch;
  const auto request = [](Action action) {
    return archive::encode(Request{action, Kind::Disk}).value();
  };
  constexpr std::size_t kProcesses = 400;  // a desktop has about as many
  std::list<test::StayingProcess> processes;
  while (processes.size() < kProcesses) processes.emplace_back([] {});
  test::HelperHost host("Perfwatch");
  host.ask(request(Action::StartCounting));

  fmt::print("perfwatch: which program uses the disk\n");
  bench::report(fmt::format("a look at {} processes", kProcesses),
                bench::compare([&] { host.ask(request(Action::TakeCounts)); },
                               bench::running("/usr/bin/pidstat", {"-d"}), 25),
                "pidstat -d");
}
