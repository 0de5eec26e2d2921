// Shanghai's connect products in "cpxx" and their closing records in "cpxxdaywork". The market's thread makes
// them and those of the sources change them, so it has a lock of its own and keeps nothing of the market but
// names. For other markets it does nothing.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "transcoder/market/day/market_context.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

class HltFiles {
public:
    explicit HltFiles(const MarketContext& context);

    // Takes both tables from the base driver, as those of today. There is no file for a table that is empty.
    void InitHlt();
    // A code that is not in the table is ignored.
    void SetHltValues(const HltValueUpdate& update);

private:
    // For holders of the lock.
    bool TakeValues(const HltValueUpdate& update);
    template <class Record>
    void MakeFile(const std::string& path, const char* title, const std::vector<Record>& records) const;

    MarketHost& host_;
    const int market_;
    const std::string productPath_;
    const std::string closingPath_;

    std::mutex lock_;
    int date_ = 0;
    std::vector<HltRecord> products_;
    // The driver is asked without the lock. The values that come meanwhile, which its answer may lack, are
    // set once more.
    bool isAsking_ = false;
    std::vector<HltValueUpdate> sinceAsked_;
};

}  // namespace transcoder
