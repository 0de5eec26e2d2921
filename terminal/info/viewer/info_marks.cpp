#include "terminal/info/viewer/info_marks.h"

#include "terminal/info/viewer/index_file.h"

namespace terminal {
namespace {

constexpr int kMostOwnMarks = 400;

struct MarkRange {
    int64_t first = 0;
    int64_t count = 0;
};

// Of too many items a file that counts them gives its first, any other its last.
MarkRange InfoMarkCount(const IndexFile& file, int64_t limit) {
    const int64_t count = std::min(file.Count(), limit);
    return {file.IsCounted() ? 0 : file.Count() - count, count};
}

std::vector<MessageIndexItem> ReadMarkFile(const Session& session, const std::string& path, int limit) {
    const auto file = IndexFile::Open(path);
    if (!file) return {};
    const auto [first, count] = InfoMarkCount(*file, limit);
    std::vector<MessageIndexItem> marks = file->Read(first, count);
    std::erase_if(marks, [&](const MessageIndexItem& mark) { return !IsListed(session, mark); });
    return marks;
}

}  // namespace

std::vector<MessageIndexItem> ReadInfoMarks(const Session& session, const QuoteTables& tables, StockRef stock,
                                            InfoMarks kind) {
    const auto read = [&](InfoMarks file, int limit) {
        const std::string& code = tables.QuoteOf(stock).code;
        return ReadMarkFile(session, BuildInfoMarkPath(stock.market, code, file, session.infoRoot), limit);
    };
    std::vector<MessageIndexItem> marks;
    if (kind == InfoMarks::kRecent) marks = read(InfoMarks::kOwn, kMostOwnMarks);
    if (session.infoRoot.empty()) return marks;
    for (MessageIndexItem& mark : read(kind, kMostInfoItems)) {
        mark.extra[offsetof(common::ServiceItemExtra, provider)] = 0;
        if (marks.size() < kMostInfoItems) marks.push_back(mark);
    }
    return marks;
}

int ProviderOf(const MessageIndexItem& mark) { return mark.ServiceExtra().provider; }

std::string ProviderName(const InfoMenus& menus, int provider) {
    if (provider == 0) return menus.channelTitle;
    const auto& entries = menus.dataTree.entries;
    return provider <= std::ssize(entries) ? entries[provider - 1].caption : "";
}

}  // namespace terminal
