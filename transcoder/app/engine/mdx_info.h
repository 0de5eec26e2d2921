// "mdxinfo.dat", by which the terminals learn the trading date and the port of the broadcast. They wait while
// it is missing, and read the markets' files once it is there. For any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

#include "platform/errors.h"
#include "transcoder/market/source/host.h"

namespace transcoder {

// From ".\cfg\RUKOPRA.CFG", else the default.
uint16_t GetBroadcastPort();

class MdxInfoFile {
public:
    // The port is that on which this run broadcasts.
    MdxInfoFile(MarketHost& host, uint16_t port) : host_(host), port_(port) {}

    static constexpr int kPatienceMinutes = 2;

    bool Exists() const;
    // Both try for two seconds, and log a failure. What is deleted is owed. False when there was none.
    bool Delete();
    // Whole or not at all. Before the first opening its date is that of Shanghai's files, else today's. After
    // a failure the file is owed until it is written, which the window tells at each attempt.
    void Write();

    // To be written when the files of all markets stand, or when the patience with the last ones ends.
    void Owe();
    // Behind a failure an owed file is tried again every ten seconds.
    bool IsDue(bool areFilesReady) const;
    void WriteOwed();
    void Forget() { dueAt_ = kNotOwed; }

private:
    static constexpr uint64_t kNotOwed = UINT64_MAX;

    platform::Result Replace(const std::string& path) const;
    // Gives the lock back before it tells the window.
    void Settle(platform::Result result, std::unique_lock<std::mutex> hold);

    MarketHost& host_;
    const uint16_t port_;
    std::mutex lock_;
    bool hasFailed_ = false;
    // Paced ticks.
    std::atomic<uint64_t> dueAt_ = kNotOwed;
    std::atomic<uint64_t> patienceEndsAt_ = 0;
};

}  // namespace transcoder
