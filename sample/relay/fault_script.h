// How a test makes one of the servers misbehave: a line for each fault. Only the first line waits for its
// chance, which it takes once.
//
//     refuse N       request N is answered with an error: 0 is the login
//     wrong count    the market information counts another number of codes
//     change date    the market's status tells another date
//     fall silent    the link gets no more answers or pushes
//
// The relay server alone:
//
//     skip block     the first of several blocks of a table isn't sent
//
// The upstream server alone:
//
//     ignore N       request N gets no answer
//     short login    the login's answer is cut
//     old date       the market information is of another day
//     no pages       a table says that it has no page
//     repeat page    the next page is the same one again
//     wrong place    a push is of a security behind the table
//     break frame    the checksum of a push is wrong
//     hang up        the link ends
#pragma once

#include <deque>
#include <string>
#include <string_view>

namespace sample {

inline constexpr std::string_view kWrongCount = "wrong count";
inline constexpr std::string_view kChangeDate = "change date";
inline constexpr std::string_view kFallSilent = "fall silent";
inline constexpr std::string_view kSkipBlock = "skip block";
inline constexpr std::string_view kShortLogin = "short login";
inline constexpr std::string_view kOldDate = "old date";
inline constexpr std::string_view kNoPages = "no pages";
inline constexpr std::string_view kRepeatPage = "repeat page";
inline constexpr std::string_view kWrongPlace = "wrong place";
inline constexpr std::string_view kBreakFrame = "break frame";
inline constexpr std::string_view kHangUp = "hang up";

class FaultScript {
public:
    // Forgets what has not had its chance. Throws on a line that tells no fault.
    void Play(std::string_view text);

    bool Takes(std::string_view fault);
    bool TakesRefusal(int request) { return Takes("refuse " + std::to_string(request)); }
    bool TakesSilence(int request) { return Takes("ignore " + std::to_string(request)); }
    bool IsOver() const { return lines_.empty(); }

private:
    std::deque<std::string> lines_;
};

}  // namespace sample
