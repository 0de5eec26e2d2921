#include "sample/gateway/source_folder.h"

#include "common/text.h"
#include "sample/data_root/exchange_files.h"
#include "sample/data_root/private_settings.h"
#include "sample/day/failure.h"
#include "sample/gateway/parameter_files.h"
#include "transcoder/base/ini_file.h"

namespace sample {

using common::Format;

namespace {

constexpr char kSettings[] = "sendarix.ini";
constexpr char kLogon[] = "VdeLogon";

std::string_view NameOf(const common::KindRecord& kind) {
    return common::FieldText({kind.name, sizeof(kind.name)});
}

std::string CategoriesOf(const common::KindFile& kinds) {
    const int count = kinds.categoryCounts[kShenzhen];
    std::string text = Format("[market_sz]\r\ncount=%d\r\n", count);
    for (int i = 0; i < count; ++i) {
        const common::KindRecord& kind = kinds.kinds[kShenzhen][i];
        const std::string name(NameOf(kind));
        text += Format("name%d=%s\r\nPriceRate%d=%d\r\nunit%d=%d\r\nSecuType%d=%s\r\n", i, name.c_str(), i,
                       kind.priceUnit, i, kind.tradingUnit, i, SecurityTypesOf(name).c_str());
    }
    return text;
}

// Of the categories whose trading hours aren't the market's.
std::string TypePeriodsOf(const common::KindFile& kinds) {
    // From which all days of the sample have had them.
    constexpr int kChangeDate = 20141117;
    const auto& all = kinds.kinds[kShenzhen];
    std::string sections;
    int count = 0;
    for (int i = 1; i < kinds.categoryCounts[kShenzhen]; ++i) {
        const common::TradingPeriods& periods = all[i].periods;
        if (common::RecordText(periods) == common::RecordText(all[0].periods)) continue;
        sections += Format("[SZTypePeriodIdx%d]\r\nType_Name=%s\r\nChangeDate=%d\r\nPeriods_Count=%d\r\n",
                           count++, std::string(NameOf(all[i])).c_str(), kChangeDate, periods.count);
        for (int k = 0; k < periods.count; ++k)
            sections += Format("Period%d_start=%d\r\nPeriod%d_end=%d\r\n", k + 1, periods.periods[k].start,
                               k + 1, periods.periods[k].end);
    }
    return Format("[SZTypePeriodNum]\r\nTypePeriodCount=%d\r\n", count) + sections;
}

}  // namespace

GatewayAccess MakeGatewayAccess(const std::string& folder) {
    const std::string path = folder + kSettings;
    const std::string password = transcoder::ReadSetting(path, kLogon, "password");
    return {"SAMPLE", "GATEWAY", password.empty() ? MakeSecret() : password, "1.00"};
}

void ConnectSource(const std::string& folder, const SourceFeed& feed, const common::KindFile& kinds) {
    const std::string library = "sendarix.so";
    const std::string templates = "fast_templates.xml";
    Require(platform::CopyFile(PROGRAM_FOLDER + library, folder + library, false), library);
    Require(platform::CopyFile(GATEWAY_TEMPLATES, folder + templates, false), templates);
    WritePrivateSettings(folder + kSettings,
                         {{"VDECONFIG", "IPAdress", "127.0.0.1"},
                          {"VDECONFIG", "PushPort", std::to_string(feed.port)},
                          // Else it would be looked for beside the host's program.
                          {"VDECONFIG", "TemplateFile", platform::CurrentFolder() + folder + templates},
                          {kLogon, "sender", feed.access.sender},
                          {kLogon, "target", feed.access.target},
                          {kLogon, "password", feed.access.password},
                          {kLogon, "ver", feed.access.version},
                          {"Other", "XmlLoadFolder", feed.root + kParameterFolder},
                          {"Other", "Holiday", feed.root + "system/cfg/holiday.ini"},
                          {"Other", "HQBTOHDBFPATH", feed.root + kBToHQuotes},
                          {"Other", "XXBTOHDBFPATH", feed.root + kBToHInformation},
                          {"ADJUST", "AnnouncementFlag", "true"},
                          {"ADJUST", "AnnouncementPath", feed.root + "service"},
                          {"ADJUST", "RealTileFile", "snapshots"},
                          {"Other", "IsSaveRecvFile", "false"}});
    WriteWhole(folder + "Tqrukkind.ini", CategoriesOf(kinds));
    WriteWhole(folder + "TypePeriod.ini", TypePeriodsOf(kinds));
    // No security of the sample has extended codes.
    WriteWhole(folder + "ConfigNameEx.ini", "code,type,mark,number\r\n[sz]\r\n");
}

}  // namespace sample
