#include "transcoder/app/window/settings_file.h"

#include <algorithm>

#include "platform/files.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

// Of the servers and the proxy.
constexpr const char* kSectionsWithPassword[] = {kUpstreamSection, "SHDRV", "SZDRV", "Proxy"};

Result ProtectIfNeeded(const MIniFile& ini) {
    const auto hasPassword = [&](const char* section) {
        return !ini.ReadString(section, kPasswordKey, "").IsEmpty();
    };
    return std::ranges::any_of(kSectionsWithPassword, hasPassword) ? platform::MakePrivate(kSettingsFile)
                                                                   : common::kSuccess;
}

}  // namespace

bool IsSettingValue(std::string_view text) {
    const auto endsValue = [](char byte) { return byte < ' ' || byte == ';'; };
    return text.size() <= MIniFile::kLongestValue && std::ranges::none_of(text, endsValue);
}

Result SaveSettings(const std::vector<Setting>& settings) {
    if (!std::ranges::all_of(settings, IsSettingValue, &Setting::value)) return platform::kBadArgument;
    MIniFile ini;
    const Result opened = ini.Open(kSettingsFile);
    if (opened == platform::kNotFound)
        ini.SetFileName(kSettingsFile);
    else if (Failed(opened))
        return opened;

    for (const auto& [section, key, value] : settings) ini.WriteString(section, key, value);
    // The new file has the old one's rights from its first byte on.
    const Result restricted = ProtectIfNeeded(ini);
    if (!Failed(restricted)) return ini.Close();
    // With a name the document would be saved at its end.
    ini.SetFileName({});
    return restricted;
}

void ProtectSettingsFile() {
    MIniFile ini;
    ini.Open(kSettingsFile);
    const Result result = ProtectIfNeeded(ini);
    if (Failed(result))
        WriteLogFormat(kLogWarning, "无法限制文件[%s]的读取权限,错误代码[%s]", kSettingsFile,
                       NumberAndWords(result).c_str());
}

}  // namespace transcoder
