// The settings of "l2mdx.ini" that markets and their sources know.
#pragma once

#include <algorithm>
#include <string>

#include "transcoder/market/source/markets.h"

namespace transcoder {

// Of the ticks that a Level-2 source holds for each security; see MaxTickBlocks.
struct TickLimit {
    bool Enable = false;
    int MaxCount = 10240;
};

// "l2mdx.ini" as read at the start, by its keys. Nothing changes afterwards.
struct EngineSettings {
    // [PATH] The root of the data tree, without a separator at its end.
    std::string DATA = "..";

    // [SETTING] Minutes that a market runs behind the clock.
    int HkDelay = 0;
    int SSDelay = 0;
    bool EnableHk = true;
    bool Enable_ShFix = false;
    // 0: library adapters, 1: built-in clients and exchange files.
    int ShDrvMode = 1;
    int SzDrvMode = 0;
    // 1 or 2: a file driver stands in for Shanghai or for Shenzhen.
    int FileDrvMode = 0;
    bool EnableMKTDT = true;
    bool EnableShort = false;
    bool FundOnly = false;
    bool UPSZJQPJ = false;
    // Seconds.
    int MaxWriteTimeOut = 15;
    // The key "5MinData": days that a 5-minute line keeps, 0 for all.
    int FiveMinData = 0;
    // Days that a 1-minute line keeps; with 0 none is written.
    int Keep1MinDays = 0;
    bool EnableWriteHisWave = false;
    // The exchange-file sources pause after so many changed records; with 0 never.
    int RecordsOnce = 40;
    // The exchange-file sources log that a file is ready, not only what is wrong.
    bool EnableLog = true;
    // Not 0: Shenzhen has the open funds.
    int KFJJMarketID = 0;
    // The broadcast goes to the networks of "network.ini", not to the addresses of "subnets.ini".
    bool USE_IPX = true;
    // Shenzhen's Level-2 adapter makes ticks of single trades, not of what snapshots' volumes rise by.
    bool SzTickMode = false;
    // While nothing is traded, so many securities are broadcast again every so many milliseconds.
    int Push_Count_Once = 40;
    int Push_Interval = 100;
    // Off: the close asks Shenzhen's adapters for their tables once more, and merges them.
    bool DayWorkCheck = true;
    bool SingleCPU = false;

    // [TEST]
    bool CacheTick = false;
    bool CacheRuknow = false;
    // Not 0: every record is applied and written, changed or not, and broadcast so many times.
    int WriteAll = 0;
    // 1 to 60.
    int TickCacheCount = 1;
    // Seconds.
    int MaxTickInterval = 15;

    TickLimit TICKLIMIT{};
    // [CONTRACTTICK] Ticks of each security that "contract.dat" keeps; with 0 or less it is not written.
    int ContractNum = 0;

    int MarketCount() const { return EnableHk ? kMarketCount : kHongKong; }
    int DrvMode(int market) const { return market == kShanghai ? ShDrvMode : SzDrvMode; }
    int DelayOf(int market) const { return std::max(market == kHongKong ? HkDelay : SSDelay, 0); }
};

}  // namespace transcoder
