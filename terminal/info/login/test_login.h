// For tests: a terminal before its login, in an office that has no users yet.
#pragma once

#include "platform/test_reports.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/test_terminal.h"
#include "terminal/info/login/files/user_files.h"
#include "terminal/info/login/log_in.h"

namespace terminal {

class LoginTest : public TerminalTest {
protected:
    LoginTest() {
        session.site.siteKey = {8, 7, 6, 5, 4, 3, 2, 1};
        session.site.siteNumber = 13;
    }

    User Register(const std::string& name, const std::string& password, uint8_t flags = 0) {
        // With a zero inside, which doesn't end a key.
        const common::UserKey key{static_cast<uint8_t>(list.size()), 0, 3, 4, 5, 6, 7, 8};
        const User made{
            .name = name, .folder = "USER1\\", .record = NewUserRecord(name, password), .key = key};
        SetText(list.emplace_back().name, name);
        list.back().key = key;
        list.back().flags = flags;
        EXPECT_TRUE(WriteUserFile(made) && WriteUserList(list, session.site));
        return made;
    }

    // Gives folder and name of who got in, "failed", or "waiting". The keys are characters, with "\r" for
    // Enter, "\b" for Backspace, "\033" for Esc and "\1" for a function key.
    std::string LogInWith(LoginMode mode, const std::string& presetName, std::string_view keys) {
        user = {.mode = mode, .name = presetName};
        shown.clear();
        screen.onWait = [&] {
            lastShown = screen.Text();
            shown += lastShown + '\n';
            if (!keys.empty()) screen.Press(KeyFor(keys[0]));
            if (!keys.empty()) keys.remove_prefix(1);
        };
        try {
            const bool isIn = LogInAt(terminal, station);
            EXPECT_EQ(keys, "") << "were not asked for";
            return isIn ? user.folder + user.name : "failed";
        } catch (const platform::ScreenClosed&) {
            return "waiting";
        }
    }

    static std::string RecordPath(const User& of) { return BuildSystemFilePath(SystemFile::kUserRecord, of); }

    platform::TestReports reports;
    std::optional<std::array<uint8_t, 6>> station{{0xFF, 0xFF, 0x00, 0x12, 0xAB, 0xCD}};
    UserList list;
    User& user = session.user;
    // At all waits for a key, and at the last one.
    std::string shown;
    std::string lastShown;

private:
    static platform::Key KeyFor(char character) {
        switch (character) {
            case '\r':
                return platform::kEnter;
            case '\b':
                return platform::kBackspace;
            case '\033':
                return platform::kEsc;
            case '\1':
                return platform::FunctionKey(1);
            default:
                return platform::KeyOfChar(character);
        }
    }
};

}  // namespace terminal
