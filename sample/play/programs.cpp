#include "sample/play/programs.h"

#include <algorithm>
#include <csignal>
#include <utility>

#include "common/environment.h"
#include "common/text.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/service_access.h"
#include "sample/day/failure.h"
#include "sample/relay/relay_access.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/source/market_names.h"

namespace sample {
namespace {

using common::Format;

constexpr int kEndMillis = 60'000;

platform::Launch LaunchOf(const std::string& name, const std::string& folder,
                          const platform::MadeClock& clock, bool hasWindow) {
    Require(platform::CreateFolders(folder), folder);
    std::vector<std::string> replaced = {common::kClockVariable, common::kSideBySideVariable,
                                         "XDG_STATE_HOME"};
    if (!hasWindow) replaced.push_back("DISPLAY");
    platform::Launch launch{.command = {platform::Path(PROGRAM_FOLDER + name).Real()},
                            .environment = platform::EnvironmentWithout(replaced),
                            .folder = folder,
                            .output = folder + "console.log"};
    launch.environment.push_back(clock.Setting());
    launch.environment.push_back(common::kSideBySideVariable + std::string("=1"));
    // Not the account's, where an installed terminal keeps its own.
    launch.environment.push_back("XDG_STATE_HOME=" +
                                 platform::Path(platform::CurrentFolder() + folder).Real());
    return launch;
}

// A root's user may play without Hong Kong.
std::vector<int> PlayedMarkets() {
    std::vector<int> markets(kMarkets.begin(), kMarkets.end());
    const std::string settings = kTranscoderFolder + std::string(transcoder::kSettingsFile);
    if (transcoder::ReadIntegerSetting(settings, transcoder::kMainSection, "EnableHk", 1) != 0)
        markets.push_back(common::kHongKong);
    return markets;
}

std::string LogsOf(int date) {
    std::string logs;
    for (const char kind : {'s', 'e'}) {
        std::string log;
        platform::ReadFile(Format("%slog/%c%06d.log", kTranscoderFolder, kind, date % 1'000'000), log);
        logs += log;
    }
    return logs;
}

// The texts follow the market's name.
bool LogsOfAllMarkets(int date, std::initializer_list<const char*> oneOf) {
    const std::string logs = LogsOf(date);
    return std::ranges::all_of(PlayedMarkets(), [&](int market) {
        return std::ranges::any_of(oneOf, [&](const std::string& text) {
            return logs.find(transcoder::NamesOf(market).name + text) != logs.npos;
        });
    });
}

}  // namespace

Program Program::Relay(const platform::MadeClock& clock) {
    return {"relay_server", LaunchOf("relay_server", kRelayFolder, clock, false)};
}

Program Program::Transcoder(const platform::MadeClock& clock, bool hasWindow) {
    return {"L2MDX", LaunchOf("L2MDX", kTranscoderFolder, clock, hasWindow)};
}

Program Program::Terminal(const platform::MadeClock& clock, bool hasWindow) {
    platform::Launch launch = LaunchOf("RUKD", kTerminalFolder, clock, hasWindow);
    // Named here, since a machine without a network card gives it no name.
    launch.command.insert(launch.command.end(), {common::Format("/NETNODE=%s", kNetNode), "/L2"});
    // Of an earlier run.
    platform::DeleteFile(kTerminalFolder + std::string(kQuotePagePicture));
    if (!hasWindow) {
        std::string script;
        for (int hour = 0; hour < 24; ++hour)
            script +=
                Format("wait %d\nsave %s\n", static_cast<int>(3'600'000 / clock.pace), kQuotePagePicture);
        WriteWhole(kTerminalFolder + std::string("watch.script"),
                   script + Format("wait %ld\n", common::kDaySeconds * 1000));
        launch.command.insert(launch.command.end(), {"--script", "watch.script"});
    }
    return {"RUKD", std::move(launch)};
}

void Program::Start() { Require(process_.Start(launch_), name_); }

std::string Program::End() {
    if (!WasStarted() || std::exchange(wasAsked_, true)) return {};
    const bool wasRunning = !HasEnded();
    process_.Signal(SIGTERM);
    const std::optional<int> end = process_.WaitForEnd(kEndMillis);
    // A program that had only just started is ended by the signal itself.
    if (end == 0 || (wasRunning && end == -SIGTERM)) return {};
    const std::string how = !end       ? "didn't end when it was asked to"
                            : *end < 0 ? Format("died of signal %d", -*end)
                                       : Format("ended with code %d", *end);
    return name_ + ' ' + how + "; see " + platform::CurrentFolder() + launch_.output.Text();
}

bool AreDriversLoaded(int date) {
    const std::string logs = LogsOf(date);
    return logs.find("]驱动缺失[") == logs.npos && logs.find("]驱动接口不匹配") == logs.npos;
}

bool AreMarketsInSession(int date) { return LogsOfAllMarkets(date, {"市场进入盘中状态"}); }

bool AreMarketsClosed(int date) {
    return LogsOfAllMarkets(date, {"]市场收盘处理完成", "]市场收盘处理未完成"});
}

}  // namespace sample
