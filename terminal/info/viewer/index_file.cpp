#include "terminal/info/viewer/index_file.h"

namespace terminal {

std::optional<IndexFile> IndexFile::Open(const std::string& path) {
    IndexFile index;
    common::MessageIndexHeader header;
    if (platform::Failed(index.file_.Open(path, platform::Access::kRead))) return {};
    if (platform::Failed(index.file_.ReadAt(0, common::MutableRecordBytes(header)))) return {};
    if (!header.HasMagic() || header.version != common::kMessageIndexVersion) return {};
    index.count_ = common::MessageItemCount(index.file_.GetLength());
    index.isCounted_ = header.hasCount == 1;
    if (index.isCounted_) index.count_ = std::min(index.count_, int64_t{header.count});
    return index;
}

std::optional<MessageIndexItem> IndexFile::Read(int64_t number) const {
    MessageIndexItem item;
    if (platform::Failed(file_.ReadAt(common::MessageItemOffset(number), common::MutableRecordBytes(item))))
        return {};
    return item;
}

std::vector<MessageIndexItem> IndexFile::ReadNewest(
    size_t most, const std::function<bool(const MessageIndexItem&)>& isWanted) const {
    std::vector<MessageIndexItem> items;
    for (int64_t number = count_ - 1; number >= 0 && items.size() < most; --number)
        if (const auto item = Read(number); item && isWanted(*item)) items.push_back(*item);
    return items;
}

bool IsListed(const Session& session, const MessageIndexItem& item) {
    if (item.flags & MessageIndexItem::kWithdrawn) return false;
    return session.showsRestrictedInfo || !(item.flags & MessageIndexItem::kRestricted);
}

}  // namespace terminal
