#include "terminal/info/viewer/index_file.h"

#include "terminal/core/base/read_watch.h"

namespace terminal {

bool IndexFile::Exists(const std::string& path) {
    const auto open = [&] { return platform::File().Open(path, platform::Access::kRead); };
    return !platform::Failed(ReadShared(path, open));
}

std::optional<IndexFile> IndexFile::Open(const std::string& path) {
    const auto open = [&]() -> std::optional<IndexFile> {
        IndexFile index;
        index.path_ = path;
        common::MessageIndexHeader header;
        const auto openFile = [&] { return index.file_.Open(path, platform::Access::kRead); };
        if (platform::Failed(ReadShared(path, openFile))) return {};
        if (!index.ReadAt(0, common::MutableRecordBytes(header))) return {};
        if (!header.HasMagic() || header.version != common::kMessageIndexVersion) return {};
        index.count_ = common::MessageItemCount(index.file_.GetLength());
        index.isCounted_ = header.hasCount == 1;
        if (index.isCounted_) index.count_ = std::min(index.count_, int64_t{header.count});
        return index;
    };
    return ReadOrNone(open);
}

std::optional<MessageIndexItem> IndexFile::Read(int64_t number) const {
    MessageIndexItem item;
    if (!ReadAt(common::MessageItemOffset(number), common::MutableRecordBytes(item))) return {};
    return item;
}

std::vector<MessageIndexItem> IndexFile::ReadNewest(
    size_t most, const std::function<bool(const MessageIndexItem&)>& isWanted) const {
    std::vector<MessageIndexItem> items;
    const ReadWatch watch;
    for (int64_t number = count_ - 1; number >= 0 && items.size() < most && !watch.HasFailed(); --number)
        if (const auto item = Read(number); item && isWanted(*item)) items.push_back(*item);
    return items;
}

// One that was cut since it was opened doesn't fail.
bool IndexFile::ReadAt(int64_t offset, common::MutableBytes record) const {
    bool isCut = false;
    const auto read = [&] {
        const platform::Result result = file_.ReadAt(offset, record);
        isCut = result == platform::kIncomplete;
        return isCut ? platform::kSuccess : result;
    };
    return !platform::Failed(ReadShared(path_, read)) && !isCut;
}

bool IsListed(const Session& session, const MessageIndexItem& item) {
    if (item.flags & MessageIndexItem::kWithdrawn) return false;
    return session.showsRestrictedInfo || !(item.flags & MessageIndexItem::kRestricted);
}

}  // namespace terminal
