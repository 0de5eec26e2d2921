// The texts that others bring for a trading day: the exchange's list of collateral, its key indexes, the
// lists of its funds, and a prepared page of bond interest. Their folders may be on a share that hangs, so a
// thread of its own reads them. The market's thread takes what has come, and goes on without the rest.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "transcoder/base/thread.h"
#include "transcoder/base/thread_requests.h"
#include "transcoder/market/day/published.h"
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
    DayTextReader(int market, std::string dataRoot) : market_(market), dataRoot_(std::move(dataRoot)) {}

    // Reads the texts of the date, also those that are here, and waits for them a moment. What comes later is
    // there as soon as its share answers; what can't be read is tried again.
    void Read(int date);
    // Those of the date that have come. Another object when there is something new.
    std::shared_ptr<const DayTexts> Get(int date) const;

private:
    // Gives false when it is to be tried again.
    using Step = std::function<bool(DayTexts& texts)>;

    void Run();
    void Look();
    std::vector<Step> StepsOf(int date);
    bool Take(const Step& step);
    bool ReadText(const std::string& path, const char* missing, std::optional<std::string>& text);
    bool ReadEtfLists(DayTexts& texts);

    const int market_;
    const std::string dataRoot_;
    // 0 when the thread has begun with it.
    std::atomic<int> askedDate_ = 0;
    Published<const DayTexts> texts_;

    // For the thread.
    std::vector<Step> left_;
    uint64_t dueAt_ = 0;

    ThreadRequests requests_;
    MThread thread_;
};

}  // namespace transcoder
