/*
 * Checks how templates come out of their XML: presence bits and first values, the choice by
 * version, the nested protocol elements, and loading without a file. A template is written as one
 * line of text, so a single comparison covers its whole field list. Each test has a TestTemplates
 * of its own, whose reader is reused from one Load to the next.
 */
#include "v5source/decode/template_reader.h"

#include <gtest/gtest.h>

#include "v5source/decode/test_templates.h"

namespace v5 {
namespace {

// An absent value gives a dash. An empty text can't be told from a number here and gives 0, the
// number it holds.
std::string TextOf(const FastValue& value) {
    if (value.IsAbsent()) return "-";
    return value.GetText().empty() ? std::to_string(value.GetNumber()) : std::string(value.GetText());
}

// Each field's number, place in the presence map and first value.
std::string TextOf(const FastTemplate& read) {
    // The count of presence bits stands in front. The template of a sequence follows its field in
    // brackets, written the same way.
    std::string text = std::to_string(read.presenceBits) + ":";
    for (const FastField& field : read.fields) {
        text += common::Format(" %u/%d/", field.id, field.presenceBit) + TextOf(field.dictionary);
        if (field.element) text += " (" + TextOf(*field.element) + ")";
    }
    return text;
}

std::string TemplateOf(TestTemplates& templates, uint32_t id) {
    const FastTemplate* const found = templates.reader.Find(id);
    return found ? TextOf(*found) : "none";
}

TEST(Templates, GiveFieldsTheirPlacesAndFirstValues) {
    // STRING, Constant and Optional are spelled to show that case doesn't matter. The type decimal
    // is unknown to the reader, and the byteVector has an operator that must have no effect.
    constexpr char kFields[] =
        "<uInt32 id='1'/><STRING id='2'><Constant value='深圳'/></STRING>"
        "<string id='3' presence='Optional'><constant value='b'/></string><length id='95'><copy/></length>"
        "<int64 id='4'><default value='-5000000000'/></int64><int32 id='5'><delta value='6x'/></int32>"
        "<sequence id='6'><uInt32 id='7'><increment/></uInt32><int32 id='8'><default/></int32></sequence>"
        "<decimal id='9'><copy/></decimal><byteVector id='10'><copy/></byteVector>";
    const auto make = [&](const char* id) {
        return common::Format("<template id='%s'>%s</template>", id, common::ToUtf8(kFields).c_str());
    };
    TestTemplates templates;
    ASSERT_EQ(templates.Load("<templates>" + make("4002") + make("4101") + "</templates>"), engine::kSuccess);
    // Bit 0 is the template's, and fields 3, 95, 4 and 9 take bits 1 to 4, which makes 5. Field 9
    // shows 0 because its first value is an empty text.
    EXPECT_EQ(
        TemplateOf(templates, 4101),
        "5: 1/-1/- 2/-1/深圳 3/1/b 95/2/0 4/3/-5000000000 5/-1/6 6/-1/- (2: 7/0/1 8/1/0) 9/4/0 10/-1/-");
    // Field 95 is left out of this template, so 4 and 9 move down by one bit and the count is 4.
    EXPECT_EQ(TemplateOf(templates, 4002),
              "4: 1/-1/- 2/-1/深圳 3/1/b 4/2/-5000000000 5/-1/6 6/-1/- (2: 7/0/1 8/1/0) 9/3/0 10/-1/-");
    EXPECT_EQ(TemplateOf(templates, 1), "none");
}

TEST(Templates, AreThoseOfTheSessionsVersion) {
    constexpr char kFile[] =
        "<?xml version='1.0'?>\n<templates ver='1.00'><template id='1'/></templates>\n"
        "<!-- --><templates ver='2.0'><template id='2'/></templates>";
    TestTemplates templates;
    // One reader goes through all the rounds, so each Load also has to remove the templates of the
    // round before.
    for (const auto& [version, id, log] : {
             std::tuple{"1.00", 1, "1 sendarix: 加载版本号为:1.00对应的模板。\n"},
             {"1.001", 1, "1 sendarix: 加载版本号为:1.001对应的模板。\n"},
             {"2.0", 2, "1 sendarix: 加载版本号为:2.0对应的模板。\n"},
             {"1.0", 0, "3 sendarix: 没有找到版本号为:1.0对应的模板。\n"},
         }) {
        templates.options.version = version;
        EXPECT_EQ(templates.Load(kFile), id ? engine::kSuccess : -1);
        EXPECT_EQ(templates.testHost.TakeLog(), log);
        // An id of 0 stands for a version without a match, after which neither template may be
        // found.
        for (const int known : {1, 2})
            EXPECT_EQ(templates.reader.Find(known) != nullptr, known == id) << version;
    }
}

TEST(Templates, MayStandInAProtocolList) {
    TestTemplates templates;
    // Each step of the path has to be there, or the result is -3. The last text leaves its
    // template element open, so it fails as XML with -1.
    for (const auto& [text, result] : {
             std::pair{"<protocol_list><protocol_suite><protocol ver='9'><template id='1'/></protocol>"
                       "</protocol_suite></protocol_list>",
                       engine::kSuccess},
             {"<protocol_list><protocol_suite><template id='1'/></protocol_suite></protocol_list>", -3},
             {"<protocol_list><protocol><template id='1'/></protocol></protocol_list>", -3},
             {"<template id='1'/>", -3},
             {"<templates><template id='1'></templates>", -1},
         }) {
        EXPECT_EQ(templates.Load(text), result) << text;
        EXPECT_EQ(templates.reader.Find(1) != nullptr, result == engine::kSuccess) << text;
    }
}

TEST(Templates, AreNotNeededForTheBinaryProtocol) {
    TestTemplates templates;
    // No file has been written yet, so the load fails while isStep is set. Without isStep the file
    // isn't opened at all.
    EXPECT_EQ(templates.reader.Load(templates.options, templates.host), -1);
    templates.options.isStep = false;
    EXPECT_EQ(templates.reader.Load(templates.options, templates.host), engine::kSuccess);
}

}  // namespace
}  // namespace v5
