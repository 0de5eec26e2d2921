// For tests: a terminal on its top menu whose pages are driven by keys.
#pragma once

#include <cctype>

#include "platform/screen/key_names.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/test_terminal.h"

namespace terminal {

class KeysTest : public TerminalTest {
protected:
    KeysTest() {
        config.wizardOff = 1;
        terminal.configuration.overviewMenus = {
            {"上证大盘", {{"上证领先", '2', kShanghai, "000001"}, {"上证50", '1', kShanghai, "000016"}}},
            {"深证大盘", {{"深证成指", '1', kShenzhen, "399001"}, {"深证领先", '2', kShenzhen, "399001"}}},
            {"综合",
             {{"统计", '8', kShanghai, ""},
              {"走势", '3', kShanghai, "000300"},
              {"50", '1', kShanghai, "000016"}}},
            {"香港指数", {{"恒生指数", '1', kHongKong, "HSI"}}}};
        Start(kTopMenuCode);
    }

    // Without a way back.
    void Start(ScreenCode code) {
        context = {};
        GoToScreen(terminal, code);
        Pass(kNoKey);
    }

    void Pass(Key key) {
        context.key = terminal.popups.HandleKey(key);
        terminal.dispatcher.RunPage();
    }

    // Keys by the names that scripts give them and texts to type, set apart by blanks. Each key is followed
    // by a pass without one.
    void Press(std::string_view keys) {
        for (const std::string_view word : common::Split(keys, ' '))
            for (const Key key : KeysOf(word)) {
                Pass(key);
                Pass(kNoKey);
            }
    }

    // With so many categories, the indexes' included, and one security in each.
    void AddMarket(int market, int categories) {
        std::vector<MadeCategory> made;
        for (int i = 0; i < categories; ++i)
            made.push_back(
                {"类别", {common::Format(market == kHongKong ? "%d01%02d" : "%d990%02d", market, i)}});
        MakeMarket(tables, market, made);
    }

    // The last of Shanghai, with two groups. Its security is in the second.
    void AddExtraCategory() {
        const int category = tables.Market(kShanghai).categoryCount - 1;
        tables.ChangeSlot(kShanghai, tables.Category(kShanghai, category).first)->group = 1;
        tables.SetExtraCategory({.category = category, .name = "中证指数", .groups = {"规模", "行业"}});
    }

    void BringReports() {
        SetText(config.provider, "DEVIRO");
        PutFile(DataPath("ZADA\\HDBB\\HDBBTIME.TXT"), "20240301");
    }

private:
    static std::vector<Key> KeysOf(std::string_view word) {
        // Four digits are a text, although they could be a key's word.
        const Key named = !word.empty() && std::isupper(word.front()) ? platform::ParseKey(word) : kNoKey;
        if (named != kNoKey) return {named};
        std::vector<Key> keys;
        for (const char character : word) keys.push_back(platform::KeyOfChar(character));
        return keys;
    }
};

}  // namespace terminal
