// The page "基本信息": the markets' leading indexes, the work state and the sources.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "transcoder/app/engine/factories.h"
#include "transcoder/app/window/page.h"
#include "transcoder/net/broadcast/broadcast_settings.h"

namespace transcoder {

// Index, volume, amount and number of codes.
std::array<std::string, 4> MarketTexts(const L2SnapshotRecord& leadingIndex, int codeCount);
const char* WorkStateText(WorkMode mode, const EngineState& state, bool hasPartnerToday);
std::string RunningTimeText(int minutes);
// The name of the source that feeds Shanghai or Shenzhen.
const char* SourceText(std::optional<Source> source);

class CStatusPage : public platform::Dialog {
public:
    explicit CStatusPage(CDataEngine& engine);

    void Refresh(int runningMinutes);

private:
    void ShowMarket(int market);
    void ShowSources();
    void ShowFileCount();

    CDataEngine& engine_;
};

}  // namespace transcoder
