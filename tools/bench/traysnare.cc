// This process is the shell; a thread of it reads as the launcher does.
#include <dlfcn.h>
#include <sys/eventfd.h>
#include <sys/socket.h>

#include <atomic>
#include <cstring>
#include <thread>

#include "platform/shell.h"
#include "tests/machine.h"
#include "tools/bench/measure.h"
#include "traysnare/ring_name.h"
#include "traysnare/testing/make_ring.h"

namespace {

constexpr std::uint32_t kMessages = 100'000;
constexpr std::size_t kSize = 1000;

const int notifications = eventfd(0, 0);
bool notifies = true;

}  // namespace

namespace shell {

bool is_window(Window) noexcept { return true; }
std::size_t class_name(Window, std::span<char>) noexcept { return 0; }
Icon copy_icon(Icon) noexcept { return 0; }
void destroy_icon(Icon) noexcept {}
void post_message(Window, std::uint32_t) noexcept {
  if (notifies) eventfd_write(notifications, 1);
}
std::intptr_t call_next_hook(int, std::uintptr_t, std::intptr_t) noexcept { return 0; }

}  // namespace shell

namespace {

using Message = std::array<std::byte, kSize>;

void wait_for_messages() {
  eventfd_t count;
  if (notifies) {
    eventfd_read(notifications, &count);
  } else {
    std::this_thread::yield();
  }
}

void send_through_ring(const Message& message, tray::TrayRing& ring, auto hook) {
  const std::jthread launcher([&] {
    Message received;
    for (std::uint32_t count = 0; count < kMessages;) {
      wait_for_messages();
      for (; ring.read_count != std::atomic_ref(ring.write_count).load(); ++count) {
        std::memcpy(&received, &ring.slots[ring.read_count % tray::kSlots].data, kSize);
        std::atomic_ref(ring.read_count).fetch_add(1);
      }
    }
  });
  const shell::CopiedData copied = {1, kSize, message.data()};
  const shell::SentMessage sent = {reinterpret_cast<std::intptr_t>(&copied), 0, 0x4A, 1};
  for (std::uint32_t i = 0; i < kMessages; ++i) {
    while (ring.write_count - std::atomic_ref(ring.read_count).load() == tray::kSlots) {
      std::this_thread::yield();
    }
    hook(0, 1, reinterpret_cast<std::intptr_t>(&sent));
  }
}

void send_through_socket(const Message& message) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_DGRAM, 0, ends) != 0) std::abort();
  {
    const std::jthread launcher([&] {
      Message received;
      for (std::uint32_t i = 0; i < kMessages; ++i) recv(ends[1], &received, kSize, 0);
    });
    for (std::uint32_t i = 0; i < kMessages; ++i) send(ends[0], &message, kSize, 0);
  }
  for (const int end : ends) close(end);
}

}  // namespace

int main() {
  const auto library = canonical(test::finished("traysnare.so"));
  tray::TrayRing& ring = *tray::make_ring(tray::ring_name(library.native()).data());
  ring.host_window = 1;
  const auto hook = reinterpret_cast<std::intptr_t (*)(int, std::uintptr_t, std::intptr_t)>(
      dlsym(dlopen(library.c_str(), RTLD_NOW), "traysnare"));

  Message message = {};
  constexpr std::uint32_t kSignature = 0x34753423;
  std::memcpy(&message, &kSignature, sizeof kSignature);
  fmt::print("traysnare: messages from the shell to the launcher\n");
  const auto measure = [&](std::string_view what) {
    const auto figures = bench::compare([&] { send_through_ring(message, ring, hook); },
                                        [&] { send_through_socket(message); }, 9);
    bench::report(what, figures, "a datagram socket");
  };
  measure(fmt::format("{} messages, each with a notification", kMessages));
  notifies = false;
  measure("the same while the launcher looks by itself");
}
