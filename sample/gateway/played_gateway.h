// The gateway of a day that is played: with its parameter files in the folder "exchange" of the data root,
// which is the working folder, and the settings of the source driver that the relay server there loads.
// Failures are thrown.
#pragma once

#include <optional>

#include "sample/gateway/gateway.h"

namespace sample {

class PlayedGateway {
public:
    // Before any program starts.
    void Begin(const MadeDay& day);
    // Again and again, with the second of the day that the clock is at.
    void Follow(const MadeDay& day, int second);

private:
    std::optional<Gateway> gateway_;
    int toldSecond_ = 0;
    bool hasToldCloses_ = false;
};

}  // namespace sample
