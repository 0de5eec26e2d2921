// Named lists of securities: the user's eight self-selected lists (kind 0) and five kinds of blocks.
#pragma once

#include <functional>

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

constexpr int kSelfSelectedKind = 0;
constexpr int kSelfSelectedLists = 8;
// The information service's blocks, which are read anew whenever they are asked for.
constexpr int kServiceBlocksKind = 5;
// Of the kinds, but that "all" stands in the place of the self-selected lists.
constexpr const char* kBlockGroupNames[kListKinds] = {"所有板块", "指数板块", "行业板块",
                                                      "地域板块", "概念板块", "咨讯厂商"};

struct CustomList {
    struct Entry {
        int market = 0;
        std::string code;
        bool operator==(const Entry&) const = default;
    };

    // At most 8 bytes; empty for a list that isn't there.
    std::string name;
    // As the file has them.
    std::vector<Entry> entries;
    // Those that were found: of a self-selected list in its order, of a block in that of the tables.
    std::vector<StockRef> stocks;
};

class CustomLists {
public:
    // Beeps when a change was saved.
    CustomLists(const Session& session, QuoteTables& tables, std::function<void()> beep)
        : session_(session), tables_(tables), beep_(std::move(beep)) {}

    // From the kind's file; the second then finds their securities in the tables.
    void LoadCustomLists(int kind);
    void BuildCustomListArray(int kind);
    void Reload(int kind) {
        LoadCustomLists(kind);
        BuildCustomListArray(kind);
    }

    // An empty one for any numbers that name none.
    const CustomList& List(int kind, int list) const;
    bool TestSecurityFlag(StockRef stock, int kind, int list) const;

private:
    const Session& session_;
    QuoteTables& tables_;
    std::function<void()> beep_;
};

}  // namespace terminal
