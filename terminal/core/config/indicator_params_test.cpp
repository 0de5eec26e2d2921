#include "terminal/core/config/indicator_params.h"

#include "terminal/core/config/test_config_files.h"

namespace terminal {
namespace {

using IndicatorParamsTest = ConfigFilesTest;

TEST_F(IndicatorParamsTest, AreReadFromTheFirstUpToTheLimitOrTheCount) {
    EXPECT_FALSE(ReadIndicatorParams());
    const std::string path = BuildSystemFilePath(SystemFile::kIndicatorParams);
    PutFile(path,
            "Count=3 ; lines\r\n均线, 99, 0, 10, 5\r\n\r\nMACD 快线,60,1,15,8\r\n一二三四五六七八九十, "
            "9\r\n多余,1,1,1,1");
    EXPECT_THAT(*ReadIndicatorParams(1, 2), ElementsAre(FieldsAre("MACD 快线", 60, 1, 15, 8)));
    EXPECT_THAT(*ReadIndicatorParams(2, 9), ElementsAre(FieldsAre("一二三四五六七八九", 9, 0, 0, 0)));

    PutFile(path, "Count=100\n" + Repeated("线,9,1,5,2\n", 100));
    EXPECT_THAT(*ReadIndicatorParams(), SizeIs(83));
    PutFile(path, "Count=100\n线,9,1,5,2\n");
    EXPECT_THAT(*ReadIndicatorParams(), SizeIs(1));
}

TEST(IndicatorParamTable, GivesNoWordToTwoIndicators) {
    std::vector<int> owners(kIndicatorParamCount);
    for (const auto& [first, count] : kIndicatorParamTable)
        for (int word = first; word < first + count; ++word) ++owners.at(word);
    for (int word = 0; word < kIndicatorParamCount; ++word)
        EXPECT_EQ(owners[word], word >= 66 && word <= 69 ? 0 : 1) << word;
}

}  // namespace
}  // namespace terminal
