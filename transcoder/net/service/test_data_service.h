// For tests and benchmarks: a running data service with Shanghai's data. The clock stands still unless the
// test moves it.
#pragma once

#include <memory>
#include <optional>

#include "common/text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/net/service/srv_unit.h"
#include "transcoder/net/service/test_level2_market.h"
#include "transcoder/net/service/test_terminal.h"

namespace transcoder {

// User 0 may have Shenzhen's data alone, users 1 to 9 both.
class TestDataService {
public:
    explicit TestDataService(int maxConnect = 100) {
        CreateLogDirectory();
        std::string users;
        for (int i = 1; i < 10; ++i) users += common::Format("user%d,pw\r\n", i);
        platform::ReplaceFile("cfg\\shl2user.ini", users);
        platform::ReplaceFile("cfg\\szl2user.ini", "user0,pw\r\n" + users);
        MIniFile ini;
        ini.Open(kSettingsFile);
        ini.WriteInteger("Service", "Port", port);
        ini.WriteInteger("Service", "MaxConnect", maxConnect);
        ini.Close();
        unit.emplace(market.sources, 880123);
        EXPECT_TRUE(unit->Start(true)) << Log('e');
    }

    static std::string Log(char kind) { return ReadWhole(common::Format("log\\%c240305.log", kind)); }
    std::unique_ptr<TestTerminal> Connect(int otherPort = 0) const {
        return std::make_unique<TestTerminal>(otherPort ? otherPort : port);
    }
    std::unique_ptr<TestTerminal> LoggedIn(const char* user, int otherPort = 0) const {
        auto terminal = Connect(otherPort);
        terminal->LogIn(user, "pw");
        const auto rights = terminal->ReceiveLogin();
        EXPECT_TRUE(rights && *rights >= 0) << user;
        return terminal;
    }
    static common::ServiceSecurity Share(int market = kShanghai) {
        return {static_cast<uint8_t>(market), "600000"};
    }
    // The status of the answer; nothing when the connection is closed.
    static std::optional<int32_t> AskQuote(TestTerminal& terminal, int market = kShanghai) {
        terminal.Ask(common::kTerminalFamily, common::ServiceFunction::kQuote, Share(market));
        const auto part = terminal.Receive();
        return part ? std::optional<int32_t>(part->head.status) : std::nullopt;
    }

    TestLevel2Market market{kShanghai};
    const int port = FindServicePort();
    std::optional<CSrvUnit> unit;
};

}  // namespace transcoder
