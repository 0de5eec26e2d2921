// What a log line tells of a failure: its number, by which it is looked up, and its words.
#pragma once

#include <string>

#include "transcoder/base/error_code.h"

namespace transcoder {

// As "-2147483635 Permission denied".
inline std::string NumberAndWords(Result failure) {
    return std::to_string(failure) + ' ' + std::string(MErrorCode::GetErrorText(failure));
}

}  // namespace transcoder
