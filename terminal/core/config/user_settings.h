// The user's settings: in memory for the whole run, and written back part by part.
#pragma once

#include <optional>

#include "terminal/core/base/session.h"

namespace terminal {

// "Parameters" are the system's, with the start-up indicator; those of the indicators stand in the blocks.
enum class ConfigPart { kAll, kParameters, kColours, kWindows, kFeatures, kProvider, kFirstParamBlock };

// Blocks count from 0, the charts' periods from 1.
constexpr ConfigPart ParamBlockPart(int block) {
    return static_cast<ConfigPart>(static_cast<int>(ConfigPart::kFirstParamBlock) + block);
}

// The information channel of a user who wants none.
constexpr int kNoInfoChannel = 255;

// Of the notices that go away by themselves.
constexpr int kUsualPopupSeconds = 8;

// Whether one of the system's parameters may have the value in memory. A switch has 0 and 1.
bool IsInRange(int16_t common::UserConfig::*word, int value);

class UserSettings {
public:
    explicit UserSettings(const Session& session) : session_(session) {}

    // From the user's file or else the default image. False when neither can be read. Afterwards every word
    // lies in its range. The information menus depend on them and are to be loaded next.
    bool LoadUserConfig();
    // The file's other parts stay as they are on the disk. In the part itself, numbers and colours that
    // weren't changed here stay too, since the user may have changed them at another terminal. A missing file
    // gets the whole. False when the part is saved only later. For a guest it does nothing, and that is no
    // failure.
    bool WriteUserConfig(ConfigPart part);

    // The settings with the colours, or words of a parameter block, of the default image; words that it lacks
    // are as they were. A whole block gets the defaults of the first. Nothing without the image.
    static constexpr int kWholeBlock = -1;
    std::optional<common::UserConfig> ReadDefaultConfig(ConfigPart part, int first = 0,
                                                        int count = kWholeBlock) const;
    void CopyParamBlock(int from, int to) { config.parameters.at(to) = config.parameters.at(from); }

    common::UserConfig config{};
    // While it is off, the charts keep the start-up indicator at the one last shown.
    bool isStartupIndicatorFixed = true;

private:
    void SettleWords();
    bool FillEmptyParamBlocks();
    common::UserConfig AsStored() const;

    const Session& session_;
    // As this terminal last read or wrote it.
    common::UserConfig saved_{};
};

}  // namespace terminal
