#include "v5source/parameters/xml_document.h"

#include <charconv>
#include <utility>

#include "common/text.h"
#include "platform/files.h"

namespace v5 {
namespace {

constexpr std::string_view kDelimiters = " \t\n\r<>=\\/?!";

// A word, a delimiter, or what stands between quotes.
struct Token {
    std::string_view text;
    bool isQuoted = false;

    bool Is(std::string_view mark) const { return !isQuoted && text == mark; }
};

class TokenReader {
public:
    TokenReader(std::string_view text, size_t position) : text_(text), position_(position) {}

    // Nothing at the end of the text.
    std::optional<Token> Next() {
        const size_t first = text_.find_first_not_of(common::kBlanks, position_);
        if (first == text_.npos) return std::nullopt;
        const char quote = text_[first];
        if (quote == '"' || quote == '\'') {
            const size_t end = std::min(text_.find(quote, first + 1), text_.size());
            position_ = end + 1;
            return Token{text_.substr(first + 1, end - first - 1), true};
        }
        const size_t end = std::min(text_.find_first_of(kDelimiters, first), text_.size());
        position_ = std::max(end, first + 1);
        return Token{text_.substr(first, position_ - first)};
    }

private:
    const std::string_view text_;
    size_t position_;
};

// Behind the first such end, or npos.
size_t FindEnd(std::string_view text, std::string_view end, size_t from) {
    const size_t found = text.find(end, from);
    return found == text.npos ? text.npos : found + end.size();
}

// Behind a declaration, whose brackets may hold others.
size_t FindDeclarationEnd(std::string_view text, size_t from) {
    TokenReader tokens(text, from);
    int depth = 0;
    while (const std::optional<Token> token = tokens.Next()) {
        if (token->isQuoted) continue;
        if (token->text[0] == '[') ++depth;
        if (token->text[0] == ']') --depth;
        if (token->text == ">" && depth == 0) return token->text.end() - text.begin();
    }
    return text.npos;
}

// Behind what begins at the "<" and is no element, or npos.
size_t FindMarkupEnd(std::string_view text, size_t begin) {
    const std::string_view markup = text.substr(begin);
    if (markup.starts_with("<?")) return FindEnd(text, "?>", begin);
    if (markup.starts_with("<![")) return FindEnd(text, "]]>", begin);
    if (markup.starts_with("<!-")) return FindEnd(text, "-->", begin);
    if (markup.starts_with("<!")) return FindDeclarationEnd(text, begin + 2);
    return text.npos;
}

void AppendUtf8(uint32_t character, std::string& text) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    if (character < 0x800) {
        text += static_cast<char>(0xC0 | character >> 6);
    } else {
        text += static_cast<char>(0xE0 | character >> 12);
        text += static_cast<char>(0x80 | (character >> 6 & 0x3F));
    }
    text += static_cast<char>(0x80 | (character & 0x3F));
}

// Adds the character that the entity at the text's start stands for. Its length, 0 when there is none.
size_t TakeEntity(std::string_view text, std::string& plain) {
    constexpr std::pair<std::string_view, char> kNamed[] = {
        {"&lt;", '<'}, {"&amp;", '&'}, {"&gt;", '>'}, {"&apos;", '\''}, {"&quot;", '"'}};
    for (const auto& [entity, character] : kNamed)
        if (text.starts_with(entity)) {
            plain += character;
            return entity.size();
        }

    constexpr size_t kMostDigits = 7;
    if (!text.starts_with("&#")) return 0;
    const bool isHex = text.starts_with("&#x");
    const size_t start = isHex ? 3 : 2;
    const size_t length = text.substr(start, kMostDigits + 1).find(';');
    if (length == text.npos) return 0;
    uint32_t character = 0;
    const char* const digits = text.data() + start;
    const auto result = std::from_chars(digits, digits + length, character, isHex ? 16 : 10);
    if (result.ec != std::errc() || result.ptr != digits + length || character > 0xFFFF) return 0;
    AppendUtf8(character, plain);
    return start + length + 1;
}

std::string Decode(std::string_view text) {
    std::string plain;
    for (size_t mark; (mark = text.find('&')) != text.npos;) {
        plain += text.substr(0, mark);
        text.remove_prefix(mark);
        size_t taken = TakeEntity(text, plain);
        if (taken == 0) plain += text[taken++];
        text.remove_prefix(taken);
    }
    return plain += text;
}

}  // namespace

// Goes through the text once. The open elements are kept aside, so that their depth costs no stack.
class XmlParser {
public:
    explicit XmlParser(XmlDocument& document) : document_(document), text_(document.text_) {}

    bool Parse() {
        // Offsets have 32 bits.
        if (text_.size() > UINT32_MAX) return Fail("Text too long");
        if (!TakeElement()) return false;
        while (TakeElement()) continue;
        document_.error_.clear();
        return true;
    }

private:
    struct OpenElement {
        uint32_t node = 0;
        uint32_t lastChild = 0;
    };

    // With all that stands in it, or nothing of it.
    bool TakeElement() {
        std::vector<XmlDocument::Node>& nodes = document_.nodes_;
        const size_t whole = nodes.size();
        const uint32_t before = open_.front().lastChild;
        do {
            if (!TakeMarkup()) {
                nodes.resize(whole);
                nodes[before].nextSibling = 0;
                return false;
            }
        } while (open_.size() > 1 || open_.front().lastChild == before);
        return true;
    }

    bool TakeMarkup() {
        const size_t begin = text_.find('<', position_);
        if (begin == text_.npos) return Fail("Element tag not found");
        const std::optional<Token> first = TokenReader(text_, begin + 1).Next();
        if (!first) return Fail("Abrupt end within tag");
        if (first->isQuoted) return Fail("Tag starts with quote");
        if (first->text == "/") return TakeEndTag(begin);
        if (first->text != "?" && first->text != "!") return TakeStartTag(first->text);
        position_ = FindMarkupEnd(text_, begin);
        return position_ != text_.npos || Fail("Invalid node");
    }

    bool TakeStartTag(std::string_view name) {
        const size_t nameEnd = name.end() - text_.begin();
        const size_t end = text_.find('>', nameEnd);
        if (end == text_.npos) return Fail("End of tag not found");
        position_ = end + 1;

        std::vector<XmlDocument::Node>& nodes = document_.nodes_;
        const auto node = static_cast<uint32_t>(nodes.size());
        OpenElement& parent = open_.back();
        (parent.lastChild ? nodes[parent.lastChild].nextSibling : nodes[parent.node].firstChild) = node;
        parent.lastChild = node;
        const auto offset = [](size_t place) { return static_cast<uint32_t>(place); };
        nodes.push_back({offset(nameEnd - name.size()), offset(nameEnd), offset(end + 1), offset(end + 1)});
        if (text_[end - 1] != '/') open_.push_back({node});
        return true;
    }

    bool TakeEndTag(size_t begin) {
        if (open_.size() == 1) return Fail("Element tag not found");
        XmlDocument::Node& node = document_.nodes_[open_.back().node];
        const std::string_view name = document_.Slice(node.name, node.nameEnd);
        TokenReader tokens(text_, begin + 1);
        tokens.Next();
        const std::optional<Token> ended = tokens.Next();
        if (ended && !ended->Is(name)) return Fail("End tag does not correspond to %s", name);
        std::optional<Token> last = ended;
        while (last && !last->Is(">")) last = tokens.Next();
        if (!last) return Fail("End tag not completed for element %s", name);

        node.contentEnd = static_cast<uint32_t>(begin);
        position_ = last->text.end() - text_.begin();
        open_.pop_back();
        return true;
    }

    bool Fail(const char* format, std::string_view name = {}) {
        constexpr size_t kMostBytes = 200;
        document_.error_ = common::Format(format, std::string(name.substr(0, kMostBytes)).c_str());
        return false;
    }

    XmlDocument& document_;
    const std::string_view text_;
    size_t position_ = 0;
    // The document first.
    std::vector<OpenElement> open_ = {{}};
};

bool XmlDocument::Parse(std::string text) {
    text_ = std::move(text);
    error_.clear();
    nodes_.assign(1, {});
    if (XmlParser(*this).Parse()) return true;
    nodes_.assign(1, {});
    return false;
}

bool XmlDocument::LoadFile(const platform::Path& path) {
    std::string text;
    const platform::Result result = platform::ReadFile(path, text);
    const bool isParsed = Parse(std::move(text));
    if (platform::Failed(result)) error_ = platform::ErrorText(result);
    return isParsed;
}

std::string_view XmlElement::GetName() const {
    const XmlDocument::Node& node = document_->nodes_[node_];
    return document_->Slice(node.name, node.nameEnd);
}

std::string XmlElement::GetAttribute(std::string_view name) const {
    const XmlDocument::Node& node = document_->nodes_[node_];
    TokenReader tokens(document_->Slice(node.nameEnd, node.content), 0);
    // The two tokens before.
    Token attribute, equals;
    while (const std::optional<Token> token = tokens.Next()) {
        if (token->isQuoted && equals.Is("=") && attribute.Is(name)) return Decode(token->text);
        attribute = std::exchange(equals, *token);
    }
    return {};
}

std::string XmlElement::GetText() const {
    constexpr std::string_view kVerbatim = "<![CDATA[";
    const XmlDocument::Node& node = document_->nodes_[node_];
    if (node.firstChild) return {};
    const std::string_view content = document_->Slice(node.content, node.contentEnd);
    const std::string_view verbatim = common::TrimLeft(content);
    const size_t end = verbatim.find("]]>");
    if (verbatim.starts_with(kVerbatim) && end != verbatim.npos)
        return std::string(verbatim.substr(kVerbatim.size(), end - kVerbatim.size()));
    return Decode(content);
}

std::optional<XmlElement> XmlElement::FindFrom(uint32_t child, std::string_view name) const {
    for (; child; child = document_->nodes_[child].nextSibling) {
        const XmlElement found(*document_, child);
        if (name.empty() || found.GetName() == name) return found;
    }
    return std::nullopt;
}

std::optional<XmlElement> XmlElement::FindChild(std::string_view name) const {
    return FindFrom(document_->nodes_[node_].firstChild, name);
}

std::string XmlElement::FindText(std::string_view name) const {
    const std::optional<XmlElement> child = FindChild(name);
    return child ? child->GetText() : std::string();
}

std::optional<XmlElement> XmlElement::NextChild(std::string_view name) {
    const std::vector<XmlDocument::Node>& nodes = document_->nodes_;
    const std::optional<XmlElement> next =
        FindFrom(lastChild_ ? nodes[lastChild_].nextSibling : nodes[node_].firstChild, name);
    if (next) lastChild_ = next->node_;
    return next;
}

}  // namespace v5
