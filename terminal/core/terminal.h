// All that one run of the terminal keeps. Screens and pop-ups reach each other through it; what lies below
// them is handed only the members that it needs. Used by one thread.
#pragma once

#include "platform/screen/screen.h"
#include "terminal/core/config/configuration.h"
#include "terminal/core/config/info_menus.h"
#include "terminal/core/config/reports.h"
#include "terminal/core/config/user_settings.h"
#include "terminal/core/draw/painter.h"
#include "terminal/core/history/bar_history.h"
#include "terminal/core/live/bottom_line.h"
#include "terminal/core/live/notices.h"
#include "terminal/core/live/receiver.h"
#include "terminal/core/live/recent_events.h"
#include "terminal/core/menus/dispatcher.h"
#include "terminal/core/menus/keyboard_wizard.h"
#include "terminal/core/menus/list_dialogs.h"
#include "terminal/core/popups/calculator.h"
#include "terminal/core/popups/help_window.h"
#include "terminal/core/popups/keyboard_lock.h"
#include "terminal/core/popups/popup_stack.h"
#include "terminal/core/screen_context.h"
#include "terminal/core/tables/own_tables.h"
#include "terminal/core/tables/side_data.h"
#include "terminal/core/tables/stock_lists.h"
#include "terminal/core/tables/trade_cache.h"
#include "terminal/core/unread_files.h"

namespace terminal {

struct Terminal {
    explicit Terminal(platform::Screen& itsScreen) : screen(itsScreen) {}
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    platform::Screen& screen;
    Session session;
    UserSettings settings{session};

    QuoteTables tables;
    SideData side;
    CustomLists customLists{session, tables, [this] { screen.Bell(); }};
    StockLists lists{tables, customLists};
    AlarmTable alarms{session, tables};
    OwnTables ownTables{customLists, alarms};
    TradeCache trades{session, tables};
    BarHistory history{tables, trades, settings.config};
    RecentEvents recent;

    Configuration configuration;
    InfoMenus infoMenus;
    std::vector<ReportEntry> reportMenu;
    ReportDate reportDate;

    UnreadFiles unreadFiles;
    // The latest picture of the screen, on its way to the user's folder.
    std::shared_ptr<DiskTask> savingDump;

    Fonts fonts;
    Painter paint{screen.GetPicture(), fonts, settings.config, tables};

    ScreenContext context;
    BottomLine bottomLine{*this};
    PopupStack popups{*this};
    Dispatcher dispatcher{*this};

    KeyboardWizard wizard{*this};
    SaveToCustomListDialog saveDialog{*this};
    HelpWindow help{*this};
    Calculator calculator{*this};
    KeyboardLock lock{*this};
    NoticeBox notice{*this};
    Receiver receiver{*this};
};

}  // namespace terminal
