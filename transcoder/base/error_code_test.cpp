/*
 * Pins the texts for own, system and application errors, including the fallbacks for codes without
 * one.
 */
#include "transcoder/base/error_code.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/errors.h"

namespace transcoder {
namespace {

TEST(ErrorCode, TextsNameTheClassOfAnOwnCode) {
    EXPECT_EQ(MErrorCode::GetErrorText(kSubstringNotFound), "[MString]没有匹配的子串");
    EXPECT_EQ(MErrorCode::GetErrorText(kIniBadState), "[MIniFile]解析INI文件发生错误[无效的内部状态]");
    // This code has no entry in the table, so its distance from 0xA0000000 is shown: 0x14 is 20.
    EXPECT_EQ(MErrorCode::GetErrorText(kInvalidTime),
              "[MErrorCode]无法获取自定义错误代码的描述信息，ERR：20");
}

TEST(ErrorCode, TextsOfSystemErrorsAreTheSystems) {
    EXPECT_EQ(MErrorCode::GetErrorText(platform::kNotFound), std::strerror(ENOENT));
    // A number for which the system has no text; it is shown without the failure bit.
    EXPECT_EQ(MErrorCode::GetErrorText(0x80000000 | 123456),
              "[MErrorCode]无法获取Windows错误代码的描述信息，ERR：123456");
}

// Covers the last number of several families and the one past the end: 0xB6000035 has a text,
// 0xB6000036 none. 0xB1 is a family without texts, 0xF6 is 0xB6 with bit 30 set, and 0xB8 and 0xAF
// lie just outside the range.
TEST(ErrorCode, ApplicationErrorsHaveFamilies) {
    const struct {
        uint32_t code;
        const char* text;
    } cases[] = {
        {0xB0000001, "请求-内存分配失败"},
        {0xB2000008, "配置-校验日期文件错误"},
        {0xB4000004, "推送-启动线程失败"},
        {0xB500000A, "驱动码表映射失败"},
        {0xB6000035, "向上级请财经错误"},
        {0xB7000001, "启动主控线程失败"},
        {0xB6000000, "未知错误"},
        {0xB6000036, "未知错误"},
        {0xB1000001, "未知错误"},
        {0xF6000001, "未知错误"},
        {0xB8000001, "不知道的错误"},
        {0xAF000001, "不知道的错误"},
        {1, "不知道的错误"},
    };
    for (const auto& [code, text] : cases) EXPECT_STREQ(GetAppErrorText(code), text) << std::hex << code;
}

}  // namespace
}  // namespace transcoder
