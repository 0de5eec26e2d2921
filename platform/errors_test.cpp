#include "platform/errors.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(ErrorsTest, DescribesSystemErrorsWithAndWithoutTheTopBit) {
    EXPECT_EQ(ErrorText(kNotFound), "No such file or directory");
    EXPECT_EQ(ErrorText(ENOENT), "No such file or directory");
    EXPECT_EQ(ErrorText(SystemError(99999)), "");
}

}  // namespace
}  // namespace platform
