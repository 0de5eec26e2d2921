// For tests: indexes of news and their texts as a provider leaves them.
#pragma once

#include <string>
#include <vector>

#include "common/datatree/message_index.h"
#include "common/text.h"
#include "terminal/core/base/test_root.h"

namespace terminal {

struct MadeNews {
    std::string title;
    uint32_t date = 20240305;
    uint32_t time = 93000;
    uint8_t flags = 0;
    uint8_t provider = 0;
    std::string file = "NEWS.TXT";
    uint32_t offset = 0;
    uint32_t length = 0;
};

inline common::MessageIndexItem MakeNews(const MadeNews& made) {
    common::MessageIndexItem item{};
    item.flags = made.flags;
    item.date = made.date;
    item.time = made.time;
    common::SetText(item.title, made.title);
    common::SetText(item.fileName, made.file);
    item.textOffset = made.offset;
    item.textLength = made.length;
    item.extra[offsetof(common::ServiceItemExtra, provider)] = made.provider;
    return item;
}

// "N0" is the oldest.
inline std::vector<common::MessageIndexItem> NumberedNews(int count) {
    std::vector<common::MessageIndexItem> items;
    for (int i = 0; i < count; ++i) items.push_back(MakeNews({common::Format("N%d", i)}));
    return items;
}

inline void PutIndex(const std::string& path, const std::vector<common::MessageIndexItem>& items,
                     common::MessageIndexHeader header) {
    PutFile(path, std::string(common::RecordText(header)).append(common::TextOf(common::ArrayBytes(items))));
}

inline void PutIndex(const std::string& path, const std::vector<common::MessageIndexItem>& items) {
    PutIndex(path, items, common::MessageIndexHeader::Of(static_cast<int>(items.size())));
}

inline common::MessageIndexHeader UncountedHeader() {
    auto header = common::MessageIndexHeader::Of(1);
    header.hasCount = 0;
    return header;
}

// "L0" is the first.
inline std::string NumberedLines(int count) {
    std::string text;
    for (int i = 0; i < count; ++i) text += common::Format("L%d\r\n", i);
    return text;
}

}  // namespace terminal
