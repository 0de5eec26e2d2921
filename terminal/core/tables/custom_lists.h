// Named lists of securities: the user's eight self-selected lists (kind 0) and five kinds of blocks.
// Every change of a self-selected list is saved at once, in what the file has by then, since its user may
// work at another terminal too. Entries of markets that aren't loaded can't be seen or changed, and keep
// their places in the file.
#pragma once

#include <functional>

#include "terminal/core/base/session.h"
#include "terminal/core/base/user_files_lock.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

constexpr int kSelfSelectedKind = 0;
constexpr int kSelfSelectedLists = 8;
// The information service's blocks, which are read anew whenever they are asked for.
constexpr int kServiceBlocksKind = 5;
// The names of the kinds, but that "all" stands in the place of the self-selected lists.
constexpr const char* kBlockGroupNames[kListKinds] = {"所有板块", "指数板块", "行业板块",
                                                      "地域板块", "概念板块", "咨讯厂商"};

struct CustomList {
    static constexpr size_t kMostEntries = 400;

    struct Entry {
        int market = 0;
        std::string code;
        bool operator==(const Entry&) const = default;
    };

    // At most 8 bytes; empty for a list that isn't there.
    std::string name;
    // As the file has them. Once resolved, without unknown codes of loaded markets, and each security once.
    std::vector<Entry> entries;
    // The securities that were found: of a self-selected list in its order, of a block in the tables' order.
    std::vector<StockRef> stocks;
};

enum class ListChange {
    kSaved,
    // It was as asked already.
    kUnchanged,
    // A guest's holds for this run only. Else the file couldn't be written, which was reported: SaveAgain
    // does it later.
    kNotSaved,
    // Not all found room.
    kFull,
    // There is no such list or security.
    kRefused,
};

class CustomLists {
public:
    using Entries = std::vector<CustomList::Entry>;
    // Can be made again in what another terminal has left of the list, and by other tables.
    struct OwnChange {
        int list = 0;
        std::function<void(const CustomLists&, Entries&)> make;
    };

    // Beeps when a change was saved.
    CustomLists(const Session& session, QuoteTables& tables, std::function<void()> beep)
        : session_(session), tables_(tables), beep_(std::move(beep)) {}

    // From the kind's file; the second then finds the lists' securities in the tables.
    void LoadCustomLists(int kind);
    void BuildCustomListArray(int kind);
    void Reload(int kind) {
        LoadCustomLists(kind);
        BuildCustomListArray(kind);
    }

    // An empty one for any numbers that name none.
    const CustomList& List(int kind, int list) const;
    bool TestSecurityFlag(StockRef stock, int kind, int list) const;

    // These change a self-selected list. Positions are those among its stocks, from 0.
    ListChange AddToCustomList(StockRef stock, int list);
    ListChange RemoveFromCustomList(StockRef stock, int list);
    ListChange MoveCustomListEntryUp(int position, int list);
    // Takes some out, and then adds others at the end, as many as it has room for.
    ListChange ChangeCustomList(const std::vector<StockRef>& removed, const std::vector<StockRef>& added,
                                int list);
    // By as many of these as it has room for.
    ListChange ReplaceCustomList(std::span<const StockRef> stocks, int list);

    bool HasChangesToSave() const { return !unsaved_.empty() && !session_.user.IsGuest(); }
    void SaveAgain();
    const std::vector<OwnChange>& UnsavedChanges() const { return unsaved_; }
    // Those of an earlier run, before anything is read.
    void TakeUnsavedChanges(std::vector<OwnChange> changes);

private:
    bool IsOwnList(int list) const { return !List(kSelfSelectedKind, list).name.empty(); }
    std::string OwnListsPath() const { return BuildBlockFilePath(kSelfSelectedKind, session_.user, {}); }
    void SetLists(int kind, std::vector<CustomList> lists);
    void LoadOwnLists();
    // Takes what the file has by now, and makes the unsaved changes in it. After a failure, and without a
    // file, the lists are as they were.
    platform::Result ReadOwnLists();
    // Those of a user who never had the present file.
    platform::Result TakeOlderLists();
    // The one or the other: a first file would hide older lists that only can't be read just now.
    platform::Result ReadListsToSave();
    void MakeUnsavedChanges();
    ListChange ChangeOwnList(const OwnChange& change);
    // Behind ReadListsToSave, which gave the result.
    ListChange SaveChanges(const UserFilesLock& lock, platform::Result read);
    bool SaveCustomLists(const UserFilesLock& lock);

    std::optional<StockRef> Find(const CustomList::Entry& entry) const;
    CustomList::Entry EntryOf(StockRef stock) const { return {stock.market, tables_.QuoteOf(stock).code}; }
    Entries EntriesOf(std::span<const StockRef> stocks) const;
    Entries::iterator EntryIn(Entries& entries, const CustomList::Entry& sought) const;
    void Unresolve(int kind, int list);
    void Resolve(int kind, int list);

    const Session& session_;
    QuoteTables& tables_;
    std::function<void()> beep_;
    std::array<std::vector<CustomList>, kListKinds> lists_;
    std::vector<OwnChange> unsaved_;
    bool mayHaveOlderLists_ = true;
};

}  // namespace terminal
