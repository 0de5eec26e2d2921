// While one lives, SIGTERM and SIGINT don't end the program but make a descriptor readable, which it stays.
#pragma once

#include <array>
#include <csignal>

namespace platform {

class EndSignals {
public:
    EndSignals();
    ~EndSignals();
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;

    int Handle() const;
    // Whether one has come, or comes within so much real time. It may give up sooner.
    bool HasCome(int millis = 0) const;

private:
    static constexpr std::array kSignals = {SIGTERM, SIGINT};

    std::array<struct sigaction, kSignals.size()> before_{};
};

}  // namespace platform
