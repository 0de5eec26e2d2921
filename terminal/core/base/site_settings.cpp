#include "terminal/core/base/site_settings.h"

#include <charconv>
#include <map>

#include "common/settings_text.h"
#include "common/text.h"
#include "platform/report.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/read_watch.h"

namespace terminal {
namespace {

using Text = std::string_view;
using Weekdays = decltype(SiteSettings::Maintenance::weekdays);

constexpr char kFileName[] = "SITE.INI";

std::optional<std::string> ParseText(Text text) { return std::string(text); }

std::optional<std::string> ParseUserName(Text text) {
    return IsUserName(text) ? ParseText(text) : std::nullopt;
}

template <class Number>
std::optional<Number> ParseNumber(Text text) {
    Number number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    if (error != std::errc() || end != text.end()) return {};
    return number;
}

std::optional<Weekdays> ParseWeekdays(Text text) {
    Weekdays weekdays{};
    const std::vector<Text> pieces = common::Split(text, ',');
    if (pieces.size() != weekdays.size()) return {};
    for (size_t day = 0; day < weekdays.size(); ++day) {
        const auto number = ParseNumber<uint16_t>(common::Trim(pieces[day]));
        if (!number) return {};
        weekdays[day] = *number;
    }
    return weekdays;
}

// Read by lines and not with the TextScanner, as a password may hold a bracket.
class SiteFile {
public:
    SiteFile() {
        std::string text;
        const platform::Result result = ReadSharedFile(ConfigPath(kFileName), text);
        if (platform::Failed(result) && result != platform::kNotFound)
            Complain("无法读取: " + platform::ErrorText(result));

        text = common::SettingsText(std::move(text));
        std::string section;
        for (Text line : common::SplitLines(text)) {
            line = common::Trim(line);
            if (line.starts_with('[')) {
                section = common::Trim(line, "[] \t");
            } else if (const size_t sign = line.find('='); sign != line.npos && !line.starts_with(';')) {
                values_[NameOf(section, common::Trim(line.substr(0, sign)))] =
                    common::Trim(line.substr(sign + 1));
            }
        }
    }

    // False when the value stays as it was. An empty one counts as missing.
    template <class Value>
    bool Read(Text section, Text key, std::optional<Value> (*parse)(Text), Value& value) const {
        const auto found = values_.find(NameOf(section, key));
        if (found == values_.end() || found->second.empty()) return false;
        const std::optional<Value> parsed = parse(found->second);
        if (parsed)
            value = *parsed;
        else
            Complain("的配置项[" + std::string(key) + "]无效");
        return parsed.has_value();
    }

private:
    static std::string NameOf(Text section, Text key) {
        return common::ToUpper(section) + ']' + common::ToUpper(key);
    }
    static void Complain(const std::string& text) {
        platform::Report(platform::Severity::kError, kFileName + text);
    }

    std::map<std::string, std::string> values_;
};

}  // namespace

bool SiteSettings::IsMaintenanceCode(uint16_t code, const common::CalendarTime& day) const {
    if (!maintenance) return false;
    const uint16_t ofWeekday =
        maintenance->weekdays[common::WeekDay(common::DayNumber(day.year, day.month, day.day))];
    const int quotient = static_cast<uint16_t>(ofWeekday + day.year) / day.day;
    return code ==
           static_cast<uint16_t>(ofWeekday + quotient + (day.month + maintenance->constant) * day.day);
}

SiteSettings ReadSiteSettings() {
    const SiteFile file;
    SiteSettings site;
    file.Read("SITE", "ProductTitle", ParseText, site.productTitle);
    file.Read("SITE", "BroadcastKey", common::ParseScrambleKey, site.broadcastKey);
    file.Read("ACCOUNTS", "AnonymousAccount", ParseUserName, site.anonymousAccount);
    file.Read("ACCOUNTS", "NodePassword", ParseText, site.nodePassword);
    file.Read("USERS", "SiteKey", common::ParseScrambleKey, site.siteKey);
    file.Read("USERS", "SiteNumber", ParseNumber<uint32_t>, site.siteNumber);

    SiteSettings::Maintenance maintenance;
    const bool hasWeekdays = file.Read("MAINTENANCE", "Weekdays", ParseWeekdays, maintenance.weekdays);
    const bool hasConstant =
        file.Read("MAINTENANCE", "Constant", ParseNumber<uint16_t>, maintenance.constant);
    if (hasWeekdays && hasConstant) site.maintenance = maintenance;
    return site;
}

}  // namespace terminal
