#include "terminal/core/base/user.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(IsUserName, TakesOnlyWhatNamesAFolderOfItsOwn) {
    // The second byte of the last is a backslash.
    for (const char* name : {"a", "0012ABCD", "a.b", "张三", "乗"}) EXPECT_TRUE(IsUserName(name)) << name;
    for (const char* name : {"", ".", "..", "../x", "a\\b", "a/", "a\n", "a\xD5", "123456789"})
        EXPECT_FALSE(IsUserName(name)) << name;
    EXPECT_FALSE(IsUserName(std::string_view("..\0a", 4)));
}

}  // namespace
}  // namespace terminal
