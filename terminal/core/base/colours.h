// What the user chooses a colour for, in the order of UserConfig::colours.
#pragma once

namespace terminal {

enum class Colour {
    kBackground,
    kFrame,
    kMenuTitle,
    kMenuItem,
    kTitle,
    kText,
    kTableHead,
    kPrompt,
    kGrid,
    kName,
    kCode,
    kCaption,
    kCursor,
    kIndicatorScale,
    kTimeScale,
    kMarkedDate,
    kRise,
    kFall,
    kLevel,
    kFallingCandle,
    kBarLine,
    kLine1,
    kLine2,
    kLine3,
    kLine4,
    kLine5,
    kLine6,
    kThreshold,
    kSmallFrame,
    kCurrentVolume,
    kTotalVolume,
    kAmount,
};

}  // namespace terminal
