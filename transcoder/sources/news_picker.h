// The announcements that the exchanges' software drops as text files into a market's two folders of
// "netdrv.ini"; those of Shenzhen only with SpecialSzGG. Each text is handed out once a day, however often
// the exchange sends it, and not when the market's list of an earlier day has it.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <limits>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "platform/files.h"
#include "transcoder/market/source/quote_driver.h"
#include "transcoder/sources/earlier_news.h"

namespace transcoder {

class CNewsPicker {
public:
    // Shanghai or Shenzhen.
    CNewsPicker(MarketHost& host, int market) : host_(host), market_(market) {}

    // For the market's thread, when a session begins. Who may have had the market since the last one is seen
    // from its lists. What today's list has comes again.
    void Begin();
    // For another thread, as often as it likes: the folders are listed every 30 s from the first Begin on,
    // and not while texts wait.
    void Look();
    // For any thread. The kind is 0 for messages, 1 for notes.
    bool Pop(int& kind, NewsItem& item);

private:
    // Name and time: a name may be used again.
    using Text = std::pair<std::string, int64_t>;

    // False while the file server can't tell what was told.
    bool BeginAnew(int session);
    void Pick(int kind, const std::string& folder);
    bool Queue(int kind, const std::string& path, const platform::FileInfo& listed);

    MarketHost& host_;
    const int market_;
    // Of the latest session.
    EarlierNews earlier_;
    std::array<std::set<Text>, 2> picked_;
    // By path the hash of the text that it had last.
    std::map<std::string, size_t> told_;

    std::mutex lock_;
    uint64_t dueAt_ = std::numeric_limits<uint64_t>::max();
    // Sessions are counted: the latest, and the one whose texts wait.
    int begun_ = 0;
    int current_ = 0;
    // With their kinds.
    std::deque<std::pair<int, NewsItem>> waiting_;
};

}  // namespace transcoder
