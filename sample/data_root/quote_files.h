// The files in which the two exchanges tell a made day's quotes, in the folder "exchange" of the working
// folder: Shanghai's "mktdt00.txt" and, for bonds and repos, "mktdt02.txt"; Shenzhen's "sjshq.dbf", and
// "hghqn.dbf" for its B-to-H shares. Failures are thrown.
#pragma once

#include "sample/data_root/quote_round.h"

namespace sample {

constexpr char kShanghaiQuotes[] = "exchange/mktdt00.txt";
constexpr char kShanghaiBondQuotes[] = "exchange/mktdt02.txt";
constexpr char kShenzhenQuotes[] = "exchange/sjshq.dbf";
constexpr char kBToHQuotes[] = "exchange/hghqn.dbf";

// All of them, each replaced whole.
void WriteQuoteFiles(const MadeDay& day);

// Those of a day that is being played.
class PlayedQuotes {
public:
    explicit PlayedQuotes(const MadeDay& day);

    // Goes on to this time of the day, in milliseconds. Behind its last step the files are left whole.
    void Follow(const MadeDay& day, int64_t millis);

private:
    std::vector<QuoteRound> rounds_;
    // Of the day: its latest step, and the time that the files have been written until.
    int second_;
    int64_t millis_;
};

}  // namespace sample
