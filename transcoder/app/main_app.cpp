#include "transcoder/app/main_app.h"

#include <cstdlib>

#include "platform/crash_reporter.h"
#include "platform/dialog/application.h"
#include "transcoder/app/command_line.h"
#include "transcoder/app/window/main_dlg.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr const char* kProgramName = "L2MDX";

}  // namespace

int CMainApp::InitInstance(std::span<const char* const> arguments) {
    CreateLogDirectory();
    ConnectReports();
    if (const std::optional<std::string> notice = platform::CrashNotice()) {
        const platform::Application application(kProgramName);
        platform::ShowMessageBox(kProgramName, *notice);
        return EXIT_SUCCESS;
    }

    const platform::CrashReporter reporter;
    const platform::Application application(kProgramName);
    if (Failed(s_hHttpLibrary.Load("Dornavel.dll"))) {
        platform::ShowMessageBox("错误", "动态链接库加载错误(Dornavel.dll)");
        return EXIT_FAILURE;
    }
    StartOptions options = ParseCommandLine(arguments);
    s_hHttpLibrary.Bind(common::kHttpInitName, options.s_pfnHttpInit);
    platform::ArmCrashReporter(/*messageBox=*/true, /*restart=*/false);
    CMainDlg(options).DoModal();
    return EXIT_SUCCESS;
}

}  // namespace transcoder
