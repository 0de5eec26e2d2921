// For tests: the pages about one security, opened as a detour.
#pragma once

#include "terminal/core/menus/test_keys.h"
#include "terminal/core/tables/test_ticks.h"
#include "terminal/info/security/company_facts.h"
#include "terminal/info/security/company_text.h"
#include "terminal/info/security/index_minutes.h"
#include "terminal/info/security/period_report.h"
#include "terminal/info/security/price_table.h"
#include "terminal/info/security/security_pages.h"
#include "terminal/info/security/share_changes.h"
#include "terminal/info/security/trade_details.h"

namespace terminal {

class SecurityPages : public KeysTest {
protected:
    static constexpr ScreenCode kRealtimeCode = 0x03020100;
    static constexpr ScreenCode kListCode = 0x02010000;

    SecurityPages() {
        SetScreens({{ScreenId::kRealtime, Make<EmptyPage>},
                    {ScreenId::kIndexMinutes, Make<IndexMinutes>},
                    {ScreenId::kTradeDetails, Make<TradeDetails>},
                    {ScreenId::kPriceTable, Make<PriceTable>},
                    {ScreenId::kIndexPeriodReport, Make<PeriodReport>},
                    {ScreenId::kStockPeriodReport, Make<PeriodReport>},
                    {ScreenId::kShareChanges, Make<ShareChanges>},
                    {ScreenId::kCompanyText, Make<CompanyText>},
                    {ScreenId::kCompanyFacts, Make<CompanyFacts>}});
    }

    // From a real-time screen that was itself opened from a list.
    void Open(ScreenCode code, StockRef stock, int item = 0) {
        Start(kListCode);
        RememberScreen(terminal);
        JumpToScreen(terminal, kRealtimeCode);
        context.stock = stock;
        Pass(kNoKey);
        RememberScreen(terminal);
        GoToScreen(terminal, code);
        context.item = item;
        Pass(kNoKey);
    }

    // Of a table; a row of the second block is 20 further on.
    std::string Row(int row, int blockWidth = 640) {
        const int left = row / 20 * blockWidth;
        const int top = 57 + 19 * (row % 20);
        return screen.Text({left + 1, top, std::min(left + blockWidth - 2, 638), top + 15});
    }

    // A quote of the bank, as the receiver takes it.
    void Trade(int32_t price, uint32_t volume) {
        QuoteSlot& slot = *tables.ChangeSlot(kBank);
        slot.last = price;
        slot.volume = volume;
        terminal.trades.NoteQuote(kBank, 30);
        tables.ChangeQuote(kBank)->changed |= kAllChanged;
        Pass(kNoKey);
    }
};

}  // namespace terminal
