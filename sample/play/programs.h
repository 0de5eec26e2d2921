// The built relay server, L2MDX and RUKD on a made clock, in the data root that is the working folder. What
// they print goes to "console.log" in their own folders. Failures are thrown.
#pragma once

#include "platform/child_process.h"
#include "platform/clock.h"

namespace sample {

// What the terminal shows without a window, anew every hour of the day.
constexpr char kQuotePagePicture[] = "quote_page.png";

class Program {
public:
    static Program Relay(const platform::MadeClock& clock);
    static Program Transcoder(const platform::MadeClock& clock, bool hasWindow);
    // The terminal runs as a network node, which can keep a list of its own. Without a window it draws its
    // pictures all the same.
    static Program Terminal(const platform::MadeClock& clock, bool hasWindow);

    void Start();
    bool WasStarted() const { return process_.GetId() != 0; }
    // By itself or by End.
    bool HasEnded() { return process_.WaitForEnd(0).has_value(); }
    // Asks it to end, and waits. The first call tells what went wrong, now or when it ended by itself.
    std::string End();

    const std::string& GetName() const { return name_; }
    int GetId() const { return process_.GetId(); }

private:
    Program(std::string name, platform::Launch launch) : name_(std::move(name)), launch_(std::move(launch)) {}

    const std::string name_;
    const platform::Launch launch_;
    platform::ChildProcess process_;
    bool wasAsked_ = false;
};

// What the transcoder has done with all its markets on a date (YYYYMMDD), by its logs.
bool AreDriversLoaded(int date);
bool AreMarketsInSession(int date);
bool AreMarketsClosed(int date);

}  // namespace sample
