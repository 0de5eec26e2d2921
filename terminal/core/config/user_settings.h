// The user's settings: in memory for the whole run, and written back part by part.
#pragma once

#include "terminal/core/base/session.h"

namespace terminal {

enum class ConfigPart { kAll, kParameters, kColours, kWindows, kProvider };

class UserSettings {
public:
    explicit UserSettings(const Session& session) : session_(session) {}

    // From the user's file or else the default image. False when neither can be read. Afterwards every word
    // lies in its range. The information menus depend on them and are to be loaded next.
    bool LoadUserConfig();
    // False when the file wasn't written. For a guest it does nothing, and that is no failure.
    bool WriteUserConfig(ConfigPart part);

    common::UserConfig config{};
    // While it is off, the charts keep the start-up indicator at the one last shown.
    bool isStartupIndicatorFixed = true;

private:
    const Session& session_;
};

}  // namespace terminal
