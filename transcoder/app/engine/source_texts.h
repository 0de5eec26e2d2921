// What the operator reads of each quote source.
#pragma once

#include "transcoder/app/engine/factories.h"

namespace transcoder {

// Null for what is never said.
struct SourceTexts {
    // The error log, when it can't be made.
    const char* missing;
    // The status line.
    const char* starting;
    const char* stopping;
    const char* deleting = nullptr;
    // The logs, at its start.
    const char* begun;
    const char* failed = nullptr;
    const char* started;
    // The alarm.
    const char* notReady = nullptr;
};

const SourceTexts& TextsOf(Source source);

}  // namespace transcoder
