// For tests: indexes of announcements as an outside service leaves them, and as a terminal finds them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/datatree/message_index.h"
#include "platform/files.h"

namespace transcoder {

// Both markets have their service in the folder "service".
inline void SetUpService() {
    platform::CreateFolder("service");
    platform::ReplaceFile("netdrv.ini", "[PATH]\nJWZX_SHPATH=service\nJWZX_SZPATH=service\n");
}

inline common::MessageIndexItem MakeIndexItem(std::string_view title, std::string_view fileName = "texts.txt",
                                              uint32_t offset = 0, uint32_t length = 4) {
    common::MessageIndexItem item{};
    item.date = 20240305;
    title.copy(item.title, sizeof(item.title));
    fileName.copy(item.fileName, sizeof(item.fileName));
    item.textOffset = offset;
    item.textLength = length;
    return item;
}

// The header counts nothing: the file's length does.
inline std::string IndexContent(const std::vector<common::MessageIndexItem>& items) {
    return std::string(common::RecordText(common::MessageIndexHeader::Of(0))) +
           std::string(common::TextOf(common::ArrayBytes(items)));
}

// The items that the header counts.
inline std::vector<common::MessageIndexItem> ReadIndexItems(const std::string& path) {
    std::string content;
    platform::ReadFile(path, content);
    common::ByteReader reader(common::BytesOf(content));
    std::vector<common::MessageIndexItem> items(reader.Read<common::MessageIndexHeader>().count);
    for (common::MessageIndexItem& item : items) item = reader.Read<common::MessageIndexItem>();
    return items;
}

}  // namespace transcoder
