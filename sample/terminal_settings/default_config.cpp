#include "sample/terminal_settings/default_config.h"

#include <cstring>

#include "common/bytes.h"
#include "common/datatree/terminal_files.h"
#include "platform/screen/picture.h"

namespace sample {
namespace {

using enum platform::PaletteColour;

constexpr int kBlocksBehindRecord = 4;

constexpr decltype(common::UserConfig::colours) kColours = {
    kBlack,         // 系统底色
    kCyan,          // 画面外框, also cursors and typed commands
    kYellow,        // 菜单标题
    kWhite,         // 菜单内容
    kYellow,        // 画面标题
    kWhite,         // 画面文字
    kLightCyan,     // 报表表头
    kLightCyan,     // 系统提示行
    kRed,           // 坐标线
    kYellow,        // 股名及类别名
    kLightCyan,     // 股票代码
    kLightGrey,     // 数值说明, also the ground of the help window's blue text
    kLightMagenta,  // 游标及警示
    kLightGrey,     // 指标坐标值
    kLightGrey,     // 时间坐标值
    kYellow,        // 标示日期
    kLightRed,      // 上涨及阳Ｋ线
    kLightGreen,    // 下跌（字）
    kWhite,         // 平盘（字）
    kLightCyan,     // 阴Ｋ线
    kLightCyan,     // 美国线, also an overlaid index
    kWhite,         // 指标线１
    kYellow,        // 指标线２
    kLightMagenta,  // 指标线３
    kLightGreen,    // 指标线４
    kLightBlue,     // 指标线５
    kLightGrey,     // 指标线６
    kDarkGrey,      // 临界线
    kRed,           // 小边框
    kYellow,        // 现手
    kLightCyan,     // 总手
    kLightMagenta,  // 成交金额
};

// The editor takes two digits, so none has more.
constexpr common::ParameterBlock kParameters = {
    5,  10, 20, 30, 60,  // price averages
    5,  10, 20,          // volume averages
    12, 26, 9,           // MACD
    14,                  // DMI
    10, 50,              // DMA
    12, 50,              // EXPMA
    12, 9,               // TRIX
    26,                  // BRAR
    26, 10, 20, 40, 62,  // CR
    26,                  // VR
    14, 9,               // EMV
    24,                  // WVAD
    6,  12,              // RSI
    6,  10, 20,          // WR
    4,                   // SAR
    9,                   // KDJ
    14,                  // CCI
    12,                  // ROC
    12,                  // MIKE
    20,                  // BOLL
    6,  12, 24, 6,       // BIAS
    12, 6,               // PSY
    10, 5,               // ZELV
    10,                  // RUK
    10,                  // SHT
    10,                  // ADL
    10,                  // RAD
    10,                  // TOW
    14, 6,               // CSI
    10, 25, 6,  6,       // MOM
    28, 6,               // VHF
    12,                  // MIK
    6,                   // BB
    3,  6,  12, 24,      // BBI
    0,  0,  0,           // three more price averages, off
    60,                  // SSL
    9,  3,               // SKD
    9,  3,  3,  3,       // LWR
    10, 5,               // CHIU
    10, 5,  10,          // SV
    10,                  // CA
    30,                  // OBV
};

}  // namespace

std::string MakeDefaultImage() {
    common::UserConfig config{};
    config.pageTurnSeconds = 10;
    config.rankingMinutes = 5;
    config.customPeriodDays = 10;
    config.volumeAlarmDays = 5;
    config.sortSeconds = 10;
    config.maxBars = 2500;
    config.turnoverDays = 1;
    config.textPageCount = 10;
    config.displaySwitchSeconds = 5;
    config.popupSeconds = 8;
    config.crosshairOn = 1;
    // So charts keep the one that was shown last.
    config.startupIndicator = common::kNoStartupIndicator;
    std::strcpy(config.provider, "DEVIRO");
    config.colours = kColours;
    config.parameters.fill(kParameters);

    std::string image(common::RecordText(config));
    for (int i = 0; i < kBlocksBehindRecord; ++i) image += common::RecordText(kParameters);
    return image;
}

}  // namespace sample
