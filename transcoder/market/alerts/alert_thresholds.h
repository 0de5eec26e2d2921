// From where on a security's trading is worth a short-term alert: "syscfg\cfg\swparam.ini" of the data tree,
// by its sections and keys. An index rate makes a security outdo the market's first index.
#pragma once

#include <string>

namespace transcoder {

struct AlertThresholds {
    struct {
        // Places among the minute prices: the file's minutes less one.
        int uptime;
        int downtime;
        int uppercent;
        int downpercent;
        // A factor.
        int indexrate;
    } fastupdown;
    struct {
        int permillage;
    } openlimit;
    struct {
        int uppercent;
        int downpercent;
        // Per cent.
        int indexrate;
        // Minutes.
        int frozentime;
    } largeupdown;
    struct {
        // Of the tradable shares.
        int percent;
    } largeexange;
    struct {
        // A factor on the mean of five days.
        int volratio;
        // Per cent.
        int indexrate;
    } largevolume;
    struct {
        // In 10000 yuan.
        int amount;
        // A factor.
        int indexrate;
    } bargainamount;
    struct {
        // Of the tradable shares.
        int permillage;
    } largeorder;
};

// With defaults for what the file lacks or has out of range.
AlertThresholds ReadAlertThresholds(const std::string& dataRoot);

}  // namespace transcoder
