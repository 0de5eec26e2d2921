// For tests: settings with which all can be read, and colours that say something differ.
#pragma once

#include "common/datatree/terminal_files.h"

namespace terminal {

inline common::UserConfig TestConfig() {
    common::UserConfig config{};
    config.colours = {0,  4,  14, 11, 14, 7,  11, 14, 4,  14, 11, 7, 15, 7,  7,  14,
                      12, 10, 15, 11, 15, 15, 14, 13, 10, 9,  7,  8, 4,  14, 11, 13};
    config.pageTurnSeconds = config.sortSeconds = config.textPageCount = 10;
    config.rankingMinutes = config.volumeAlarmDays = config.displaySwitchSeconds = 5;
    config.turnoverDays = 1;
    config.popupSeconds = 8;
    return config;
}

}  // namespace terminal
