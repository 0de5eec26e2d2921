#include "transcoder/app/main_app.h"

#include <cstdlib>

#include "common/text.h"
#include "platform/console.h"
#include "platform/crash_reporter.h"
#include "platform/dialog/application.h"
#include "platform/files.h"
#include "transcoder/app/command_line.h"
#include "transcoder/app/window/main_dlg.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr const char* kProgramName = "L2MDX";

// For whoever has started the program in a wrong way, and sees that it runs.
void Warn(const std::string& text) {
    platform::Print(text + '\n');
    WriteWarningLog(text);
}

// In the wrong folder all follows defaults.
void TellOfMissingSettings() {
    if (platform::Exists(kSettingsFile)) return;
    Warn(common::Format("文件夹[%s]里没有配置文件[l2mdx.ini],全部使用默认配置",
                        platform::CurrentFolder().c_str()));
}

}  // namespace

int CMainApp::InitInstance(std::span<const char* const> arguments) {
    if (WantsHelp(arguments)) {
        platform::Print(kUsage);
        return EXIT_SUCCESS;
    }
    CreateLogDirectory();
    ConnectReports();
    if (const std::optional<std::string> notice = platform::CrashNotice()) {
        const platform::Application application(kProgramName);
        platform::ShowMessageBox(kProgramName, *notice);
        return EXIT_SUCCESS;
    }

    TellOfMissingSettings();
    const platform::CrashReporter reporter;
    const platform::Application application(kProgramName);
    if (Failed(s_hHttpLibrary.Load("Dornavel.dll"))) {
        constexpr const char* kMissing = "动态链接库加载错误(Dornavel.dll)";
        platform::Print(kMissing + std::string("\n"));
        platform::ShowMessageBox("错误", kMissing);
        return EXIT_FAILURE;
    }
    StartOptions options = ParseCommandLine(arguments);
    if (!options.unknownWords.empty())
        Warn(common::Format("命令行参数[%s]无法识别,已忽略", options.unknownWords.c_str()));
    s_hHttpLibrary.Bind(common::kHttpInitName, options.s_pfnHttpInit);
    platform::ArmCrashReporter(/*messageBox=*/true, /*restart=*/false);
    CMainDlg(options).DoModal();
    return EXIT_SUCCESS;
}

}  // namespace transcoder
