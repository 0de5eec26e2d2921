#include "transcoder/market/alerts/alert_thresholds.h"

#include <climits>

#include "transcoder/base/ini_file.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

AlertThresholds ReadAlertThresholds(const std::string& dataRoot) {
    MIniFile ini;
    ini.Open(dataRoot + "\\syscfg\\cfg\\swparam.ini");
    const auto readNumber = [&](const char* section, const char* key, int standard, int least = INT_MIN,
                                int most = INT_MAX) {
        const int value = ini.ReadInteger(section, key, standard);
        return value >= least && value <= most ? value : standard;
    };
    // Out of range the default is taken as the place itself, one further back than without the key.
    const auto readPlace = [&](const char* key) {
        constexpr int kStandard = 5;
        const int minutes = ini.ReadInteger("fastupdown", key, kStandard);
        return minutes >= 1 && minutes <= kMinutePriceCount ? minutes - 1 : kStandard;
    };

    AlertThresholds read{};
    read.fastupdown.uptime = readPlace("uptime");
    read.fastupdown.downtime = readPlace("downtime");
    read.fastupdown.uppercent = readNumber("fastupdown", "uppercent", 2);
    read.fastupdown.downpercent = readNumber("fastupdown", "downpercent", 2);
    read.fastupdown.indexrate = readNumber("fastupdown", "indexrate", 2, 1);
    read.openlimit.permillage = readNumber("openlimit", "permillage", 5, 0, 999);
    read.largeupdown.uppercent = readNumber("largeupdown", "uppercent", 5);
    read.largeupdown.downpercent = readNumber("largeupdown", "downpercent", 5);
    read.largeupdown.indexrate = readNumber("largeupdown", "indexrate", 150);
    read.largeupdown.frozentime = readNumber("largeupdown", "frozentime", 5, 0);
    read.largeexange.percent = readNumber("largeexange", "percent", 5);
    read.largevolume.volratio = readNumber("largevolume", "volratio", 2);
    read.largevolume.indexrate = readNumber("largevolume", "indexrate", 150);
    read.bargainamount.amount = readNumber("bargainamount", "amount", 200);
    read.bargainamount.indexrate = readNumber("bargainamount", "indexrate", 2);
    read.largeorder.permillage = readNumber("largeorder", "permillage", 10);
    return read;
}

}  // namespace transcoder
