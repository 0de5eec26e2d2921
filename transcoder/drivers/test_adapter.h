// For tests: a library adapter whose driver is a played one, in a folder of its own, on the morning of
// 2024-03-05. The adapter's pauses move the clock. The market has the categories of a first start.
#pragma once

#include "platform/test_wait.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/drivers/driver_adapter.h"
#include "transcoder/drivers/test_driver/played_driver.h"
#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"

namespace transcoder {

using platform::Eventually;

// Records begin with their code.
template <class Record>
Record WithCode(std::string_view code, Record record = {}) {
    code.copy(reinterpret_cast<char*>(&record), 6);
    return record;
}

// Arguments behind the settings go to the adapter's constructor, behind the host.
template <class Adapter>
class TestAdapter {
public:
    template <class... Arguments>
    TestAdapter(const DriverRole& driverRole, const std::string& library, const char* section,
                const EngineSettings& settings = {}, Arguments&... arguments)
        : role(driverRole), driver(PathOf(library)), host(settings) {
        const int market = role.isShanghai ? kShanghai : kShenzhen;
        CopySampleSettings();
        MIniFile ini;
        ini.Open(kSettingsFile);
        ini.WriteString(section, "Dll", PathOf(library));
        ini.WriteString(section, "Enable", "1");
        ini.Close();
        data = std::make_unique<CMarketData>(host, market);
        EXPECT_TRUE(data->LoadCategories());
        host.marketData = data.get();
        played = MakePlayedMarket(role, 20240305, 93500, 0);
        driver->Play(played);
        driver->TakeCalls();
        MakeAdapter(arguments...);
    }
    // A new one in the place of the old.
    template <class... Arguments>
    void MakeAdapter(Arguments&... arguments) {
        adapter.reset();
        adapter = std::make_unique<Adapter>(host, arguments...);
        host.quoteDriver = host.baseDriver = adapter.get();
    }

    bool LogIn() {
        driver->Play(played);
        return adapter->Start() && IsLoggedIn();
    }
    bool IsLoggedIn() {
        return Eventually(
            [&] { return adapter->IsWorking() && adapter->IsQuoteReady(platform::WallTime().Date8()); });
    }
    QuoteRecord Quote(std::string_view code) const {
        QuoteRecord quote{};
        EXPECT_TRUE(adapter->GetStockByCode(code, quote)) << code;
        return quote;
    }
    void Push(uint8_t dataKind, const PlayedPush& push, bool isCompressed = false) {
        driver->Push(dataKind, push.Body(), isCompressed);
        Settle();
    }
    // Waits until the adapter has applied what was pushed: it takes the time of one push more.
    void Settle() {
        const uint32_t mark = ++pushTime_;
        driver->Push(role.pushKind, PlayedPush(mark).Body(), false);
        EXPECT_TRUE(Eventually([&] { return adapter->MarketTime() == static_cast<int>(mark); }));
    }

    const DriverRole role;
    const platform::TestFolder folder;
    TestLogs logs;
    const PlayedDriverLibrary driver;
    TestHost host;
    std::unique_ptr<CMarketData> data;
    // What the driver has from the next login on.
    PlayedMarket played;
    std::unique_ptr<Adapter> adapter;

private:
    static std::string PathOf(const std::string& library) { return std::string(TEST_DRIVERS "/") + library; }

    uint32_t pushTime_ = 100000;
};

}  // namespace transcoder
