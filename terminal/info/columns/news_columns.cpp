#include "terminal/info/columns/news_columns.h"

#include "common/text.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/info/viewer/news_flags.h"

namespace terminal {
namespace {

constexpr char kIndexExtension[] = ".IDX";
constexpr char kTextExtension[] = ".TXT";

// Items of the menu of announcements.
constexpr int kBrokerNewsItem = 4;
constexpr int kFinancialNewsItem = 7;

constexpr struct {
    int item;
    int market;
    const char* name;
    bool isOfNotes = false;
} kAnnouncements[] = {{1, kShanghai, "SHMSG1"},       {2, kShenzhen, "SZMSG1"},
                      {3, kShenzhen, "CYMSG1"},       {5, kShanghai, "SHMSG2", true},
                      {6, kShenzhen, "SZMSG2", true}, {10, kHongKong, "HKMSG1"}};

// The files of a day and of a column have a name for both, without its extension.
NewsColumn ColumnOfFile(const std::string& name, TitleListKind kind = TitleListKind::kByDate) {
    return {.title = {}, .titles = {name + kIndexExtension, kind}, .textPath = name + kTextExtension};
}

std::string FolderOfMarket(int market) { return DataPath("REALTIME\\") + MarketDirectory(market); }

NewsColumn FindAnnouncements(const Terminal& terminal, int daysBack) {
    const ScreenCode code = terminal.context.code;
    const int item = ItemOf(code, 1);
    const std::string today = common::Format("%08d", NewsDate(terminal.tables));
    if (code == kTodayFocusCode) return ColumnOfFile(DataPath("ZADA\\") + today, TitleListKind::kByTime);
    if (item == kBrokerNewsItem) return ColumnOfFile(DataPath("NEWS\\QSXX"));

    const auto dayOf = [&](const BackupDates& days) { return common::Format("%08d", days.at(daysBack - 1)); };
    if (item == kFinancialNewsItem) {
        const BackupDates& days = terminal.side.newsDates;
        NewsColumn column = ColumnOfFile(DataPath("NEWS\\") + (daysBack == 0 ? today : dayOf(days)));
        column.days = &days;
        return column;
    }
    for (const auto& [ofItem, market, name, isOfNotes] : kAnnouncements) {
        if (item != ofItem) continue;
        const BackupDates& days = terminal.side.backupDates[market];
        const std::string folder = daysBack == 0 ? "" : dayOf(days) + ".DAT\\";
        NewsColumn column = ColumnOfFile(FolderOfMarket(market) + folder + name);
        column.days = &days;
        return column;
    }
    return ColumnOfFile(terminal.session.infoRoot + today);
}

// Items count from 1. Nothing is listed for one that the menu lacks.
NewsColumn ColumnOfEntry(const InfoMenu& menu, int item, const std::string& provider) {
    const size_t place = item - 1;
    if (place >= menu.entries.size()) return {};
    const auto& [caption, path] = menu.entries[place];
    return {.title = caption, .titles = {path, TitleListKind::kByDate, provider}};
}

// The last entry but one. A menu may have no other than the first.
NewsColumn FindFuturesNews(const InfoMenu& menu) {
    const int item = std::max(static_cast<int>(menu.entries.size()) - 1, 1);
    NewsColumn column = ColumnOfEntry(menu, item, {});
    column.titles.provider = column.title;
    return column;
}

NewsColumn FindHongKongNews(const Terminal& terminal, int item) {
    constexpr int kItemsBefore = 3;
    const std::string name = common::Format("INFO5\\%04d.IDX", item - kItemsBefore);
    return {.title = {},
            .titles = {DataPath("ZADA\\") + MarketDirectory(kHongKong) + name, TitleListKind::kByDate,
                       terminal.infoMenus.channelTitle}};
}

NewsColumn FindColumn(const Terminal& terminal, int daysBack) {
    const InfoMenus& menus = terminal.infoMenus;
    const int item = ItemOf(terminal.context.code, 1);
    switch (GroupOf(terminal.context.code)) {
        case kFeaturedInfoGroup:
            return ColumnOfEntry(menus.featured, item, menus.channelTitle);
        case kBrokerInfoGroup:
            return ColumnOfEntry(menus.broker, item, {});
        case kHongKongGroup:
            return FindHongKongNews(terminal, item);
        case kFuturesGroup:
            return FindFuturesNews(menus.dataTree);
        default:
            return FindAnnouncements(terminal, daysBack);
    }
}

// The first one, of announcements or of notes.
std::string IndexOfMarket(int market, bool ofNotes) {
    for (const auto& [item, ofMarket, name, isOfNotes] : kAnnouncements)
        if (market == ofMarket && isOfNotes == ofNotes)
            return FolderOfMarket(market) + name + kIndexExtension;
    return {};
}

}  // namespace

NewsColumn FindNewsColumn(const Terminal& terminal, int daysBack) {
    NewsColumn column = FindColumn(terminal, daysBack);
    const ScreenCode code = terminal.context.code;
    if (column.title.empty()) column.title = code == kTodayFocusCode ? "今日焦点" : MenuTitle(terminal, code);
    return column;
}

std::string AnnouncementIndex(int market) { return IndexOfMarket(market, false); }
std::string NotesIndex(int market) { return IndexOfMarket(market, true); }

}  // namespace terminal
