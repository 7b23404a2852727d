#pragma once

#include <deque>

#include "perfwatch/messages.h"

namespace perfwatch {

/// The programs that processes run, until an answer has room for them.
class ImageQueue {
 public:
  /// A very long path becomes the name of its file.
  void add(ProcessImage image);
  std::vector<ProcessImage> take();

 private:
  std::deque<ProcessImage> images_;
};

}  // namespace perfwatch
