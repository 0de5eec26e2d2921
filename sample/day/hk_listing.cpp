#include "sample/day/hk_listing.h"

#include <algorithm>
#include <cmath>

#include "common/bytes.h"
#include "common/datatree/file_names.h"
#include "common/datatree/now_record.h"
#include "common/text.h"
#include "platform/files.h"

namespace sample {
namespace {

const HkListing kSecurities = {
    {"HSI", "恒生指数", kHkIndexes, 25'000'000},  {"HSCEI", "国企指数", kHkIndexes, 8'600'000},
    {"GEM", "创业指数", kHkIndexes, 64'000},      {"00001", "听涛置业", kHkMainBoard, 45'500},
    {"00002", "望澜航运", kHkMainBoard, 12'340},  {"00003", "狮岭电力", kHkMainBoard, 62'150},
    {"00005", "榕荫银行", kHkMainBoard, 58'700},  {"00006", "石塘煤气", kHkMainBoard, 7'080},
    {"00008", "鹭洲电讯", kHkMainBoard, 4'560},   {"00010", "雀湾地产", kHkMainBoard, 18'260},
    {"00011", "碧屿银行", kHkMainBoard, 131'200}, {"00012", "蓝礁酒店", kHkMainBoard, 23'850},
    {"00016", "帆影地产", kHkMainBoard, 96'350},  {"00017", "南汀百货", kHkMainBoard, 3'120},
    {"00019", "渡鸥传媒", kHkMainBoard, 1'840},   {"00023", "灯影保险", kHkMainBoard, 33'050},
    {"00027", "鲤跃玩具", kHkMainBoard, 9'970},   {"00066", "山缆交通", kHkMainBoard, 27'400},
    {"00101", "木棉服饰", kHkMainBoard, 5'630},   {"00388", "潮汐证券", kHkMainBoard, 302'000},
    {"00700", "浅滩网络", kHkMainBoard, 417'600}, {"00941", "珊瑚能源", kHkMainBoard, 71'050},
    {"01299", "翠屏药业", kHkMainBoard, 49'200},  {"13001", "潮汐购Ａ", kHkWarrants, 152},
    {"13002", "浅滩购Ａ", kHkWarrants, 87},       {"13003", "浅滩沽Ｂ", kHkWarrants, 214},
    {"02800", "港样ETF1", kHkFunds, 25'180},      {"02828", "港样ETF2", kHkFunds, 86'300},
    {"08001", "新芽科技", kHkGrowthBoard, 640},   {"08002", "幼苗生物", kHkGrowthBoard, 1'290},
};

// Up to this price, in such steps.
constexpr std::pair<int, int> kPriceSteps[] = {{250, 1},     {500, 5},      {10'000, 10},
                                               {20'000, 20}, {100'000, 50}, {200'000, 100}};
constexpr int kLargestStep = 200;

}  // namespace

int HkSecurity::PriceStep() const {
    if (IsIndex()) return 10;
    for (const auto& [limit, step] : kPriceSteps)
        if (prevClose <= limit) return step;
    return kLargestStep;
}

int HkSecurity::RoundPrice(double price) const {
    return std::max(static_cast<int>(std::lround(price / PriceStep())), 1) * PriceStep();
}

HkListing MakeHkListing() {
    HkListing listing = kSecurities;
    std::string content;
    platform::ReadFile(common::MarketFilePath(common::kRealtimeTree, kHongKong, common::kNowFileName),
                       content);
    for (common::ByteReader reader(common::BytesOf(content)); reader.Left() >= sizeof(common::NowRecord);) {
        const auto now = reader.Read<common::NowRecord>();
        const auto security =
            std::ranges::find(listing, common::TrimRight({now.code, sizeof(now.code)}), &HkSecurity::code);
        if (security != listing.end() && now.last != 0) security->prevClose = static_cast<int>(now.last);
    }
    return listing;
}

}  // namespace sample
