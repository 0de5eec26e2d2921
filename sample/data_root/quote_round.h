// A quote file as its exchange writes it while it trades: over in place, record by record, round and round.
// Failures are thrown.
#pragma once

#include "platform/files.h"
#include "sample/day/made_day.h"

namespace sample {

// What the file consists of. The lengths of its parts stay the same through the day.
struct QuoteForm {
    const char* path;
    // Of the file's securities in the listing, in its order.
    std::vector<size_t> places;
    // Stands before so many records, which are so long together.
    std::string (*makeHead)(const MadeDay& day, size_t count, size_t length);
    std::string (*makeRecord)(const MadeDay& day, size_t place);
    std::string (*makeEnd)(std::string_view before);

    std::string MakeFile(const MadeDay& day) const;
};

class QuoteRound {
public:
    // Writes the file whole.
    QuoteRound(QuoteForm form, const MadeDay& day);

    // Writes the parts whose turn has come in so many milliseconds of the day, but no more than one round.
    void GoOn(const MadeDay& day, int64_t millis);
    // All of the file. Its head comes last, which may tell that the day is over.
    void WriteAll(const MadeDay& day);

private:
    int64_t PartCount() const { return std::ssize(form_.places) + 2; }
    std::string MakeNext(const MadeDay& day) const;
    void WriteNext(const MadeDay& day);

    QuoteForm form_;
    size_t recordsLength_;
    std::string content_;
    platform::File file_;
    // Whose turn it is, and where it lies.
    int64_t part_ = 0;
    size_t offset_ = 0;
    // Of the time, in milliseconds times parts: what wasn't enough for a further one.
    int64_t rest_ = 0;
};

}  // namespace sample
