// Writes the operator's settings into "l2mdx.ini", which is private whenever it holds a password.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/result.h"

namespace transcoder {

constexpr const char* kUpstreamSection = "SHL2";
constexpr const char* kPasswordKey = "Psw";

struct Setting {
    std::string section;
    std::string key;
    std::string value;
};

// Whether the file can hold the text as one value and give it back, blanks around it apart.
bool IsSettingValue(std::string_view text);

// All of them or none; the rest of the file stays. A missing file is created.
common::Result SaveSettings(const std::vector<Setting>& settings);
// For a file that others have written. A failure is logged.
void ProtectSettingsFile();

}  // namespace transcoder
