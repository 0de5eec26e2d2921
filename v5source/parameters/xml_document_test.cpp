#include "v5source/parameters/xml_document.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/test_folder.h"

namespace v5 {
namespace {

std::string ErrorOf(std::string text) {
    XmlDocument document;
    return document.Parse(std::move(text)) ? "" : document.GetError();
}

TEST(XmlDocument, TellsWhatIsWrongWithAText) {
    for (const auto& [text, error] : {
             std::pair{"no markup", "Element tag not found"},
             {"", "Element tag not found"},
             {"</a>", "Element tag not found"},
             {"<a><b>", "Element tag not found"},
             {"<a><b></a>", "End tag does not correspond to b"},
             {"<a></b", "End tag does not correspond to a"},
             {"<a></a", "End tag not completed for element a"},
             {"<a></", "End tag not completed for element a"},
             {"<a", "End of tag not found"},
             {"<a><", "Abrupt end within tag"},
             {"<'a'/>", "Tag starts with quote"},
             {"<!-- <a/>", "Invalid node"},
             {"<a><![CDATA[</a>", "Invalid node"},
             {"<!DOCTYPE a [<!ELEMENT a> ", "Invalid node"},
         })
        EXPECT_EQ(ErrorOf(text), error) << text;
    EXPECT_EQ(ErrorOf("<?xml version='1.0'?><!DOCTYPE a [<!ENTITY b '>'>]>\n<!-- <b> --><a><c/></a> <"), "");

    XmlDocument document;
    ASSERT_TRUE(document.Parse("<a/>"));
    EXPECT_FALSE(document.Parse("<a><b></a>"));
    EXPECT_FALSE(document.GetTop().NextChild());
}

TEST(XmlDocument, FindsChildrenByNameOrOneAfterTheOther) {
    XmlDocument document;
    ASSERT_TRUE(document.Parse("<r><x>1</x><y a='2'><x>3</x></y>text<xx/><x>4</x><z/></r>"));
    XmlElement root = *document.GetTop().NextChild();
    EXPECT_EQ(root.GetName(), "r");
    for (const auto& [name, text] : {std::pair{"z", ""}, {"x", "1"}, {"x", "1"}, {"a", ""}})
        EXPECT_EQ(root.FindText(name), text) << name;
    EXPECT_EQ(root.FindChild("y")->FindText("x"), "3");
    EXPECT_FALSE(root.FindChild("a"));

    EXPECT_EQ(root.NextChild("x")->GetText(), "1");
    EXPECT_EQ(root.NextChild("x")->GetText(), "4");
    EXPECT_FALSE(root.NextChild("x"));
    EXPECT_EQ(root.NextChild()->GetName(), "z");
    EXPECT_FALSE(root.NextChild());
}

TEST(XmlDocument, HoldsElementsSideBySide) {
    XmlDocument document;
    for (const char* rest : {"", "<c><d></c>", "</c>", "<", "<!-- <c/>"}) {
        ASSERT_TRUE(document.Parse("<a><b/></a> <!-- --> <b>1</b><a>2</a>" + std::string(rest)));
        EXPECT_EQ(document.GetError(), "");
        XmlElement top = document.GetTop();
        EXPECT_EQ(top.NextChild()->GetName(), "a");
        EXPECT_EQ(top.NextChild("a")->GetText(), "2");
        EXPECT_FALSE(top.NextChild()) << rest;
    }
}

TEST(XmlDocument, DecodesTexts) {
    for (const auto& [markup, text] : {
             std::pair{" a &amp; b ", " a & b "},
             {" <![CDATA[a < &amp;]]>", "a < &amp;"},
             {"&#x4E2D;&#65;&#233;",
              "\xE4\xB8\xAD"
              "A\xC3\xA9"},
             {"&none; &#12345678; &#x; &#6a; &", "&none; &#12345678; &#x; &#6a; &"},
             {"a<b/>c", ""},
             {"", ""},
         }) {
        XmlDocument document;
        ASSERT_TRUE(document.Parse("<a>" + std::string(markup) + "</a>"));
        EXPECT_EQ(document.GetTop().FindText("a"), text) << markup;
    }
}

TEST(XmlDocument, ReadsQuotedAttributes) {
    XmlDocument document;
    ASSERT_TRUE(document.Parse("<a id = \"1\" bare=2 less='&lt;' text=\"id='3'\" last='4'/>"));
    const XmlElement element = *document.GetTop().NextChild();
    for (const auto& [name, value] :
         {std::pair{"id", "1"}, {"bare", ""}, {"less", "<"}, {"last", "4"}, {"a", ""}})
        EXPECT_EQ(element.GetAttribute(name), value) << name;
}

TEST(XmlDocument, LoadsFilesOfAnyDepth) {
    const platform::TestFolder folder;
    XmlDocument document;
    EXPECT_FALSE(document.LoadFile("missing.xml"));
    EXPECT_NE(document.GetError(), "");

    constexpr int kDepth = 200'000;
    std::ofstream file("deep.xml");
    for (int i = 0; i < kDepth; ++i) file << "<a>";
    for (int i = 0; i < kDepth; ++i) file << "</a>";
    file.close();
    EXPECT_TRUE(document.LoadFile("deep.xml"));
}

}  // namespace
}  // namespace v5
