#include "terminal/core/base/system_info_file.h"

#include <gtest/gtest.h>

#include "common/datatree/mdx_info.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

std::optional<SystemInfo> ReadWritten(uint16_t port, size_t length) {
    const common::MdxInfo info{.date = 20240305, .broadcastPort = port};
    PutFile("..\\..\\sysdata\\realtime\\mdxinfo.dat", common::RecordText(info).substr(0, length));
    return ReadMdxInfo();
}

TEST(SystemInfoFile, IsThereOnceItHoldsThePort) {
    const TestRoot root;
    EXPECT_FALSE(ReadMdxInfo());
    EXPECT_FALSE(ReadWritten(0x5000, 17));
    EXPECT_EQ(ReadWritten(0x5000, 18).value().date, 20240305);
}

TEST(SystemInfoFile, ReplacesAPortOutOfRange) {
    const TestRoot root;
    for (const auto& [written, read] : {std::pair{0x3FFF, 0x4000}, {0x7FFF, 0x7FFF}, {0x8000, 0x4000}})
        EXPECT_EQ(ReadWritten(written, sizeof(common::MdxInfo)).value().broadcastPort, read);
}

}  // namespace
}  // namespace terminal
