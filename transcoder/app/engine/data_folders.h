// The folders that the program writes into.
#pragma once

#include "transcoder/market/source/settings.h"

namespace transcoder {

// Makes those that are missing: "log", "cfg" and the data tree of the markets in use. Logs what can't be
// made.
void CreateDataFolders(const EngineSettings& settings);

}  // namespace transcoder
