// Where the files of the data tree lie, for all programs that write or read them. Each puts its own root
// before these paths. They are spelled as they are made; a reader finds them in any letter case.
#pragma once

#include <string>
#include <string_view>

#include "common/datatree/markets.h"

namespace common {

// Both have a folder for each market.
constexpr char kRealtimeTree[] = "sysdata\\realtime";
constexpr char kHistoryTree[] = "sysdata\\history";

struct MarketFileNames {
    const char* folder;
    const char* extension;
    // The first letters of its tables of companies and products.
    const char* tablePrefix;
};
// By market. Futures and the share transfer system, which the terminal knows besides, follow the
// transcoder's.
constexpr MarketFileNames kMarketFileNames[] = {{"Shase", "sha", "sh"},
                                                {"Sznse", "szn", "sz"},
                                                {"Hkse", "hk", "hk"},
                                                {"Mervo", "mrv", "mrv"},
                                                {"Neeq", "neq", "neeq"}};

// A market's folder in either tree, without a separator at its end, and a file in it.
inline std::string MarketFolder(const char* tree, int market) {
    return std::string(tree) + "\\" + kMarketFileNames[market].folder;
}
inline std::string MarketFilePath(const char* tree, int market, std::string_view name) {
    return MarketFolder(tree, market) + "\\" + std::string(name) + "." + kMarketFileNames[market].extension;
}
inline std::string MarketTablePath(int market, std::string_view name) {
    return MarketFolder(kHistoryTree, market) + "\\" + kMarketFileNames[market].tablePrefix +
           std::string(name) + ".dbf";
}

constexpr char kMdxInfoPath[] = "sysdata\\realtime\\mdxinfo.dat";

// The day's files of a market that several programs know.
constexpr char kInfoFileName[] = "rukinfo";
constexpr char kNowFileName[] = "ruknow";
constexpr char kNowExtraFileName[] = "ruknowex";
constexpr char kTrendFileName[] = "rukhisn";
constexpr char kAlertFileName[] = "rukbig";
constexpr char kBrokerFileName[] = "rukbok";
constexpr const char* TickFileName(int market) { return market == kHongKong ? "ruktrann" : "ruktran"; }
// In its history.
constexpr char kCdptbpFileName[] = "CDPTBP";

// The files of which each security has one, in a folder of the market's history.
struct SecurityFiles {
    const char* folder;
    const char* extension;
};
constexpr SecurityFiles kDayLineFiles{"day\\", ".day"};
constexpr SecurityFiles kFiveMinuteLineFiles{"min\\", ".nmn"};
constexpr SecurityFiles kOneMinuteLineFiles{"1mn\\", ".1mn"};
constexpr SecurityFiles kExRightsFiles{"WEIGHT\\", ".wgt"};
constexpr SecurityFiles kCompanyTextFiles{"base\\", ".f10"};

// With a separator at its end.
inline std::string SecurityFilesFolder(const SecurityFiles& files, int market) {
    return MarketFolder(kHistoryTree, market) + "\\" + files.folder;
}
inline std::string SecurityFilePath(const SecurityFiles& files, int market, std::string_view code) {
    return SecurityFilesFolder(files, market).append(code) + files.extension;
}

}  // namespace common
