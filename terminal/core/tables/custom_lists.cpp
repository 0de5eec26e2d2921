#include "terminal/core/tables/custom_lists.h"

#include <algorithm>
#include <cctype>

#include "common/text.h"
#include "platform/files.h"
#include "platform/report.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

using Entry = CustomList::Entry;

constexpr std::string_view kOwnListName = "自选股";
constexpr const char* kNumberWords[kSelfSelectedLists] = {"一", "二", "三", "四", "五", "六", "七", "八"};
// Of the market's digit and the comma.
constexpr size_t kMarketBytes = 2;
constexpr size_t kShortestNumber = 5;

bool IsKind(int kind) { return kind >= 0 && kind < kListKinds; }
size_t BitOf(int kind, int list) { return kind * kListsOfKind + list; }

// Futures have such codes.
bool IsCodeWithLetters(std::string_view code) {
    return code.size() <= kCodeLength && std::ranges::all_of(code, [](char c) { return std::isalnum(c); }) &&
           std::ranges::any_of(code, [](char c) { return std::isalpha(c); });
}

// As "0,600000". Unless the line is just a market and a code with letters, only digits and commas count.
std::optional<Entry> ParseEntry(std::string_view line) {
    std::string text = WithoutBlanks(line);
    if (text.size() <= kMarketBytes) return {};
    if (text[1] != ',' || !IsCodeWithLetters(text.substr(kMarketBytes))) {
        std::erase_if(text, [](char c) { return !std::isdigit(c) && c != ','; });
        if (text.size() < kMarketBytes + kShortestNumber || text.size() > kMarketBytes + kCodeLength)
            return {};
    }
    if (text[0] < '0' || text[0] >= '0' + kMarketCount || text[1] != ',') return {};
    return Entry{text[0] - '0', text.substr(kMarketBytes)};
}

std::vector<Entry> ParseEntries(std::string section) {
    std::ranges::replace(section, ';', '\n');
    std::vector<Entry> entries;
    for (const std::string_view line : common::SplitLines(section)) {
        if (const auto entry = ParseEntry(line)) entries.push_back(*entry);
        if (entries.size() == CustomList::kMostEntries) break;
    }
    return entries;
}

std::vector<CustomList> ParseLists(TextScanner text, size_t most, std::string_view onlyName = {}) {
    std::vector<CustomList> lists;
    while (const auto name = text.ReadSectionName()) {
        const std::string section(text.ReadSection());
        if (!onlyName.empty() && *name != onlyName) continue;
        lists.push_back({std::string(common::Cut(*name, kNameBytes)), ParseEntries(section), {}});
        if (lists.size() == most) break;
    }
    return lists;
}

std::string FormatLists(const std::vector<CustomList>& lists) {
    std::string text;
    for (const CustomList& list : lists) {
        text += "[" + list.name + "]\r\n";
        for (const Entry& entry : list.entries)
            text += common::Format("%d,%s\r\n", entry.market, entry.code.c_str());
        text += "\r\n";
    }
    return text;
}

void ReportUnsaved(const std::string& path, const std::string& reason) {
    platform::Report(platform::Severity::kError, "自选股未能保存: " + path + ": " + reason);
}

}  // namespace

void CustomLists::LoadCustomLists(int kind) {
    if (!IsKind(kind)) return;
    for (int list = 0; list < std::ssize(lists_[kind]); ++list) Unresolve(kind, list);
    lists_[kind].clear();
    if (kind == kSelfSelectedKind) return LoadOwnLists();
    if (auto text = TextScanner::Open(BuildBlockFilePath(kind, session_.user, session_.infoRoot)))
        lists_[kind] = ParseLists(std::move(*text), kListsOfKind);
}

void CustomLists::LoadOwnLists() {
    std::string text;
    const platform::Result result =
        platform::ReadFile(BuildBlockFilePath(kSelfSelectedKind, session_.user, {}), text);
    isFileUnread_ = platform::Failed(result) && result != platform::kNotFound;
    hasUnsavedChanges_ = false;
    std::optional<TextScanner> oldText;
    if (platform::Failed(result))
        oldText = TextScanner::Open(BuildBlockFilePath(kOldListsKind, session_.user, {}));

    std::vector<CustomList>& lists = lists_[kSelfSelectedKind];
    lists = oldText ? ParseLists(*oldText, kSelfSelectedLists, kOwnListName)
                    : ParseLists(TextScanner(text), kSelfSelectedLists);
    lists.resize(kSelfSelectedLists);
    for (int i = 0; i < kSelfSelectedLists; ++i)
        if (lists[i].name.size() < kNameBytes) lists[i].name = std::string(kOwnListName) + kNumberWords[i];
    if (oldText) SaveCustomLists();
}

void CustomLists::BuildCustomListArray(int kind) {
    if (!IsKind(kind)) return;
    for (int list = 0; list < std::ssize(lists_[kind]); ++list) Resolve(kind, list);
}

const CustomList& CustomLists::List(int kind, int list) const {
    static const CustomList kAbsent;
    return IsKind(kind) && list >= 0 && list < std::ssize(lists_[kind]) ? lists_[kind][list] : kAbsent;
}

bool CustomLists::TestSecurityFlag(StockRef stock, int kind, int list) const {
    const std::vector<StockRef>& stocks = List(kind, list).stocks;
    // An index has no flags.
    if (stock.HasIndexSlot()) return std::ranges::find(stocks, stock) != stocks.end();
    return !stocks.empty() && tables_.Slot(stock).blocks[BitOf(kind, list)];
}

ListChange CustomLists::AddToCustomList(StockRef stock, int list) {
    const Entry entry = EntryOf(stock);
    if (!IsOwnList(list) || entry.code.empty()) return ListChange::kRefused;
    if (TestSecurityFlag(stock, kSelfSelectedKind, list))
        return hasUnsavedChanges_ ? SaveChange(list) : ListChange::kUnchanged;
    std::vector<Entry>& entries = lists_[kSelfSelectedKind][list].entries;
    if (entries.size() >= CustomList::kMostEntries) return ListChange::kFull;
    entries.push_back(entry);
    return SaveChange(list);
}

ListChange CustomLists::RemoveFromCustomList(StockRef stock, int list) {
    if (!TestSecurityFlag(stock, kSelfSelectedKind, list)) return ListChange::kUnchanged;
    lists_[kSelfSelectedKind][list].entries.erase(EntryIn(list, stock));
    return SaveChange(list);
}

ListChange CustomLists::MoveCustomListEntryUp(int position, int list) {
    const std::vector<StockRef>& stocks = List(kSelfSelectedKind, list).stocks;
    if (position < 1 || position >= std::ssize(stocks)) return ListChange::kUnchanged;
    std::iter_swap(EntryIn(list, stocks[position - 1]), EntryIn(list, stocks[position]));
    return SaveChange(list);
}

ListChange CustomLists::ReplaceCustomList(std::span<const StockRef> stocks, int list) {
    if (!IsOwnList(list)) return ListChange::kRefused;
    std::vector<Entry>& entries = lists_[kSelfSelectedKind][list].entries;
    const auto isHidden = [&](const Entry& entry) { return !tables_.IsEnabled(entry.market); };
    const size_t room = CustomList::kMostEntries - std::ranges::count_if(entries, isHidden);

    std::vector<Entry> replaced;
    for (const StockRef stock : stocks.first(std::min(room, stocks.size())))
        if (tables_.IsEnabled(stock.market)) replaced.push_back(EntryOf(stock));
    for (size_t i = 0; i < entries.size(); ++i)
        if (isHidden(entries[i]))
            replaced.insert(replaced.begin() + std::min(i, replaced.size()), entries[i]);
    entries = std::move(replaced);
    return SaveChange(list);
}

bool CustomLists::SaveCustomLists() {
    hasUnsavedChanges_ = true;
    if (session_.user.IsGuest() || lists_[kSelfSelectedKind].empty()) return false;
    const std::string path = BuildBlockFilePath(kSelfSelectedKind, session_.user, {});
    if (isFileUnread_) {
        ReportUnsaved(path, "原文件无法读取");
        return false;
    }
    platform::CreateFolders(platform::FolderPart(path));
    const platform::Result result = platform::ReplaceFile(path, FormatLists(lists_[kSelfSelectedKind]));
    hasUnsavedChanges_ = platform::Failed(result);
    if (hasUnsavedChanges_) ReportUnsaved(path, platform::ErrorText(result));
    return !hasUnsavedChanges_;
}

ListChange CustomLists::SaveChange(int list) {
    Resolve(kSelfSelectedKind, list);
    if (!SaveCustomLists()) return ListChange::kNotSaved;
    beep_();
    return ListChange::kSaved;
}

// Whatever can be put into a list is found again: an index too, and a code that begins with a letter.
std::optional<StockRef> CustomLists::Find(const Entry& entry) const {
    if (const auto stock = tables_.FindSecurityByCode(entry.market, entry.code)) return stock;
    return tables_.FindSecurityByCode(entry.market, entry.code, QuoteTables::Scope::kWithIndexes);
}

// The entry of a stock that the self-selected list shows.
std::vector<Entry>::iterator CustomLists::EntryIn(int list, StockRef stock) {
    return std::ranges::find_if(lists_[kSelfSelectedKind][list].entries, [&](const Entry& entry) {
        const auto found = Find(entry);
        return found && found->IsSameAs(stock);
    });
}

void CustomLists::Unresolve(int kind, int list) {
    for (const StockRef stock : lists_[kind][list].stocks)
        if (QuoteSlot* slot = tables_.ChangeSlot(stock)) slot->blocks.reset(BitOf(kind, list));
    lists_[kind][list].stocks.clear();
}

void CustomLists::Resolve(int kind, int list) {
    Unresolve(kind, list);
    CustomList& resolved = lists_[kind][list];
    const bool isBlock = kind != kSelfSelectedKind;
    std::vector<Entry> kept;
    for (const Entry& entry : resolved.entries) {
        if (!tables_.IsEnabled(entry.market)) kept.push_back(entry);
        const auto stock = Find(entry);
        if (!stock || (isBlock && stock->HasIndexSlot()) || TestSecurityFlag(*stock, kind, list)) continue;
        kept.push_back(entry);
        resolved.stocks.push_back(*stock);
        if (QuoteSlot* slot = tables_.ChangeSlot(*stock)) slot->blocks.set(BitOf(kind, list));
    }
    resolved.entries = std::move(kept);
    if (isBlock)
        std::ranges::sort(resolved.stocks, {},
                          [](StockRef stock) { return std::pair(stock.market, stock.index); });
}

}  // namespace terminal
