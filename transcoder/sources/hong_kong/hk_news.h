// Hong Kong's announcements, which an outside service lists in the index "hkmsg1.idx" of the market's
// realtime folder: hands out each that was added today, with its number and title. For the market's thread.
#pragma once

#include <deque>
#include <string>

#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

// Between two looks at the file.
constexpr int kHkNewsMillis = 30000;

class HkNews {
public:
    explicit HkNews(const std::string& folder) : path_(folder + "\\hkmsg1.idx") {}

    // False while there is nothing new.
    bool Pop(NewsItem& item);

private:
    void LookAtIndex();

    const std::string path_;
    // Paced ticks.
    uint64_t dueAt_ = 0;
    // The date of the latest look, YYYYMMDD, and the number of items seen on it.
    int date_ = 0;
    int64_t seen_ = 0;
    std::deque<NewsItem> waiting_;
};

}  // namespace transcoder
