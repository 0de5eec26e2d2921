#include "transcoder/app/engine/mdx_info.h"

#include <gmock/gmock.h>

#include "common/datatree/mdx_info.h"
#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

using testing::HasSubstr;

constexpr const char* kPath = "sysdata\\realtime\\mdxinfo.dat";

class MdxInfoTest : public testing::Test {
protected:
    MdxInfoTest() { platform::CreateFolders(platform::FolderPart(kPath)); }

    int WriteAndReadDate() {
        file_.Write();
        return RecordOf<common::MdxInfo>(ReadWhole(kPath), 0).date;
    }

    const platform::TestFolder folder_;
    const TestLogs logs_;
    TestHost host_;
    MdxInfoFile file_{host_, 0x4123};
};

TEST_F(MdxInfoTest, ThePortOfTheOperationFileCountsWithinItsRange) {
    EXPECT_EQ(GetBroadcastPort(), 0x4000);
    const std::pair<const char*, int> cases[] = {
        {"\x01\x41", 0x4101}, {"\xFF\x4F", 0x4FFF}, {"\x01\x50", 0x4000},
        {"\xFF\x3F", 0x4000}, {"\x41", 0x4000},
    };
    for (const auto& [bytes, port] : cases) {
        PutFile("cfg\\rukopra.cfg", std::string(11, 'A') + bytes);
        EXPECT_EQ(GetBroadcastPort(), port);
    }
}

TEST_F(MdxInfoTest, TakesThePlaceOfWhateverWasThere) {
    PutFile("sysdata\\realtime\\MDXINFO.DAT", std::string(100, 'x'));
    file_.Write();
    EXPECT_EQ(common::ToHex(common::BytesOf(ReadWhole("sysdata\\realtime\\MDXINFO.DAT"))),
              "5A454C564F52494E04650000B1D734012341" + std::string(28, '0'));
}

TEST_F(MdxInfoTest, TheDateIsTheMarketsElseThatOfShanghaisFilesElseTodays) {
    const auto putInfo = [](int32_t date) {
        PutFile("sysdata\\realtime\\Shase\\rukinfo.sha", common::RecordText(date));
    };
    EXPECT_EQ(WriteAndReadDate(), 20240305);
    putInfo(20249999);
    EXPECT_EQ(WriteAndReadDate(), 20240305);
    putInfo(20240301);
    EXPECT_EQ(WriteAndReadDate(), 20240301);
    host_.state.tradingClock = common::SecondsOf({2024, 3, 4, 0, 30, 0});
    EXPECT_EQ(WriteAndReadDate(), 20240304);
}

TEST_F(MdxInfoTest, AFailedWriteLeavesTheOldFileAndIsOwed) {
    PutFile(kPath, "old");
    EXPECT_FALSE(file_.IsDue(true));
    {
        const FileSizeLimit fullDisk(16);
        file_.Write();
        for (int attempt = 0; attempt < 2; ++attempt) {
            EXPECT_FALSE(file_.IsDue(true));
            platform::Sleep(10000);
            EXPECT_TRUE(file_.IsDue(false));
            file_.WriteOwed();
        }
    }
    EXPECT_EQ(ReadWhole(kPath), "old");
    EXPECT_EQ(host_.texts.size(), 3u);
    platform::Sleep(10000);
    file_.WriteOwed();
    EXPECT_EQ(ReadWhole(kPath).size(), sizeof(common::MdxInfo));
    platform::Sleep(10000);
    EXPECT_FALSE(file_.IsDue(true));
}

TEST_F(MdxInfoTest, ADeletedFileWaitsTwoMinutesForTheMarkets) {
    file_.Write();
    const uint64_t start = platform::TickMillis();
    EXPECT_TRUE(file_.Delete());
    EXPECT_FALSE(file_.Exists());
    EXPECT_FALSE(file_.Delete());
    EXPECT_EQ(platform::TickMillis(), start) << "not for a file that is gone";
    EXPECT_EQ(logs_.Errors(), "");

    EXPECT_TRUE(file_.IsDue(true));
    EXPECT_FALSE(file_.IsDue(false));
    platform::Sleep(120000);
    EXPECT_TRUE(file_.IsDue(false));
    file_.WriteOwed();
    EXPECT_TRUE(file_.Exists());
}

TEST_F(MdxInfoTest, BothGiveUpAfterTenAttemptsAndSaySo) {
    platform::CreateFolder(kPath);
    for (const auto& [operation, text] :
         {std::pair<void (*)(MdxInfoFile&), const char*>{[](MdxInfoFile& file) { file.Write(); }, "写文件["},
          {[](MdxInfoFile& file) { file.Delete(); }, "删除文件["}}) {
        const uint64_t start = platform::TickMillis();
        operation(file_);
        EXPECT_EQ(platform::TickMillis() - start, 9 * 200u);
        EXPECT_THAT(logs_.Errors(), HasSubstr(text));
    }
}

}  // namespace
}  // namespace transcoder
