/*
 * Decides which stacks of a kernel trace are kept. ProcessScan first goes through the trace and
 * works out which threads belong to programs outside the launcher's family. StackFilter then takes
 * the events in order: it notes switches, samples and ready threads by their time, and judges a
 * later stack by the note that its time leads to. Where something is unclear, the stack is kept.
 */
#include "tracetap/sanitizer/stack_filter.h"

#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {

using platform::TraceEvent;

constexpr std::size_t kMostEvents = 1 << 17;  // that are looked through

void ProcessScan::add(const TraceEvent& event) {
  if (!is_about_life(event) || event.version < 2) return;
  const bool is_process = event.provider == kProcessEvents && event.flags & platform::k64BitEvent;
  if (!is_process && event.provider != kThreadEvents) return;
  // A process event has an 8-byte key before its own id and its parent's; a thread event begins
  // with the process id, then the thread's.
  const std::size_t at = is_process ? 8 : 0;
  const auto first = event.number<std::uint32_t>(at), second = event.number<std::uint32_t>(at + 4);
  // Past the limit nothing more is stored, which bounds the memory, but the count goes on to tell
  // foreign_threads that the picture is incomplete.
  if (!first || !second || ++event_count_ > kMostEvents) return;
  if (is_process) {
    children_[*second].push_back(*first);
  } else if (const auto [owner, is_new] = owners_.try_emplace(*second, *first);
             owner->second != *first) {
    owner->second = 0;
  }
}

std::optional<Threads> ProcessScan::foreign_threads(std::uint32_t launcher) const {
  if (event_count_ > kMostEvents) return std::nullopt;
  std::unordered_set<std::uint32_t> foreign;
  for (const auto& [parent, children] : children_) foreign.insert(children.begin(), children.end());
  if (!foreign.contains(launcher)) return std::nullopt;

  std::vector<std::uint32_t> family = {launcher};
  foreign.erase(launcher);
  // Reused ids can make a circle of parents. The walk still ends, because a child is followed only
  // when it is erased, which happens once.
  while (!family.empty()) {
    const auto children = children_.find(family.back());
    family.pop_back();
    if (children == children_.end()) continue;
    for (const std::uint32_t child : children->second) {
      if (foreign.erase(child) > 0) family.push_back(child);
    }
  }

  constexpr std::uint32_t kSystem = 4;  // the kernel's own process
  Threads threads;
  for (const auto& [thread, process] : owners_) {
    if (process > kSystem && foreign.contains(process)) threads.emplace(thread, process);
  }
  return threads;
}

bool StackFilter::keeps(const TraceEvent& event) {
  if (event.provider == kStackEvents && event.opcode == kStack) return keeps_stack(event);
  if (event.provider == kSampleEvents && event.opcode == kCpuSample) remember(event, false);
  if (event.provider == kThreadEvents && event.opcode == kContextSwitch) {
    remember(event, event.payload.size() >= 8);
  }
  if (event.provider == kThreadEvents && event.opcode == kReadyThread) {
    const auto thread = event.number<std::uint32_t>(0);
    remember(event, thread && foreign_.contains(*thread));
  }
  return true;
}

void StackFilter::remember(const TraceEvent& event, bool drops_stack) {
  // The old time is read before the slot is overwritten: a second switch at 5000 finds 5000 there
  // and clears drops_stack.
  Moment& same = moment(event.time);
  // Of two events at one time, nobody can tell whose the stack is.
  same = {event.time, event.processor, drops_stack && same.time != event.time};
}

bool StackFilter::keeps_stack(const TraceEvent& event) {
  constexpr std::size_t kAddresses = 16;
  const std::vector<std::uint8_t>& payload = event.payload;
  // Time, process and thread take 16 bytes, then come addresses of 8. The reads below rely on this
  // check.
  if (!(event.flags & platform::k64BitEvent) || payload.size() < kAddresses + 8 ||
      payload.size() % 8 != 0) {
    return true;
  }
  const auto time = *event.number<std::int64_t>(0);
  const auto process = *event.number<std::uint32_t>(8), thread = *event.number<std::uint32_t>(12);
  const auto owner = foreign_.find(thread);
  if (owner == foreign_.end() || owner->second != process) return true;

  const Moment& cause = moment(time);
  const bool is_wanted =
      !(cause.drops_stack && cause.time == time && cause.processor == event.processor);
  // Addresses of the kernel begin with a set bit, in their last byte.
  const bool leaves_kernel = payload[kAddresses + 7] < 0x80 || payload.back() < 0x80;
  // The erase stands first so that the mark goes even if the stack is wanted anyway; one mark lets
  // one later part through.
  if (leaves_kernel) return unfinished_.erase(thread) > 0 || is_wanted;
  if (is_wanted) unfinished_.insert(thread);
  return is_wanted;
}

}  // namespace tracetap
