// Where the terminal's one window stands, and the key of this pass. Every screen reads and changes it.
#pragma once

#include <optional>
#include <string>

#include "platform/screen/keys.h"
#include "terminal/core/base/stock_ref.h"

namespace terminal {

using platform::Key;
using platform::kNoKey;

// A path in the menu tree: the group in the top byte, then the items chosen, 0 below the deepest.
using ScreenCode = uint32_t;

constexpr ScreenCode kTopMenuCode = 0;

constexpr int GroupOf(ScreenCode code) { return static_cast<int>(code >> 24); }
// Level 1 lies right below the group, level 3 in the lowest byte.
constexpr int ItemOf(ScreenCode code, int level) { return static_cast<int>(code >> (24 - 8 * level) & 0xFF); }

enum ScreenGroup : int {
    kOverviewGroup = 0x01,
    kQuotePageGroup,
    kRealtimeGroup,
    kChartGroup,
    kMultiChartGroup,
    kRankingGroup,
    kAnnouncementGroup,
    kFinancialGroup,
    kSectorGroup,
    kScreeningGroup,
    kToolsGroup,
    kFeaturedInfoGroup,
    kReportGroup,
    kBrokerInfoGroup,
    kInfoCentreGroup,
    kHongKongGroup,
    kFuturesGroup,
    kTradingGroup,
    kSiblingGroup,
};

enum class ScreenNumber {
    kMenu = 0x11,
    kOverview = 0x21,
    kIndexChart = 0x22,
    kList = 0x31,
    kRealtime = 0x32,
    kStockChart = 0x33,
    kMultiChart = 0x35,
    kTable = 0x36,
    kSectors = 0x37,
    kScreening = 0x38,
    kInfo = 0x41,
    kSettings = 0x61,
    kOther = 0xF1,
};

// How a screen was entered, and then where it stands with itself: what it has to do next.
enum class EntryMode {
    // Through the menus; once entered, running.
    kMenus = 0,
    // With search results to choose from; choosing a list or a security.
    kChoosing = 1,
    // By a jump; about to set its page up.
    kDirect = 2,
};

// kOwn is a cursor or a box of the screen's, which then handles Esc itself.
enum class PopupKind { kNone, kListSelector, kStockPicker, kOwn };

// While one is open the common keys are off.
enum class Dialog { kNone, kExRightsPoint, kSaveToList, kParameters };

// All that a way back needs.
struct Place {
    bool IsMenu() const { return number == ScreenNumber::kMenu; }

    ScreenNumber number = ScreenNumber::kMenu;
    ScreenCode code = kTopMenuCode;
    StockRef stock;
    int list = 0;
    bool operator==(const Place&) const = default;
};

struct ScreenContext : Place {
    static constexpr size_t kTypedLength = 6;

    // Where a chain of jumps began.
    std::optional<Place> previous;
    // Keeps the way back while a detour has one of its own.
    std::optional<Place> returnSlot;
    // Set with every new code; the screen clears it when it has begun.
    bool firstEntry = true;
    EntryMode entryMode = EntryMode::kDirect;

    // Whoever uses it up sets kNoKey.
    Key key = kNoKey;
    std::string typed;

    // Cleared while something covers the work area. A screen that finds it set again draws itself anew.
    bool redraw = true;
    PopupKind popup = PopupKind::kNone;
    Dialog dialog = Dialog::kNone;
    bool helpOpen = false;
    bool calculatorOpen = false;
    bool wizardOpen = false;
    bool quitRequested = false;

    // The screens' own. While days back isn't 0, Esc is theirs too.
    bool daysBackAllowed = false;
    int daysBack = 0;
    int indicator = 0;
    int period = 0;
    int exRightsMode = 0;
    bool turnsPages = false;
    uint8_t displayMode = 0;
    // The sector analysis takes the blocks of every kind.
    bool allBlockGroups = false;
    // What a chart draws over its own security.
    StockRef overlayStock;
};

}  // namespace terminal
