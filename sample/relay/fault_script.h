// How a test makes the relay server misbehave: a line for each fault. Only the first line waits for its
// chance, which it takes once.
//
//     refuse N       an error text answers sub-request N: 0 is the login
//     wrong count    the market information counts a code too many
//     skip block     the first of several blocks of a table isn't sent
//     change date    the market's status tells another date
//     fall silent    the link gets no more answers or pushes
#pragma once

#include <deque>
#include <string>
#include <string_view>

namespace sample {

inline constexpr std::string_view kWrongCount = "wrong count";
inline constexpr std::string_view kSkipBlock = "skip block";
inline constexpr std::string_view kChangeDate = "change date";
inline constexpr std::string_view kFallSilent = "fall silent";

class FaultScript {
public:
    // Forgets what has not had its chance. Throws on a line that tells no fault.
    void Play(std::string_view text);

    bool Takes(std::string_view fault);
    bool TakesRefusal(int request) { return Takes("refuse " + std::to_string(request)); }
    bool IsOver() const { return lines_.empty(); }

private:
    std::deque<std::string> lines_;
};

}  // namespace sample
