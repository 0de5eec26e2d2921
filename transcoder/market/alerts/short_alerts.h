// The short-term alerts of a market: looks at its quotes while the flag is set, and brings what they raise to
// "rukbig" and the LAN broadcast. Used by the market's thread.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "common/datatree/alert_file.h"
#include "transcoder/market/alerts/alert_memory.h"
#include "transcoder/market/alerts/alert_thresholds.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

class ShortAlerts {
public:
    explicit ShortAlerts(MarketContext& context) : context_(context) {}

    AlertMemory memory;

    // When the securities have their positions: thresholds, five-day volumes, an empty memory and the file,
    // which a full initialisation empties. False when the file can't be had; each alert then tries again.
    bool InitShortAlerts();

    void SetWriteFlag(bool isOn) { isOn_ = isOn; }

    // For the working copy of a security's record, with a quote merged in and not yet stored. Writes one
    // alert at most. The new alertState goes into both copy and stored record, since either may be the one
    // that stays.
    void CheckShortAlerts(L2SnapshotRecord& merged);
    // Writes what the file still lacks.
    void WriteOwed();

private:
    void LoadMeanVolumes();
    // Behind a restart: what the stored quotes raise beside an alert that the file has. Of a security without
    // one in it nothing was told yet.
    void TakeAsTold();
    Result OpenFile();
    // By the clock, less the market's delay.
    int64_t MarketSeconds() const;
    void WriteShortAlert(int position, const common::NowRecord& now, AlertKind kind);
    void Broadcast(int position, const common::ShortAlert& alert) const;

    MarketContext& context_;
    AlertThresholds thresholds_{};
    bool isOn_ = false;
    // What the file holds is not of this day.
    bool isFileStale_ = false;
    // Those of the day. What the file has from before a restart is put in front as soon as it can be read.
    std::vector<common::AlertRecord> alerts_;
    // How many of them the file has; unknown until it was read.
    std::optional<size_t> written_;
};

}  // namespace transcoder
