/*
 * Compares running totals with their values at the previous sample, so a line holds the growth
 * between the two and the counters themselves needn't be set back.
 */
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/traffic_log.h"

#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/log_file.h"
#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "common/text.h"

namespace engine {

namespace {

constexpr int kSamplesAtOnce = 60;

// The growth since the last call.
unsigned long long Advance(uint64_t& before, uint64_t total) { return total - std::exchange(before, total); }

}  // namespace

void TrafficLog::Reset() {
    isOn_ = true;
    sentBefore_ = sent_;
    receivedBefore_ = received_;
    samples_ = 0;
    lines_.clear();
}

void TrafficLog::Sample(const MString& logFolder) {
    if (!isOn_) return;
    const MDateTime now = MDateTime::Now();
    const auto sent = Advance(sentBefore_, sent_);
    const auto received = Advance(receivedBefore_, received_);
    lines_ += common::Format("%d|%llu|%llu\n", now.GetTime6(), sent, received);
    if (++samples_ < kSamplesAtOnce) return;

    // The file is named after the day of the 60th sample, so lines taken before midnight can stand
    // in the next day's file.
    AppendToLog(logFolder + "/logs/Statics/", MString::FormatString("TCPSndRcv%d.log", now.GetDate8()),
                lines_);
    samples_ = 0;
    lines_.clear();
}

}  // namespace engine
