#include "transcoder/market/day/custom_indexes.h"

#include <algorithm>

#include "common/text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/market_day.h"

namespace transcoder {

namespace {

constexpr std::string_view kNoCode = "XXXXXX";

// How many numbered entries follow, of which the file may tell any number.
int ReadCount(const MIniFile& ini, std::string_view section) {
    return std::min<int>(ini.ReadInteger(section, "COUNT", 0), CCustomIndexTable::kMaximumMembers);
}

std::vector<int> ReadMembers(const MIniFile& ini, const std::string& section, int count,
                             const MarketDay& day) {
    std::vector<int> members;
    for (int i = 0; i < count; ++i) {
        const MString code = ini.ReadString(section, common::Format("STOCK%d", i + 1), kNoCode);
        const int position = day.FindStock(code);
        if (position >= 0) members.push_back(position);
        if (members.size() < CCustomIndexTable::kMaximumMembers) continue;
        WriteLogFormat(kLogWarning, "[香港]自定义指数[%s],个股数量超过系统最大值", code.GetBuffer());
        break;
    }
    std::ranges::sort(members);
    members.erase(std::unique(members.begin(), members.end()), members.end());
    return members;
}

}  // namespace

void CCustomIndexTable::Load(const MarketDay& day) {
    entries_.clear();
    MIniFile ini;
    if (Failed(ini.Open(".\\cfg\\hkidx.ini"))) return;
    const int count = ReadCount(ini, "PUBINFO");
    for (int i = 0; i < count && entries_.size() < kMaximumIndexes; ++i) {
        const std::string section = common::Format("INDEX%d", i + 1);
        const int position = day.FindStock(ini.ReadString(section, "Code", kNoCode));
        const int members = ReadCount(ini, section);
        if (position >= 0 && members > 0)
            entries_.push_back({position, ReadMembers(ini, section, members, day)});
    }
}

const std::vector<int>* CCustomIndexTable::MembersOf(int position) const {
    const auto found = std::ranges::find(entries_, position, &Entry::position);
    return found == entries_.end() ? nullptr : &found->members;
}

}  // namespace transcoder
