// The gateway of a day that is played: with its parameter files in the folder "exchange" of the data root,
// and the settings of the source driver that the relay server there loads.
#pragma once

#include <optional>

#include "sample/day/day_run.h"
#include "sample/gateway/gateway.h"

namespace sample {

class PlayedGateway final : public DayGateway {
public:
    void Begin(const MadeDay& day) override;
    void Follow(const MadeDay& day, int second) override;

private:
    std::optional<Gateway> gateway_;
    int toldSecond_ = 0;
    bool hasToldCloses_ = false;
};

}  // namespace sample
