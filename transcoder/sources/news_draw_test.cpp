// Two transcoders on one data tree through nine days, in which the exchange sends its texts at any time, and
// the programs come, go and take over as a seed draws it. Whatever happens: a day's list has each text that
// was sent since the session before, once, and none besides.
#include <gmock/gmock.h>

#include <random>

#include "transcoder/announce/message_writer.h"
#include "transcoder/announce/test_index.h"
#include "transcoder/sources/news_picker.h"
#include "transcoder/sources/test_exchange.h"

namespace transcoder {
namespace {

const std::string kLists = "sysdata/realtime/Shase/";

// What a market does with its messages.
class NewsTeller {
public:
    explicit NewsTeller(MarketHost& host) : host_(host) { Restart(); }
    void Restart() {
        picker_ = std::make_unique<CNewsPicker>(host_, kShanghai);
        list_.emplace(".", 0, true);
    }
    void Open(bool isNewDay) {
        isNewDay ? list_->Reset() : list_->Resume();
        picker_->Begin();
    }
    // Also while another one has the market.
    void Look() { picker_->Look(); }
    void Tell(int most) {
        int kind = 0;
        for (NewsItem item; most > 0 && picker_->Pop(kind, item); --most)
            list_->AddMessage(item.title, item.text);
    }

private:
    MarketHost& host_;
    std::unique_ptr<CNewsPicker> picker_;
    std::optional<TZvMsg3> list_;
};

class NewsOffice {
public:
    explicit NewsOffice(unsigned seed) : random_(seed) {
        CreateLogDirectory();
        host_.marketData = &data_;
        data_.endTime = 1530;
        platform::CreateFolders(kLists);
        PutFile("netdrv.ini", "[path]\nSHMSG=msg\n");
    }

    void LiveHalfAnHour() {
        clock_.Advance((1800 - platform::WallSeconds() % 1800) * 1000);
        const common::CalendarTime now = platform::WallTime();
        for (int i = Draw(3); i > 0; --i) Send();
        if (Draw(10) == 0) Stop(Draw(2));
        const int weekDay = common::WeekDay(common::DayNumber(now));
        if (weekDay == 0 || weekDay == 6) return;
        if (now.Hhmm() >= 900 && now.Hhmm() < 1530) Work(now.Date8());
        if (now.Hhmm() == 1530) Close();
        // Who is started behind the close opens once more.
        if (now.Hhmm() == 1800 && Draw(4) == 0) {
            SendNew();
            Open(now.Date8(), 0);
            TellAll();
            Close();
        }
    }
    std::vector<std::string> List() const {
        std::vector<std::string> found;
        const std::string texts = date_ == 0 ? "" : ReadWhole(kLists + "shmsg1.txt");
        for (const auto& item : ReadIndexItems(kLists + "shmsg1.idx"))
            found.emplace_back(TextOf(item, texts));
        return found;
    }
    // What the list has to have; nothing while that isn't settled.
    const std::optional<std::set<std::string>>& Due() const { return due_; }

private:
    int Draw(int count) { return static_cast<int>(random_() % count); }

    void Send() {
        if (Draw(6) > 0 || sent_ == 0) return SendNew();
        Put(Draw(sent_), 1);
    }
    // It may come late.
    void SendNew() { Put(sent_++, Draw(4) == 0 ? 1700 : 1); }
    void Put(int text, int secondsAgo) {
        const std::string content = "text " + std::to_string(text);
        PutFileOf(platform::WallSeconds() - secondsAgo, common::Format("msg\\%d.txt", text), content);
        owed_.insert(content);
        due_.reset();
    }

    void Stop(int teller) {
        tellers_[teller].Restart();
        if (holder_ == teller) holder_.reset();
    }
    void Open(int date, int teller) {
        if (date != date_) {
            if (date_ != 0) BackUp();
            told_.clear();
        }
        tellers_[teller].Open(std::exchange(date_, date) != date);
        holder_ = teller;
    }
    void Work(int date) {
        // The source begins its day before the market does.
        for (NewsTeller& teller : tellers_) teller.Look();
        if (!holder_ || Draw(8) == 0) Open(date, Draw(2));
        // It may be stopped before it has told the rest.
        if (Draw(4) == 0) return tellers_[*holder_].Tell(Draw(4));
        TellAll();
    }
    void TellAll() {
        for (int i = 0; i < 2; ++i) {
            tellers_[*holder_].Look();
            tellers_[*holder_].Tell(1000);
            clock_.Advance(31'000);
        }
        told_.merge(owed_);
        owed_.clear();
        due_ = told_;
    }
    void Close() {
        // The day has these, however often they were sent.
        for (const std::string& text : List()) {
            told_.insert(text);
            owed_.erase(text);
        }
        if (holder_) BackUp();
        holder_.reset();
    }
    void BackUp() const {
        const std::string folder = common::Format("%s%d.DAT/", kLists.c_str(), date_);
        platform::CreateFolder(folder);
        for (const std::string name : {"shmsg1.idx", "shmsg1.txt"})
            platform::ReplaceFile(folder + name, ReadWhole(kLists + name));
    }

    std::mt19937 random_;
    const platform::TestFolder folder_;
    platform::ManualClock clock_{{2024, 3, 4, 0, 0, 0}};
    TestHost host_;
    CMarketData data_{host_, kShanghai};
    NewsTeller tellers_[2] = {NewsTeller(host_), NewsTeller(host_)};
    // Who has the market, and the day of the list.
    std::optional<int> holder_;
    int date_ = 0;
    int sent_ = 0;
    // Sent since a session has last told all, and what the day's sessions have told.
    std::set<std::string> owed_;
    std::set<std::string> told_;
    std::optional<std::set<std::string>> due_;
};

TEST(NewsDraw, WhoeverHasTheMarketADayHasWhatWasSentSinceTheLastOnce) {
    constexpr int kHalfHours = 9 * 48;
    for (unsigned seed = 1; seed <= 4; ++seed) {
        NewsOffice office(seed);
        for (int i = 0; i < kHalfHours; ++i) {
            office.LiveHalfAnHour();
            if (!office.Due()) continue;
            ASSERT_THAT(office.List(), testing::UnorderedElementsAreArray(*office.Due()))
                << "seed " << seed << ", " << platform::WallTime().Date8() << ' '
                << platform::WallTime().Hhmm();
        }
    }
}

}  // namespace
}  // namespace transcoder
