#include "platform/error.h"

#include <gtest/gtest.h>

#include <cstring>

namespace platform {
namespace {

TEST(Error, HasATextWhateverTheSystemSays) {
  for (int number = 1; number < 134; ++number) {
    EXPECT_NE(error_from(number).message(), "") << strerrorname_np(number);
  }
  EXPECT_EQ(with_os_error({kAccessDenied}), "Access is denied. (os error 5)");
  EXPECT_EQ(with_os_error({54'321}), "os error 54321");
}

}  // namespace
}  // namespace platform
