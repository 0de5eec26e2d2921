// A market of the upstream server: the made day's quotes as it answers and pushes them. Its securities have
// their places in the name-code table for the whole day.
#pragma once

#include "common/datatree/kind_file.h"
#include "sample/day/made_day.h"
#include "sample/upstream/made_details.h"

namespace sample {

class UpstreamMarket {
public:
    // The number is one of those that requests name. The securities get the categories of the kind file.
    UpstreamMarket(uint8_t number, const MadeDay& day, const common::KindFile& kinds);

    uint8_t GetNumber() const { return number_; }
    const std::vector<UpstreamSecurity>& GetSecurities() const { return securities_; }

    // The day's new quotes, which are pushed; a quiet step still tells the time. The second is the clock's:
    // the day has none behind its close.
    std::vector<UpstreamPush> Follow(const MadeDay& day, int second);
    // What a client gets that has just registered.
    std::vector<UpstreamPush> TellAll() const;

    // So many days off.
    UpstreamPush TellTime(int days = 0) const;
    // A quote of a security behind the table.
    UpstreamPush TellStranger() const;

    common::UpstreamMarket GetInfo() const;
    const std::vector<common::UpstreamType>& GetTypes() const { return types_; }
    // The frames of the answer; none for a page behind the end of its table, and for what it doesn't have.
    std::vector<MessageData> Answer(common::UpstreamFunction function, uint16_t start) const;

private:
    using Chosen = std::vector<const UpstreamSecurity*>;

    struct Functions {
        common::UpstreamFunction codes, indexes, stocks, snapshots, indexPush, snapshotPush;
    };
    static Functions FunctionsOf(uint8_t number);

    bool IsLevel2() const { return number_ == common::kUpstreamShanghaiL2; }
    void List(const MadeDay& day, const common::KindFile& kinds);
    common::StockSnapshotL2Record MakeQuote(const Security& security, const Quote& quote,
                                            const UpstreamSecurity& before) const;
    Chosen All() const;

    void TellMarks(std::vector<UpstreamPush>& pushes) const;
    void TellCloses(std::vector<UpstreamPush>& pushes) const;
    void TellQuotes(const Chosen& securities, std::vector<UpstreamPush>& pushes) const;

    std::vector<MessageData> MakeIndexes(const Chosen& securities) const;
    std::vector<MessageData> MakeSnapshots(const Chosen& securities) const;
    std::vector<MessageData> MakePage(uint16_t start) const;
    std::vector<MessageData> MakePrefixes() const;

    const uint8_t number_;
    const int exchange_;
    const Functions functions_;
    // Shenzhen's, so that clients meet both forms.
    const bool isPlain_;
    const uint32_t date_;
    uint32_t time_ = 0;
    Phase phase_ = Phase::kBeforeCall;

    std::vector<common::UpstreamType> types_;
    std::vector<common::UpstreamCode> codes_;
    // In the order of the codes, as are their places in the day's listing.
    std::vector<UpstreamSecurity> securities_;
    std::vector<size_t> listed_;
    MadeDetails details_;
};

}  // namespace sample
