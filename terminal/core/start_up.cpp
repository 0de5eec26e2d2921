#include "terminal/core/start_up.h"

#include "platform/clock.h"
#include "platform/console.h"
#include "platform/paths.h"
#include "terminal/core/base/system_info_file.h"
#include "terminal/core/service_login.h"
#include "terminal/core/tables/market_loader.h"

namespace terminal {
namespace {

constexpr int kFontsInUse =
    static_cast<int>(Font::k8) | static_cast<int>(Font::k16) | static_cast<int>(Font::k24);

void BeginSession(Session& session, const Switches& switches) {
    session.switches = switches;
    session.site = ReadSiteSettings();
    session.today = platform::WallTime().Date8();
}

const char* CauseOf(StartError error) {
    switch (error) {
        case StartError::kFonts:
            return "Open font files error";
        case StartError::kScreen:
            return "Initial VGA mode error";
        case StartError::kMarkets:
            return "Initial data files error";
        case StartError::kConfiguration:
            return "Load configuration files error";
        default:
            return "";
    }
}

// The transcoder has no such file while it makes the day's files. Nothing when the user gives up.
std::optional<SystemInfo> WaitForTranscoder(Terminal& terminal) {
    while (true) {
        if (const auto info = ReadMdxInfo()) return info;
        if (!WaitForFiles(terminal, StartError::kNone)) return {};
    }
}

}  // namespace

bool WaitForFiles(Terminal& terminal, StartError error) {
    Painter& paint = terminal.paint;
    paint.Fill(platform::kWholePicture, platform::kBlack);
    paint.Fill({165, 132, 473, 350}, platform::kBlue);
    paint.DrawFontText({187, 196}, "正在做初始化,请稍等...", Font::k24, platform::kYellow, platform::kBlue);
    paint.DrawFontText({243, 270}, "要退出系统请按ESC键", Font::k24, platform::kWhite, platform::kBlue);
    paint.DrawFontText({187, 318}, CauseOf(error), Font::k16, platform::kLightGrey, platform::kBlue);
    return terminal.screen.WaitKey(static_cast<int>(platform::RealMillis(1000))) != platform::kEsc;
}

StartError InitTerminal(Terminal& terminal, const Switches& switches, const Login& login,
                        const ArticleViewer& viewer) {
    // First of all, since a folder without them is away, and the settings that it lacks have defaults.
    platform::Print("\n  Loading Pattern Engine for Chinese..");
    if (!terminal.fonts.LoadFonts(RootPath("SYSCFG\\FONT\\"), kFontsInUse)) return StartError::kFonts;
    platform::Print("OK!\n");
    Session& session = terminal.session;
    BeginSession(session, switches);

    if (!login(terminal)) return StartError::kConfiguration;
    // The login may have stood there overnight.
    session.today = platform::WallTime().Date8();
    const auto info = WaitForTranscoder(terminal);
    if (!info) return StartError::kGivenUp;
    session.systemDate = info->date;

    if (!terminal.settings.LoadUserConfig()) return StartError::kConfiguration;
    LoadInfoMenus(terminal.settings.config.infoChannel, session, terminal.infoMenus);
    ShowSplashScreen(terminal);

    // Before the files are read: a market may make new ones meanwhile, and tells it only once.
    if (session.switches.receives) terminal.receiver.OpenReceiver(info->broadcastPort);
    const bool hasMarkets = LoadAllMarkets(session, terminal.tables, terminal.side);
    TellDamagedFiles(terminal);
    if (!hasMarkets) return StartError::kMarkets;
    for (int kind = 0; kind < kListKinds; ++kind) terminal.customLists.Reload(kind);
    terminal.alarms.Load();

    auto configuration = LoadConfiguration(terminal.tables);
    if (!configuration) return StartError::kConfiguration;
    terminal.configuration = std::move(*configuration);
    terminal.reportMenu = LoadReportMenu();

    ShowNewFeatures(terminal, viewer);
    ConnectDataService(session);
    ChooseDisplayFormat(terminal);
    return StartError::kNone;
}

std::string StartupErrorText(StartError error) {
    std::string text = "\n " + std::string(CauseOf(error)) + "!\n";
    // Mostly the terminal was started in a wrong folder.
    if (error == StartError::kFonts)
        text += common::Format(" SYSCFG/FONT is looked for two folders above %s\n",
                               platform::CurrentFolder().c_str());
    return text + " Press any key to return...\n\n";
}

}  // namespace terminal
