// The texts that others bring for a trading day: the exchange's list of collateral, its key indexes, the
// lists of its funds, and a prepared page of bond interest. Their folders may be on a share that hangs: the
// market takes what has come, and goes on without the rest. For the market's thread.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "transcoder/market/day/side_files.h"
#include "transcoder/market/reference/etf_pages.h"

namespace transcoder {

// Lacks what there is no file of, or for the lists no folder, and what hasn't come yet.
struct DayTexts {
    // YYYYMMDD.
    int date = 0;
    std::optional<std::string> collateral;
    std::optional<std::string> keyIndexes;
    std::optional<std::string> bondPage;
    std::optional<std::vector<EtfList>> etfLists;
    bool operator==(const DayTexts&) const = default;
};

class DayTextReader {
public:
    DayTextReader(int market, std::string dataRoot)
        : market_(market), dataRoot_(std::move(dataRoot)), files_(market) {}

    // Has the texts of the date read, also those that are here, and waits for them a moment.
    void Read(int date);
    // Every minute: has what can't be read tried again. True when something new has come.
    bool Look();
    // Those of the date that have come.
    const DayTexts& Get(int date) const;

private:
    void AskAgain();
    // The read gives false when it is to be tried again.
    template <class Value>
    void Add(const char* name, const std::string& path, std::optional<Value> DayTexts::*place,
             std::function<bool(std::optional<Value>& value)> read);
    void AddText(const char* name, const std::string& path, const char* missing,
                 std::optional<std::string> DayTexts::*place);

    const int market_;
    const std::string dataRoot_;
    DayTexts texts_;
    uint64_t dueAt_ = 0;
    SideFiles files_;
};

}  // namespace transcoder
