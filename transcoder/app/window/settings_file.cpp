#include "transcoder/app/window/settings_file.h"

#include <algorithm>

#include "platform/files.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

Result ProtectIfNeeded(std::string_view password) {
    return password.empty() ? common::kSuccess : platform::MakePrivate(kSettingsFile);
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
    const Result restricted = ProtectIfNeeded(ini.ReadString(kUpstreamSection, kPasswordKey, ""));
    if (!Failed(restricted)) return ini.Close();
    // With a name the document would be saved at its end.
    ini.SetFileName({});
    return restricted;
}

void ProtectSettingsFile() {
    const Result result = ProtectIfNeeded(ReadSetting(kSettingsFile, kUpstreamSection, kPasswordKey));
    if (Failed(result))
        WriteLogFormat(kLogWarning, "无法限制文件[%s]的读取权限,错误代码[%d]", kSettingsFile, result);
}

}  // namespace transcoder
