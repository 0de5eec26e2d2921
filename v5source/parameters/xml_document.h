// Reads XML in place: what is asked for is cut out of the text, so that a file of many megabytes needs little
// more than itself. Texts stay in the file's encoding.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/paths.h"

namespace v5 {

class XmlDocument;

// An element, and how far its children were gone through. Its document must outlive it unchanged.
class XmlElement {
public:
    std::string_view GetName() const;
    // Empty without the attribute, or when its value has no quotes.
    std::string GetAttribute(std::string_view name) const;
    // Empty when other elements stand in it.
    std::string GetText() const;

    // The first child with the name, wherever it stands.
    std::optional<XmlElement> FindChild(std::string_view name) const;
    // The text of this child, empty without one.
    std::string FindText(std::string_view name) const;
    // One child after the other, or one after the other with the name.
    std::optional<XmlElement> NextChild(std::string_view name = {});

private:
    friend class XmlDocument;
    XmlElement(const XmlDocument& document, uint32_t node) : document_(&document), node_(node) {}
    // From this child on.
    std::optional<XmlElement> FindFrom(uint32_t child, std::string_view name) const;

    const XmlDocument* document_;
    uint32_t node_;
    // That NextChild gave.
    uint32_t lastChild_ = 0;
};

class XmlDocument {
public:
    // Both take the place of what was there. False, with the reason and without an element, for a text that
    // isn't well formed up to the end of its first element. Others may stand beside that one; the text is
    // ignored from the first that isn't well formed.
    bool LoadFile(const platform::Path& path);
    bool Parse(std::string text);
    const std::string& GetError() const { return error_; }

    // The document itself, whose first child is the root element.
    XmlElement GetTop() const { return {*this, 0}; }

private:
    friend class XmlElement;
    friend class XmlParser;
    // Offsets into the text. The document is node 0, which is nobody's child: 0 means none.
    struct Node {
        uint32_t name = 0;
        uint32_t nameEnd = 0;
        // The first byte behind the start tag, and the first of the end tag.
        uint32_t content = 0;
        uint32_t contentEnd = 0;
        uint32_t firstChild = 0;
        uint32_t nextSibling = 0;
    };

    std::string_view Slice(size_t begin, size_t end) const {
        return std::string_view(text_).substr(begin, end - begin);
    }

    std::string text_;
    std::string error_;
    std::vector<Node> nodes_ = {{}};
};

}  // namespace v5
