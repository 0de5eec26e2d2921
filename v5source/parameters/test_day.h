// For tests: the files of a small market's day, in a folder of its own. A test writes those that matter to
// it.
#pragma once

#include <fstream>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/clock.h"
#include "platform/test_folder.h"
#include "v5source/parameters/day_loader.h"

namespace v5 {

class TestDay {
public:
    enum Category { kIndexes, kShares, kFunds, kBonds, kOthers, kDelisted, kWarrants };

    TestDay() {
        options.kindFile = "./kinds.ini";
        options.nameConfigFile = "patterns.ini";
        options.indexNameFile = "names.ini";
        options.delistedFile = "delisted.ini";
        options.realtimeFolder = "rt";
        options.categories.warrant = kWarrants;
        WriteFile("kinds.ini",
                  "[market_sz]\ncount=7\n"
                  "name0=深证指数\nPriceRate0=1000\nname1=深证Ａ股\nPriceRate1=100\nSecuType1=1,2\n"
                  "name2=深证基金\nPriceRate2=1000\nSecuType2=14,20,23,25\n"
                  "name3=深证债券\nPriceRate3=1000\nSecuType3=5\nname4=深证其它\nPriceRate4=100\n"
                  "name5=深证退市\nPriceRate5=10\nname6=深证权证\nPriceRate6=1000\nSecuType6=28\n");
        WriteFile("patterns.ini", "code,type\n[sz]\n");
        WriteFile("TypePeriod.ini", "");
        for (const char* name : {"cashauctionparams", "indexinfo", "securities", "stat"}) Write(name, "");
    }

    void WriteFile(const std::string& path, const std::string& text) const { std::ofstream(path) << text; }
    // A parameter file of the day, with these elements below its root.
    void Write(const char* name, const std::string& securities) const {
        WriteFile(
            common::Format("%s_%d.xml", name, platform::WallTime().Date8()),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<file>" + common::ToUtf8(securities) + "</file>");
    }
    std::shared_ptr<DayTables> Load(const DayTables* before = nullptr) { return loader.Load(before); }

    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 9, 0, 0}};
    driverdata::TestHost testHost;
    const driverdata::DriverHost host{common::kShenzhenL1Market, testHost.Block()};
    MOptionIO options;
    const MHolidayList holidays{options, host};
    DayLoader loader{options, holidays, host};
};

// The markup of a security.
inline std::string SecurityMarkup(const std::string& code, const std::string& elements = {}) {
    return "<Security><SecurityID>" + code + "</SecurityID>" + elements + "</Security>\n";
}

}  // namespace v5
