#include "transcoder/market/alerts/alert_thresholds.h"

#include <climits>

#include "transcoder/base/ini_file.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

AlertThresholds ReadAlertThresholds(const std::string& dataRoot) {
    MIniFile ini;
    ini.Open(dataRoot + "\\syscfg\\cfg\\swparam.ini");
    const auto number = [&](const char* section, const char* key, int standard, int least = INT_MIN,
                            int most = INT_MAX) {
        const int value = ini.ReadInteger(section, key, standard);
        return value >= least && value <= most ? value : standard;
    };
    // Out of range the default is taken as the place itself, one further back than without the key.
    const auto place = [&](const char* key) {
        constexpr int kStandard = 5;
        const int minutes = ini.ReadInteger("fastupdown", key, kStandard);
        return minutes >= 1 && minutes <= kMinutePriceCount ? minutes - 1 : kStandard;
    };

    AlertThresholds read{};
    read.fastupdown.uptime = place("uptime");
    read.fastupdown.downtime = place("downtime");
    read.fastupdown.uppercent = number("fastupdown", "uppercent", 2);
    read.fastupdown.downpercent = number("fastupdown", "downpercent", 2);
    read.fastupdown.indexrate = number("fastupdown", "indexrate", 2, 1);
    read.openlimit.permillage = number("openlimit", "permillage", 5, 0, 999);
    read.largeupdown.uppercent = number("largeupdown", "uppercent", 5);
    read.largeupdown.downpercent = number("largeupdown", "downpercent", 5);
    read.largeupdown.indexrate = number("largeupdown", "indexrate", 150);
    read.largeupdown.frozentime = number("largeupdown", "frozentime", 5, 0);
    read.largeexange.percent = number("largeexange", "percent", 5);
    read.largevolume.volratio = number("largevolume", "volratio", 2);
    read.largevolume.indexrate = number("largevolume", "indexrate", 150);
    read.bargainamount.amount = number("bargainamount", "amount", 200);
    read.bargainamount.indexrate = number("bargainamount", "indexrate", 2);
    read.largeorder.permillage = number("largeorder", "permillage", 10);
    return read;
}

}  // namespace transcoder
