// Shares on their way from the B to the H market aren't in the gateway's stream. Two tables of the exchange's
// tell of them: one how they trade and how far their prices may go, the other their quotes. In both, the
// first record is no share. One thread uses this.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/dbf_file.h"
#include "v5source/store/market_store.h"

namespace v5 {

class BToHShares {
public:
    struct Share {
        std::string name;
        common::StockSnapshotL1Record quote{};
    };

    // Both must outlive it.
    BToHShares(const MOptionIO& options, const driverdata::DriverHost& host)
        : options_(options), host_(host) {}

    // The shares for a new day, whose date and categories are known. None when a table can't be read, which
    // is logged.
    const std::vector<Share>& Load(const DayTables& day);
    // Reads the tables again, for the day that was loaded last. False when there is nothing to take over.
    bool Scan(const DayTables& day);
    // Takes over what the scan found.
    void Update(MProcessIO& store);

private:
    struct Info {
        double limitUp = 0;
        double limitDown = 0;
        std::string status;
        char mark = '\0';
        // The store doesn't know the status and the mark yet.
        bool isNew = false;
    };

    engine::Result OpenInfo();
    engine::Result ReloadInfo();
    engine::Result ReadInfo();
    engine::Result OpenShares(const DayTables& day);
    engine::Result ReadShares(const DayTables& day);
    // From a table of another day only what holds for longer.
    engine::Result ReadShare(const DayTables& day, Share& share) const;

    const MOptionIO& options_;
    const driverdata::DriverHost& host_;
    bool isLoaded_ = false;
    engine::MRDbFile infoFile_;
    std::unordered_map<std::string, Info> infos_;
    engine::MRDbFile shareFile_;
    std::vector<Share> shares_;
    // YYYYMMDD, of the quotes.
    uint32_t date_ = 0;
    bool hasWarned_ = false;
};

}  // namespace v5
