#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

/// Bytes that wait for somebody, up to a fixed number. The system can have the memory back, while
/// `malloc` would keep it for the thread that once had it.
class Backlog {
 public:
  /// Throws `std::system_error` where there is no memory.
  explicit Backlog(std::size_t most);
  Backlog(const Backlog&) = delete;
  ~Backlog();

  void append(std::string_view bytes);
  std::string_view bytes() const { return {memory_, size_}; }
  void clear() { size_ = 0; }
  /// Clears, and gives the memory back until it is needed again.
  void release();

 private:
  std::size_t most_;
  char* memory_;
  std::size_t size_ = 0;
};

}  // namespace platform
