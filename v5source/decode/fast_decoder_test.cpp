#include "v5source/decode/fast_decoder.h"

#include <gtest/gtest.h>

#include "v5source/decode/test_templates.h"

namespace v5 {
namespace {

using Block = std::vector<uint8_t>;

// Writes down what it is told.
class ToldFields : public FastHandler {
public:
    void OnBegin(uint32_t templateId) override { told += common::Format("%u{", templateId); }
    void OnValue(uint32_t fieldId, const FastValue& value, int precision) override {
        told += common::Format(" %u=", fieldId);
        if (precision) told += common::Format("%d digits ", precision);
        if (value.IsAbsent())
            told += '-';
        else if (value.GetText().empty())
            told += std::to_string(value.GetNumber());
        else
            told += value.GetText();
    }
    void OnBytes(common::Bytes content) override { told += " " + common::ToHex(content); }
    void OnEnd() override { told += " }"; }

    std::string told;
};

struct FastBlocks : testing::Test {
    // A template's number is one byte in a block: 81h for the first.
    void Load(const std::vector<std::string>& fieldsOfTemplates) {
        std::string text = "<templates>";
        for (size_t i = 0; i < fieldsOfTemplates.size(); ++i)
            text += common::Format("<template id='%zu'>%s</template>", i + 1, fieldsOfTemplates[i].c_str());
        ASSERT_EQ(templates.Load(text + "</templates>"), engine::kSuccess);
    }

    // The bytes of whole messages stand in front.
    std::string Decode(const Block& block, uint32_t expected = 1) {
        ToldFields fields;
        const size_t whole = decoder.Decode(block, expected, fields);
        return std::to_string(whole) + ": " + fields.told;
    }

    TestTemplates templates;
    FastDecoder decoder{templates.reader};
};

std::string Repeat(std::string_view text, int count) {
    std::string repeated;
    while (count-- > 0) repeated += text;
    return repeated;
}

TEST_F(FastBlocks, HoldValuesOfEachType) {
    struct Case {
        std::string field;
        Block bytes;
        std::string told;
    };
    const auto textBlock = [](Block length, std::string_view text) {
        length.insert(length.end(), text.begin(), text.end());
        return length;
    };
    const auto asciiBlock = [&](int length) {
        Block block(length, 'a');
        block.back() |= 0x80;
        return block;
    };
    const std::string optional = " presence='optional'", unicode = " charset='unicode'", han = "\xE6\xB7\xB1";
    for (const Case& value : std::vector<Case>{
             {"uInt32", {0x81}, "1"},
             {"uInt32", {0xFF}, "127"},
             {"uInt32", {0x0F, 0x7F, 0x7F, 0x7F, 0xFF}, "4294967295"},
             {"uInt32" + optional, {0x81}, "0"},
             {"uInt32" + optional, {0x80}, "-"},
             {"uInt32" + optional, {0x08, 0x00, 0x00, 0x00, 0x81}, "2147483648"},
             {"int32", {0xFF}, "-1"},
             {"length", {0x3F, 0xFF}, "8191"},
             {"int32" + optional, {0xFB}, "-5"},
             {"int32" + optional, {0x86}, "5"},
             {"int32 precision='2'", {0x86}, "2 digits 6"},
             {"int64", {0x7E, 0x00, 0x00, 0x00, 0x00, 0x80}, "-68719476736"},
             {"uInt64", {0x00, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0x7F, 0xFF}, "9223372036854775807"},
             {"string", {'a', 'b' | 0x80}, "ab"},
             {"string", {0x80}, "0"},
             {"string" + optional, {0x80}, "-"},
             {"string", asciiBlock(128), std::string(127, 'a')},
             {"string" + unicode, textBlock({0x83}, han), "深"},
             {"string" + unicode, {0x80}, "0"},
             {"string" + unicode, textBlock({0xFE}, Repeat(han, 42)), Repeat("深", 42)},
             {"string" + unicode, textBlock({0x01, 0x81}, Repeat(han, 43)), Repeat("深", 43)},
             {"string" + unicode, textBlock({0x01, 0xD2}, Repeat(han, 70)), Repeat("深", 63)},
             {"decimal", {}, "-"},
         }) {
        Load({"<" + value.field + " id='2'/><uInt32 id='3'/>"});
        Block block = {0xC0, 0x81};
        block.insert(block.end(), value.bytes.begin(), value.bytes.end());
        block.push_back(0x87);
        const std::string whole = std::to_string(block.size());
        EXPECT_EQ(Decode(block), whole + ": 1{ 2=" + value.told + " 3=7 }") << value.field;
    }
    Load({"<byteVector id='2'/><uInt32 id='3'/>"});
    EXPECT_EQ(Decode({0xC0, 0x81, 0x82, 0x05, 0x86, 0x87}), "6: 1{ 0586 3=7 }");
}

// Each message begins with its presence map, E0h when the field's value is in it.
TEST_F(FastBlocks, ReferToEarlierMessages) {
    for (const auto& [field, block, told] : std::vector<std::tuple<std::string, Block, std::string>>{
             {"<int32 id='2'><copy value='4'/></int32>",
              {0xC0, 0x81, 0xE0, 0x81, 0x87, 0xC0, 0x81},
              "7: 1{ 2=- }1{ 2=7 }1{ 2=7 }"},
             {"<string id='2' presence='optional'><copy/></string>",
              {0xE0, 0x81, 0xE1, 0xE0, 0x81, 0x80, 0xC0, 0x81},
              "8: 1{ 2=a }1{ 2=- }1{ 2=a }"},
             {"<uInt32 id='2'><increment/></uInt32>",
              {0xC0, 0x81, 0xE0, 0x81, 0x87, 0xC0, 0x81, 0xC0, 0x81},
              "9: 1{ 2=- }1{ 2=7 }1{ 2=8 }1{ 2=9 }"},
             {"<uInt32 id='2'><increment/></uInt32>",
              {0xE0, 0x81, 0x0F, 0x7F, 0x7F, 0x7F, 0xFF, 0xC0, 0x81},
              "9: 1{ 2=4294967295 }1{ 2=0 }"},
             {"<int64 id='2' presence='optional'><delta/></int64>",
              {0xC0, 0x81, 0x80, 0xC0, 0x81, 0x8B, 0xC0, 0x81, 0x86, 0xC0, 0x81, 0x80, 0xC0, 0x81, 0xFE},
              "15: 1{ 2=- }1{ 2=10 }1{ 2=15 }1{ 2=15 }1{ 2=13 }"},
             {"<int32 id='2'><default value='4'/></int32>",
              {0xC0, 0x81, 0xE0, 0x81, 0x87, 0xC0, 0x81},
              "7: 1{ 2=4 }1{ 2=7 }1{ 2=4 }"},
             {"<string id='2'><constant value='x'/></string>", {0xC0, 0x81}, "2: 1{ 2=x }"},
             {"<string id='2' presence='optional'><constant value='x'/></string>",
              {0xC0, 0x81, 0xE0, 0x81},
              "4: 1{ 2=- }1{ 2=x }"},
         }) {
        Load({field});
        for (const char* time : {"first", "again"}) EXPECT_EQ(Decode(block), told) << field << time;
    }
}

TEST_F(FastBlocks, MarkMoreFieldsThanOneByteHolds) {
    Load({Repeat("<uInt32 id='2'><default value='1'/></uInt32>", 70)});
    Block block = {0x40, 0x20, 0, 0, 0, 0, 0, 0, 0x01, 0xFF, 0x81, 0x85, 0x86};
    EXPECT_EQ(Decode(block),
              "13: 1{" + Repeat(" 2=1", 7) + " 2=5" + Repeat(" 2=1", 53) + " 2=6" + Repeat(" 2=1", 8) + " }");
}

TEST_F(FastBlocks, HoldSequences) {
    Load({"<sequence id='2'><uInt32 id='3'/></sequence><uInt32 id='4'/>",
          "<sequence id='2'><uInt32 id='3'><copy/></uInt32><sequence id='5'><string "
          "id='6'/></sequence></sequence>"
          "<uInt32 id='4'/>"});
    EXPECT_EQ(Decode({0xC0, 0x81, 0x83, 0x85, 0x86, 0x87}), "6: 1{ 2=2 3=5 3=6 4=7 }");
    EXPECT_EQ(Decode({0xC0, 0x81, 0x80, 0x87}), "4: 1{ 2=- 4=7 }");
    EXPECT_EQ(Decode({0xC0, 0x82, 0x83, 0xC0, 0x85, 0x83, 0xE1, 0xE2, 0x80, 0x81, 0x87}, 2),
              "11: 2{ 2=2 3=5 5=2 6=a 6=b 3=5 5=0 4=7 }");
}

TEST_F(FastBlocks, EndAtWhatIsDamaged) {
    Load({"<uInt32 id='2'/><string id='3'/>", "<sequence id='2'><uInt32 id='3'/></sequence><uInt32 id='4'/>",
          "<sequence id='2'><uInt32 id='3'><constant value='1'/></uInt32></sequence>", "<byteVector id='2'/>",
          "<string id='2' charset='unicode'/>",
          "<uInt32 id='2'/><uInt32 id='3'><default value='1'/></uInt32>"});
    Block longText(131, 'a');
    std::ranges::copy(Block{0xC0, 0x81, 0x81}, longText.begin());
    longText.push_back(0xE1);
    const Block longMap(17, 0x40);
    for (const auto& [block, told] : std::vector<std::pair<Block, std::string>>{
             {{0xC0, 0x81, 0x85, 0xE1, 0xC0, 0x81, 0x05}, "4: 1{ 2=5 3=a }1{"},
             {{0xC0, 0x81, 0x01, 0x01, 0x01, 0x01, 0x01, 0x81, 0xE1}, "0: 1{"},
             {longText, "0: 1{ 2=1"},
             {longMap, "0: "},
             {{0xC0}, "0: "},
             {{}, "0: "},
             // Elements that aren't there, damaged ones, and such that take no bytes.
             {{0xC0, 0x82, 0x84, 0x85, 0x86}, "0: 2{ 2=3 3=5 3=6"},
             {{0xC0, 0x82, 0x83, 0x01, 0x01, 0x01, 0x01, 0x01, 0x81, 0x87}, "0: 2{ 2=2"},
             {{0xC0, 0x83, 0x0F, 0x7F, 0x7F, 0x7F, 0xFF, 0xC0}, "0: 3{ 2=4294967294 3=1"},
             {{0xC0, 0x84, 0x83, 0x01, 0x02}, "0: 4{"},
             {{0xC0, 0x85, 0x0F, 0x7F, 0x7F, 0x7F, 0xFF, 'a'}, "0: 5{"},
             // The last fields may be missing.
             {{0xC0, 0x81, 0x85}, "3: 1{ 2=5 }"},
             {{0xC0, 0x86, 0x85}, "3: 6{ 2=5 3=1 }"},
         })
        EXPECT_EQ(Decode(block), told) << common::ToHex(block);

    testing::internal::CaptureStdout();
    EXPECT_EQ(Decode({0xC0, 0x81, 0x85, 0xE1, 0xC0, 0x4E, 0x8F, 0x85}), "4: 1{ 2=5 3=a }");
    EXPECT_EQ(Decode({0xC0, 0x81, 0x85, 0xE1}, 4002), "0: ");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "error template id=9999 \nerror template id=4002 \n");
}

TEST_F(FastBlocks, MayBeCutAndDamagedAnywhere) {
    Load(
        {"<uInt32 id='2'><copy/></uInt32><int64 id='3' presence='optional'><delta/></int64>"
         "<string id='4'/><string id='5' charset='unicode'/>"
         "<sequence id='6'><uInt32 id='7'><increment/></uInt32><string id='8'><default "
         "value='x'/></string></sequence>"
         "<byteVector id='9'/>"});
    const Block block = {0xE0, 0x81, 0x85, 0x8B, 'a',  0xE2, 0x83, 0xE6, 0xB7, 0xB1, 0x83, 0xC0, 0x01, 0x81,
                         0xA0, 0xE3, 0x82, 0x01, 0x02, 0xC0, 0x81, 0xFF, 0xE1, 0x80, 0x82, 0x80, 0x81, 0xFF};
    const std::string whole =
        "28: 1{ 2=5 3=10 4=ab 5=深 6=2 7=129 8=x 7=130 8=c 0102 }1{ 2=5 3=9 4=a 5=0 6=1 7=131 8=x FF }";
    ASSERT_EQ(Decode(block), whole);

    testing::internal::CaptureStdout();
    for (size_t at = 0; at < block.size(); ++at) {
        // A block of its own, so that a read behind its end is noticed.
        const Block cut(block.begin(), block.begin() + static_cast<ptrdiff_t>(at));
        const std::string told = Decode(cut);
        const std::string_view fields = std::string_view(told).substr(told.find(' '));
        EXPECT_TRUE(whole.find(fields.substr(0, fields.find_last_not_of(" }") + 1)) != whole.npos) << told;
        for (int value = 0; value < 256; ++value) {
            Block damaged = block;
            damaged[at] = static_cast<uint8_t>(value);
            Decode(damaged);
        }
        EXPECT_EQ(Decode(block), whole) << at;
    }
    testing::internal::GetCapturedStdout();
}

}  // namespace
}  // namespace v5
