#include "terminal/main_app.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/text.h"
#include "platform/console.h"
#include "platform/process.h"
#include "platform/report.h"
#include "terminal/core/base/disk_calls.h"
#include "terminal/core/key_loop.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/popups/save_at_end.h"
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

void RunIfThere(const std::string& program) {
    BeginDiskPass();
    platform::Path file;
    const auto find = [program](platform::Path& found) {
        found = program;
        return platform::Exists(found) ? platform::kSuccess : platform::kNotFound;
    };
    platform::Result result = AskDisk(program, file, find);
    if (result == platform::kNotFound) return;
    if (!platform::Failed(result)) result = platform::RunProgram(file);
    if (platform::Failed(result))
        platform::Report(platform::Severity::kError, program + ": " + platform::ErrorText(result));
}

// The script's name is taken out of the arguments, since it may look like a switch.
std::optional<std::string> TakeScript(std::vector<std::string>& arguments) {
    const auto option = std::ranges::find(arguments, "--script");
    if (option == arguments.end()) return {};
    const auto name = arguments.erase(option);
    return name == arguments.end() ? "" : std::exchange(*name, "");
}

// How a user goes on who needn't log in again.
struct Stay {
    // As the login and the user settled them.
    Switches switches;
    std::optional<uint64_t> beganMillis;
    KeptWindow window;
};

// What is left of one run for the next, beside the screen and the exit state.
struct Remains {
    // Who stays, or else has to log in.
    User user;
    std::optional<Stay> stay;
    // Once they are loaded, the terminal has started.
    std::optional<Fonts> fonts;
    std::shared_ptr<OwnFiles> ownFiles = std::make_shared<OwnFiles>();
};

struct Outcome {
    StartError error = StartError::kNone;
    Ending ending = Ending::kQuit;
};

bool StayLoggedIn(Terminal&) { return true; }

Ending RunKeys(Terminal& terminal, const std::optional<Stay>& stay) {
    KeyLoop loop(terminal);
    if (stay) BringBackWindow(terminal, stay->window);
    return loop.Run();
}

std::optional<Stay> StayAfter(Ending ending, Terminal& terminal) {
    const Session& session = terminal.session;
    if (!StaysLoggedIn(ending, session.today)) return {};
    return Stay{session.switches, session.beganMillis, KeepWindow(terminal)};
}

Outcome RunOnce(platform::Screen& screen, const Switches& switches, Remains& remains) {
    screen.GetPicture().SetPalette(platform::Picture().GetPalette());
    screen.GetPicture().Fill(platform::kWholePicture, platform::kBlack);
    const auto terminal = std::make_unique<Terminal>(screen);
    Session& session = terminal->session;
    session.user = remains.user;
    session.service = std::make_unique<KNetIO>(screen);
    terminal->dispatcher.SetScreens(ListScreens(*terminal));
    AlarmPopups notices(*terminal);
    terminal->notice.SetNotices(notices);
    const std::optional<Stay>& stay = remains.stay;
    if (stay) session.beganMillis = stay->beganMillis;
    if (remains.fonts) terminal->fonts = *remains.fonts;
    session.ownFiles = remains.ownFiles;

    Outcome outcome;
    try {
        outcome.error = InitTerminal(*terminal, remains.fonts ? Start::kAnew : Start::kFirst,
                                     stay ? stay->switches : switches, stay ? StayLoggedIn : LogIn,
                                     MakeArticleViewer(*terminal));
        if (outcome.error == StartError::kNone) outcome.ending = RunKeys(*terminal, stay);
    } catch (const platform::ScreenClosed&) {
        // As if the user quit.
    }
    if (outcome.error != StartError::kNone) return outcome;
    screen.Sound(0);
    session.service->Disconnect();
    StoreExitState(outcome.ending, session.user);
    remains.stay = StayAfter(outcome.ending, *terminal);
    remains.user = remains.stay ? session.user : ReturningUser(session.user);
    remains.fonts = std::move(terminal->fonts);
    return outcome;
}

StartError RunUntilEnd(platform::Screen& screen, const Switches& switches) {
    Remains remains;
    remains.user = {.mode = switches.loginMode, .name = switches.userName};
    TakeExitState(remains.user);
    for (;;) {
        const auto [error, ending] = RunOnce(screen, switches, remains);
        if (error != StartError::kNone || (ending != Ending::kRestart && ending != Ending::kNextUser)) {
            SaveAtEnd(screen, remains.fonts.value_or(Fonts()), *remains.ownFiles);
            return error;
        }
        RunIfThere(kProgramAfter);
        RunIfThere(kProgramBefore);
    }
}

}  // namespace

int TerminalMain(std::vector<std::string> arguments) {
    platform::KeepProgramInMemory();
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
