#include "PublicLibrary/DriverData/login_settings.h"

#include <gtest/gtest.h>

namespace driverdata {
namespace {

TEST(LoginSettings, TellWhatWasCutOff) {
    struct Case {
        const char* settings;
        const char* value;
        const char* told;
    };
    const Case cases[] = {
        {"[Login]\r\nUser=ab;c\r\nPassword=ab\r\n", "ab", ""},
        {"Password = ab   ;密码\r\n", "ab", ""},
        {"Password =   ;密码\r\n", "", ""},
        {"Password=ab;cd\r\n", "ab", "Password中分号及其后的文字被当作注释"},
        {"password = ab；cd", "ab", "Password中分号及其后的文字被当作注释"},
        {"Password=12345678", "12345678", ""},
        {"Password=123456789", "123456789", "Password超过8字节,其余不发送"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(DescribeCut(test.settings, "Password", test.value, 8), test.told) << test.settings;
}

}  // namespace
}  // namespace driverdata
