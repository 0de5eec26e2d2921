#include "terminal/main_app.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/text.h"
#include "platform/console.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/report.h"
#include "terminal/core/key_loop.h"
#include "terminal/core/service/net_io.h"
#include "terminal/core/start_up.h"
#include "terminal/info/alarms/alarm_popups.h"
#include "terminal/info/login/log_in.h"
#include "terminal/info/viewer/article_pager.h"
#include "terminal/screens.h"

namespace terminal {
namespace {

// An office's own programs, in the working folder.
constexpr char kProgramBefore[] = "PRELOAD.EXE";
constexpr char kProgramAfter[] = "AFTLOAD.EXE";

void RunIfThere(const char* program) {
    if (!platform::Exists(program)) return;
    if (const auto result = platform::RunProgram(program); platform::Failed(result))
        platform::Report(platform::Severity::kError, program + (": " + platform::ErrorText(result)));
}

// The script's name is taken out of the arguments, since it may look like a switch.
std::optional<std::string> TakeScript(std::vector<std::string>& arguments) {
    const auto option = std::ranges::find(arguments, "--script");
    if (option == arguments.end()) return {};
    const auto name = arguments.erase(option);
    return name == arguments.end() ? "" : std::exchange(*name, "");
}

struct Outcome {
    StartError error = StartError::kNone;
    Ending ending = Ending::kQuit;
};

// Nothing of one run is left for the next but the screen, the exit state and who has to log in.
Outcome RunOnce(platform::Screen& screen, const Switches& switches, User& user) {
    screen.GetPicture().SetPalette(platform::Picture().GetPalette());
    screen.GetPicture().Fill(platform::kWholePicture, platform::kBlack);
    const auto terminal = std::make_unique<Terminal>(screen);
    terminal->session.user = user;
    terminal->session.service = std::make_unique<KNetIO>(screen);
    terminal->dispatcher.SetScreens(ListScreens(*terminal));
    AlarmPopups notices(*terminal);
    terminal->notice.SetNotices(notices);
    Outcome outcome;
    try {
        outcome.error = InitTerminal(*terminal, switches, LogIn, MakeArticleViewer(*terminal));
        if (outcome.error != StartError::kNone) return outcome;
        outcome.ending = KeyLoop(*terminal).Run();
    } catch (const platform::ScreenClosed&) {
        outcome.ending = Ending::kQuit;
    }
    screen.Sound(0);
    terminal->session.service->Disconnect();
    StoreExitState(outcome.ending, terminal->session.user);
    user = ReturningUser(terminal->session.user);
    return outcome;
}

StartError RunUntilEnd(platform::Screen& screen, const Switches& switches) {
    User user{.mode = switches.loginMode, .name = switches.userName};
    TakeExitState(user);
    for (;;) {
        const Outcome outcome = RunOnce(screen, switches, user);
        if (outcome.ending != Ending::kRestart) return outcome.error;
        RunIfThere(kProgramAfter);
        RunIfThere(kProgramBefore);
    }
}

}  // namespace

int TerminalMain(std::vector<std::string> arguments) {
    RunIfThere(kProgramBefore);
    const auto script = TakeScript(arguments);
    const Switches switches = ReadSwitches(arguments);
    if (switches.answer == Switches::Answer::kVersion) {
        platform::Print(common::Format("V%1d.%2d B%d\n", kMajorVersion, kMinorVersion, kBuildNumber));
        return EXIT_SUCCESS;
    }
    platform::Print(ConsoleBanner());
    if (switches.answer == Switches::Answer::kUsage) {
        platform::Print(UsageText());
        return EXIT_SUCCESS;
    }

    auto screen = script ? platform::OpenScript(*script) : platform::OpenWindow("RUKD");
    const StartError error = screen ? RunUntilEnd(*screen, switches) : StartError::kScreen;
    const bool hasScriptFailed = screen && screen->HasFailed();
    screen.reset();
    if (error != StartError::kNone) {
        platform::Print(StartupErrorText(error));
        if (!script) platform::WaitForConsoleKey();
        return EXIT_FAILURE;
    }
    RunIfThere(kProgramAfter);
    return hasScriptFailed ? EXIT_FAILURE : EXIT_SUCCESS;
}

}  // namespace terminal
