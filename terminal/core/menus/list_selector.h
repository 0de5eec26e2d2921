// The grid in which the user chooses a list, an index or a period. See picking.h for how it is run.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/menus/picking.h"

namespace terminal {

// The numbers are the kinds of ResolveListNumber.
enum class SelectorKind {
    kIndexes = 0,
    kOwnLists = 1,
    kCategories = 2,
    // First a kind of blocks, then one of them. The kind is asked for again only after a reset.
    kBlocks = 3,
    kPeriods = 5,
    kExtraGroups = 7,
    // All blocks, or those of one kind.
    kBlockGroups = 8,
    kScreeningScopes = 9,
};

struct Selection {
    PickState state = PickState::kOpen;
    // From 0: the place among AllIndexes, the periods or the lists offered. Of a block its kind x 256 + its
    // place.
    int choice = 0;
    // The number of the list that was chosen; 0 for an index or a period.
    int list = 0;
};

class ListSelector {
public:
    explicit ListSelector(Terminal& terminal) : terminal_(terminal) {}

    // Opens it when it is closed. A single item is chosen at once.
    Selection RunListSelector(SelectorKind kind);
    // A whole pass of a screen that lets the user choose its list: the common keys, and then the selector
    // unless a pop-up covers it. Nothing until one is chosen.
    std::optional<int> ChooseList(SelectorKind kind);
    // Closes it, and forgets the kind of blocks.
    void Reset();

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
    Selection Choose();
    void MoveCursor(int to);
    void DrawListSelectorPage();
    void DrawFrame(bool highlighted);
    int Count() const { return static_cast<int>(items_.size()); }

    Terminal& terminal_;
    SelectorKind kind_ = SelectorKind::kIndexes;
    // 0 while none is chosen.
    int blockKind_ = 0;
    std::string title_;
    std::vector<Item> items_;
    int cursor_ = 0;
};

}  // namespace terminal
