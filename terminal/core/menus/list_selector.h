// The grid in which the user chooses a list, an index or a period. On the way to a screen the dispatcher
// shows it as a page: the window has the choice then.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "terminal/core/menus/page.h"

namespace terminal {

// The numbers are the kinds of ResolveListNumber.
enum class SelectorKind {
    kIndexes = 0,
    kOwnLists = 1,
    kCategories = 2,
    // First a kind of blocks, then one of them.
    kBlocks = 3,
    kPeriods = 5,
    kExtraGroups = 7,
    // All blocks, or those of one kind.
    kBlockGroups = 8,
    kScreeningScopes = 9,
};

struct Selection {
    // From 0: the place among AllIndexes, the periods or the lists offered. Of a block its kind x 256 + its
    // place.
    int choice = 0;
    // The number of the list that was chosen; 0 for an index or a period.
    int list = 0;
    std::optional<StockRef> index = {};
};

class ListSelector : public Page {
public:
    using Chosen = std::function<void(const Selection&)>;

    ListSelector(Terminal& terminal, Chosen chosen) : terminal_(terminal), chosen_(std::move(chosen)) {}

    // For the next time that it is entered.
    void SetKind(SelectorKind kind) { kind_ = kind; }

    // A single item is chosen at once.
    void Enter(Entry entry) override;
    void HandleKey(Key key, std::string_view typed) override;
    void Draw(Due due) override;
    std::string_view HelpTopic() const override { return "SEL_KIND"; }

private:
    struct Item {
        std::string name;
        int choice = 0;
    };

    void Open();
    void AddItems();
    void AddCustomLists(int kind, int firstChoice);
    void AddBlockGroups(int first);
    void Add(std::string name, int choice);
    void Choose();
    void MoveCursor(int to);
    void DrawFrame(bool highlighted);
    int Count() const { return static_cast<int>(items_.size()); }

    Terminal& terminal_;
    const Chosen chosen_;
    SelectorKind kind_ = SelectorKind::kIndexes;
    // 0 while none is chosen.
    int blockKind_ = 0;
    std::string title_;
    std::vector<Item> items_;
    int cursor_ = 0;
};

}  // namespace terminal
