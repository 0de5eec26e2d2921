#include "terminal/core/service_login.h"

#include "terminal/core/base/fields.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using namespace platform;

struct MadeService : DataService {
    explicit MadeService(uint16_t loginResult) : result(loginResult) {}

    bool Connect(const IpxAddress& address) override {
        return isConnected = CarrierAddress(address).port == 9000;
    }
    void Disconnect() override { isConnected = false; }
    bool IsConnected() override { return isConnected; }
    std::optional<uint16_t> Login(const std::string& user, const std::string& password) override {
        login = user + '/' + password;
        return KeepLoggedIn();
    }
    std::optional<uint16_t> KeepLoggedIn() override {
        isConnected = result.value_or(kRefused) != kRefused;
        return result;
    }
    std::optional<OrderQueues> RequestOrderQueue(const StockKey& key) override {
        return key.market == queueMarket ? std::optional(OrderQueues{}) : std::nullopt;
    }

    std::optional<uint16_t> result;
    bool isConnected = false;
    std::string login;
    int queueMarket = -1;
};

using ServiceLoginTest = TerminalTest;

TEST_F(ServiceLoginTest, KeepsTheLinkForRightsOrForTurbo) {
    PutFile(ConfigPath("L2.INI"), "[Gateway]\nNet=7F000001\nNode=000000000001\nSocket=9000\n");
    const struct {
        LoginMode mode;
        bool turbo;
        uint16_t result;
        const char* outcome;
    } cases[] = {{LoginMode::kAnonymous, false, 0x80, ""},
                 {LoginMode::kCard, true, 0x80, "trilk/trilk linked turbo"},
                 {LoginMode::kAnonymous, true, 3, "trilk/trilk"},
                 {LoginMode::kNetNode, false, 0x80, "ME/node refused"},
                 {LoginMode::kNetNode, true, 0x80, "ME/node linked turbo refused"},
                 {LoginMode::kNetNode, true, 0, "ME/node refused"},
                 {LoginMode::kNetNode, false, 2, "ME/node linked SZ"},
                 {LoginMode::kRegistered, true, 1, "ME/12345678 linked turbo SH"}};
    for (const auto& given : cases) {
        Session made;
        made.user.mode = given.mode;
        made.user.name = "ME";
        SetText(made.user.record.password, "12345678");
        made.user.record.entryCount = 1;
        made.site.nodePassword = "node";
        made.switches.turbo = given.turbo;
        made.service = std::make_unique<MadeService>(given.result);
        ConnectDataService(made, ReadGatewayAddress());
        EXPECT_EQ(static_cast<MadeService&>(*made.service).login +
                      (made.service->IsConnected() ? " linked" : "") + (made.isTurbo ? " turbo" : "") +
                      (made.HasLevel2(kShanghai) ? " SH" : "") + (made.HasLevel2(kShenzhen) ? " SZ" : "") +
                      (made.isLevel2Away ? " refused" : ""),
                  given.outcome);
    }
}

TEST_F(ServiceLoginTest, TakesTheRightsOfAServiceThatComesLater) {
    PutFile(ConfigPath("L2.INI"), "[Gateway]\nNet=7F000001\nNode=000000000001\nSocket=9000\n");
    auto& service = static_cast<MadeService&>(*(session.service = std::make_unique<MadeService>(0)));
    service.result.reset();
    context.stock = kShenzhenBank;
    context.code = DefaultRealtimeCode(terminal, kShenzhen);
    ConnectDataService(session, ReadGatewayAddress());

    // What is known, and whether the page shows its security anew.
    const auto follow = [&] {
        tables.TakeChange(kShenzhenBank, kWindowChange);
        FollowDataService(terminal);
        return std::string(session.HasLevel2(kShanghai) ? "SH " : "") +
               (session.HasLevel2(kShenzhen) ? "SZ " : "") + (session.isLevel2Away ? "away " : "") +
               (tables.HasChange(kShenzhenBank, kWindowChange) ? "anew" : "");
    };
    EXPECT_EQ(follow(), "away ");
    service.result = 2;
    EXPECT_EQ(follow(), "SZ anew");
    EXPECT_EQ(session.switches.displayFormat, DisplayFormat::kLevel2);
    EXPECT_EQ(context.code, MakeCode(kRealtimeGroup, 2, FirstLevel2Picture(terminal)));
    service.result.reset();
    EXPECT_EQ(follow(), "SZ away anew");
    service.result = 2;
    EXPECT_EQ(follow(), "SZ anew");
    // Its source was still starting.
    service.queueMarket = kShanghai;
    EXPECT_EQ(follow(), "SZ ");
    clock.Advance(30'000);
    EXPECT_EQ(follow(), "SH SZ ");
}

TEST_F(ServiceLoginTest, AsksForTheDisplayFormatOnlyWithRightsAndForTenSeconds) {
    DisplayFormat& format = session.switches.displayFormat;
    ChooseDisplayFormat(terminal);
    EXPECT_EQ(format, DisplayFormat::kNotChosen);

    session.level2Rights[kShenzhen] = true;
    const std::tuple<std::vector<Key>, DisplayFormat, uint64_t> cases[] = {
        {{KeyOfChar('2')}, DisplayFormat::kLevel1, 0},
        {{kRight, KeyOfChar('1')}, DisplayFormat::kLevel2, 0},
        {{kRight, kEsc, kRight, kEnter}, DisplayFormat::kLevel2, 0},
        {{kLeft}, DisplayFormat::kLevel1, 10'000}};
    for (const auto& [keys, chosen, millis] : cases) {
        format = DisplayFormat::kNotChosen;
        for (const Key key : keys) screen.Press(key);
        const uint64_t start = TickMillis();
        ChooseDisplayFormat(terminal);
        EXPECT_EQ(format, chosen);
        EXPECT_EQ(TickMillis() - start, millis);
    }
    EXPECT_THAT(screen.Text(), ::testing::StartsWith("时间 1秒 请选择"));
}

}  // namespace
}  // namespace terminal
