#include "terminal/core/popups/start_screens.h"

#include "common/text.h"
#include "platform/report.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/core/draw/picture_files.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using platform::kBlack;
using platform::kYellow;

constexpr char kVersionSuffix = ' ';
constexpr int16_t kFeaturesVersion = kMajorVersion * 100 + kMinorVersion;

constexpr Point kLeftSloganAt{20, 60};
constexpr Point kRightSloganAt{596, 60};
constexpr int kSloganStep = 31;
constexpr Point kSystemTitleAt{148, 284};
constexpr int kSystemTitleSpacing = 20;
constexpr Point kLoadingAt{10, 462};
constexpr int kSplashMillis = 1000;

constexpr Point kVersionAt{564, 2};
constexpr Point kShanghaiMarkAt{548, 28};
constexpr Point kShenzhenMarkAt{564, 28};
constexpr Point kTurboMarkAt{628, 28};

constexpr Point kDamageTitleAt{20, 40};
constexpr Point kFirstDamagedAt{20, 90};
constexpr int kDamagedStep = 24;
constexpr int kDamageMillis = 20'000;

constexpr Rect kInsideFrame{1, 1, 638, 478};
constexpr Point kFeaturesTitleAt{130, 15};
constexpr int kFeaturesMillis = 180'000;

// Downwards.
void DrawSlogan(Painter& paint, Point at, std::string_view text) {
    while (const size_t length = DrawnCharLength(text)) {
        paint.DrawFontText(at, text.substr(0, length), Font::k24, kYellow, kBlack);
        text.remove_prefix(length);
        at.y += kSloganStep;
    }
}

}  // namespace

std::string ConsoleBanner() {
    const std::string rule = "\n " + std::string(39, '*');
    const std::string version = common::Format("\n Version %1d.%2d%c, Program Building %07d", kMajorVersion,
                                               kMinorVersion, kVersionSuffix, kBuildNumber);
    return rule + "\n Zelvorin Securities Analysis System" + version +
           "\n Made by Zelvorin Software\n Market Data Division" + rule + '\n';
}

void ShowSplashScreen(Terminal& terminal) {
    Painter& paint = terminal.paint;
    paint.Fill(platform::kWholePicture, kBlack);
    paint.Outline(platform::kWholePicture, platform::kWhite);
    if (!DrawLogo(paint.GetPicture(), RootPath("SYSCFG\\FONT\\KVMARK.DAT"), kYellow)) return;

    DrawSlogan(paint, kLeftSloganAt, "实时行情随手看");
    DrawSlogan(paint, kRightSloganAt, "技术分析助研判");
    DrawVersionTag(terminal);
    paint.DrawFontText(kSystemTitleAt, "证券分析系统", Font::k24, platform::kLightCyan, kBlack,
                       kSystemTitleSpacing);
    paint.DrawFontText(kLoadingAt, "资料载入中，请稍候...", Font::k16, kYellow, kBlack);
    terminal.screen.Wait(kSplashMillis);
}

void DrawVersionTag(Terminal& terminal) {
    Painter& paint = terminal.paint;
    const int colour =
        paint.ColourOf(Colour::kBackground) == platform::kLightRed ? platform::kWhite : platform::kLightRed;
    const std::string version = common::Format("V%1d.%02d%c", kMajorVersion, kMinorVersion, kVersionSuffix);
    paint.DrawFontText(kVersionAt, version, Font::k24, colour);

    const Session& session = terminal.session;
    if (session.HasLevel2(kShanghai)) paint.DrawFontText(kShanghaiMarkAt, "SH", Font::k16, colour);
    if (session.HasLevel2(kShenzhen)) paint.DrawFontText(kShenzhenMarkAt, "SZ", Font::k16, colour);
    if (session.isTurbo) paint.DrawFontText(kTurboMarkAt, "T", Font::k16, colour);
}

void TellDamagedFiles(Terminal& terminal, std::vector<std::string> files) {
    const std::vector<std::string>& fonts = terminal.fonts.CutFiles();
    files.insert(files.begin(), fonts.begin(), fonts.end());
    if (files.empty()) return;

    Painter& paint = terminal.paint;
    paint.Fill(platform::kWholePicture, kBlack);
    // Without Chinese glyphs the English words are left.
    paint.DrawFontText(kDamageTitleAt, "文件已损坏 Damaged files:", Font::k24, platform::kLightRed, kBlack);
    Point at = kFirstDamagedAt;
    for (const std::string& file : files) {
        platform::Report(platform::Severity::kError, "文件已损坏: " + file);
        paint.DrawFontText(at, file, Font::k16, platform::kWhite, kBlack);
        at.y += kDamagedStep;
    }
    paint.DrawFontText({at.x, at.y + kDamagedStep}, "按任意键继续 Press any key to go on", Font::k16, kYellow,
                       kBlack);
    terminal.screen.WaitKey(kDamageMillis);
    paint.Fill(platform::kWholePicture, kBlack);
}

void ShowNewFeatures(Terminal& terminal, const ArticleViewer& viewer) {
    common::UserConfig& config = terminal.settings.config;
    if (!viewer || terminal.session.user.IsGuest() || config.featuresVersion == kFeaturesVersion) return;
    const std::string path = OwnConfigPath(common::Format("RUKD%d%02d.TXT", kMajorVersion, kMinorVersion));
    if (!CanRead(path)) return;

    Painter& paint = terminal.paint;
    paint.ClearRect(kInsideFrame);
    const std::string title =
        common::Format("Zelvorin网络版V%d.%02d重要新增功能", kMajorVersion, kMinorVersion);
    paint.DrawFontText(kFeaturesTitleAt, title, Font::k24, Colour::kTitle);
    viewer(path);
    terminal.screen.WaitKey(kFeaturesMillis);
    paint.ClearRect(kInsideFrame);

    config.featuresVersion = kFeaturesVersion;
    terminal.settings.WriteUserConfig(ConfigPart::kFeatures);
}

}  // namespace terminal
