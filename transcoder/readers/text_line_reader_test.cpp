#include "transcoder/readers/text_line_reader.h"

#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

TEST(TextLineReader, GoodAndDamagedFiles) {
    const std::string names = "S1=代码\r\nS2=a=b\r\n";
    const std::string head = names + "=====\r\n";
    const struct {
        const char* what;
        std::string file;
        Result result;
        // S2 of every record.
        std::string texts = "";
    } cases[] = {
        {"good", head + "1|ab |\r\n2| cd|\r\n", 1, "ab , cd,"},
        {"empty separator, mixed line ends", names + "\n1|ab|\n2|cd|\r\n", 1, "ab,cd,"},
        {"other lengths", head + "\r\n1|ab|\r\n22|cd|\r\n\r\n3|e|\r\n4|gh|\r\n", 1, "ab,gh,"},
        {"last line cut", head + "1|ab|\r\n2|cd|", 1, "ab,"},
        {"column without a bar", head + "1|ab\r\n", 1, ","},
        {"long lines in pieces",
         head + "1|ab|" + std::string(249, ' ') + "2|cd|" + std::string(248, ' ') + "\r\n", 1, "ab,cd,"},
        {"bar as a second byte", head + "\x96||ab|\r\n", 1, "ab,"},
        {"half a character before a bar", head + "\xB9|ab|\r\n", 1, "ab,"},
        {"empty", "", -120},
        {"no separator", names + "1|ab|\r\n", -120},
        {"no dictionary", "===\r\n1|ab|\r\n", -120},
        {"name without sign", "S1\r\n===\r\n1|\r\n", -111},
        {"too many columns", head + "1|2|3|\r\n", -130},
        {"no data", head + "\r\n", -131},
    };
    const platform::TestFolder folder;
    CTextLineReader reader;
    for (const auto& c : cases) {
        platform::ReplaceFile("table.txt", c.file);
        EXPECT_EQ(reader.Open("table.txt"), c.result) << c.what;
        std::string texts;
        for (int i = 0; i < reader.GetRecordCount(); ++i)
            texts.append(reader.GetRow(i).Text(reader.FindField("S2"))) += ',';
        EXPECT_EQ(texts, c.texts) << c.what;
    }
}

}  // namespace
}  // namespace transcoder
