#include "PublicLibrary/DriverData/login_settings.h"

#include <algorithm>

#include "common/text.h"

namespace driverdata {

namespace {

// A mark behind a blank is meant to begin a comment.
bool TouchesAMark(std::string_view settings, std::string_view key, std::string_view value) {
    constexpr std::string_view kLineEnds = "\r\n";
    while (!settings.empty()) {
        const std::string_view line = settings.substr(0, settings.find_first_of(kLineEnds));
        settings.remove_prefix(std::min(line.size() + 1, settings.size()));
        const size_t sign = line.find('=');
        if (sign == line.npos || !common::EqualNoCase(common::Trim(line.substr(0, sign)), key)) continue;
        const std::string_view entry = common::TrimLeft(line.substr(sign + 1));
        if (!entry.starts_with(value)) continue;
        const std::string_view behind = entry.substr(value.size());
        if (behind.starts_with(";") || behind.starts_with("；")) return true;
    }
    return false;
}

}  // namespace

std::string DescribeCut(std::string_view settings, std::string_view key, std::string_view value,
                        size_t room) {
    const std::string name(key);
    if (value.size() > room)
        return common::Format("%s超过%d字节,其余不发送", name.c_str(), static_cast<int>(room));
    if (value.empty() || !TouchesAMark(settings, key, value)) return {};
    return common::Format("%s中分号及其后的文字被当作注释", name.c_str());
}

}  // namespace driverdata
