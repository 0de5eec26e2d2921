#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(ErrorCode, EveryResultHasAText) {
    const std::pair<Result, std::string> cases[] = {
        {0, "<MErrorCode>成功返回，没有错误。"},
        {INT32_MAX, "<MErrorCode>成功返回，没有错误。"},
        {Failure(0xA0000001), "<Public>没有足够的内存可以分配"},
        {Failure(0xA0000005), "<MDateTime>无效的时间或日期"},
        {Failure(0xA0000038), "<Public>调用的函数不存在"},
        {Failure(0xA000002D), "<MErrorCode>不能匹配的错误号(-1610612691)，请与软件提供商联系。"},
        {-2, "<MErrorCode>不能匹配的错误号(-2)，请与软件提供商联系。"},
        {platform::kNotFound, "<Windows>" + platform::ErrorText(platform::kNotFound)},
        {MErrorCode::FromSystemError(99999), "<MErrorCode>无法获取Windows错误代码的描述信息(99999)。"},
    };
    for (const auto& [code, text] : cases) EXPECT_EQ(MErrorCode::GetErrorText(code).GetBuffer(), text);
}

}  // namespace
}  // namespace engine
