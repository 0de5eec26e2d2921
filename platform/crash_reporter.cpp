#include "platform/crash_reporter.h"

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <cassert>
#include <csetjmp>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include "common/environment.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/crash/crash_report.h"
#include "platform/crash/successors.h"
#include "platform/files.h"

namespace platform {
namespace {

constexpr std::array kCrashSignals{SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP};
constexpr unsigned kDeadlineSeconds = 5;
constexpr std::string_view kAdvice =
    "程序异常终止\n请将进程执行目录下的crashdump目录下最新的*.dmp "
    "*.rpt文件以及当前软件版本号一并提供软件支持商,\n"
    "以便及时排查解决问题.谢谢!";

// All that the handler needs and could not make itself.
struct Preparation {
    const std::string programFile = Path(ProgramFile()).Real();
    const Path folder = ProgramFolder() + "crashdump";
    const std::string reportPrefix =
        folder.Real() + "/" + std::filesystem::path(programFile).stem().native() + "_";
    const std::string advice = common::ToUtf8(kAdvice);
    Successors successors{programFile};
    std::array<struct sigaction, kCrashSignals.size()> formerActions{};
};

// A bare pointer, so that an exit from elsewhere does not take it from under the handler.
Preparation* prepared = nullptr;
std::atomic<bool> showsMessageBox = false;
std::atomic<bool> restarts = false;

// The thread that came first, and what it came with.
std::atomic<pid_t> reportingThread = 0;
std::atomic<int> fatalSignal = 0;
// Where that thread goes on after a crash inside the step it is in.
std::atomic<sigjmp_buf*> afterStep = nullptr;

template <class Step>
void Try(Step step) {
    sigjmp_buf here;
    if (sigsetjmp(here, true) == 0) {
        afterStep = &here;
        step();
    }
    afterStep = nullptr;
}

[[noreturn]] void WaitForDeath() {
    for (;;) pause();
}

// With SIG_UNBLOCK it ends the process now, with SIG_BLOCK as soon as this thread unblocks it.
void RaiseFatalSignal(int how) {
    sigset_t fatal;
    sigemptyset(&fatal);
    sigaddset(&fatal, fatalSignal);
    pthread_sigmask(how, &fatal, nullptr);
    std::signal(fatalSignal, SIG_DFL);
    raise(fatalSignal);
}

[[noreturn]] void GiveUp(int = 0) {
    RaiseFatalSignal(SIG_UNBLOCK);
    _exit(EXIT_FAILURE);
}

// Nothing interrupts the report but its deadline and another crash.
void StartDeadline() {
    sigset_t blocked;
    sigfillset(&blocked);
    sigdelset(&blocked, SIGALRM);
    for (const int signal : kCrashSignals) sigdelset(&blocked, signal);
    std::signal(SIGALRM, GiveUp);
    alarm(kDeadlineSeconds);
    pthread_sigmask(SIG_SETMASK, &blocked, nullptr);
}

// For this thread alone. So there is room for the report's file also in a program that has used up its
// descriptors, and the successors inherit none.
void LeaveDescriptors() { close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_UNSHARE); }

void StartSuccessors(std::string_view headline) {
    FixedText variable;
    variable << common::kCrashNoticeVariable << "=" << headline << prepared->advice;
    prepared->successors.Start(showsMessageBox ? variable.View().data() : nullptr, restarts);
}

int CreateReportFile() {
    const common::CalendarTime now = WallTime();
    FixedText name;
    name << prepared->reportPrefix << Decimal{now.Date8(), 8} << Decimal{now.Time6(), 6} << ".rpt";
    return open(name.View().data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
}

void WriteReport(CrashReport& report, std::string_view headline) {
    const int file = CreateReportFile();
    if (file < 0) return;
    (FixedText() << "//=====================================================\r\n" << headline).WriteTo(file);
    report.WriteRegisters(file);
    Try([&] { report.WriteCallStack(file); });
    Try([&] { report.WriteModules(file); });
    fsync(file);
    close(file);
}

// The successors come first: a disk or a console that hangs must not cost the restart.
void ReportCrash(const siginfo_t& signal, ucontext_t& context) {
    CrashReport report(signal, context, prepared->programFile);
    FixedText headline;
    Try([&] { report.AddHeadline(headline); });
    Try([&] { StartSuccessors(headline.View()); });
    WriteReport(report, headline.View());
    (FixedText() << headline.View() << prepared->advice << "\n").WriteTo(STDERR_FILENO);
}

void OnCrash(int signal, siginfo_t* information, void* interrupted) {
    if (pid_t first = 0; !reportingThread.compare_exchange_strong(first, gettid())) {
        if (first != gettid()) WaitForDeath();
        if (sigjmp_buf* next = afterStep) siglongjmp(*next, 1);
        GiveUp();
    }
    fatalSignal = signal;
    StartDeadline();
    LeaveDescriptors();

    ucontext_t& context = *static_cast<ucontext_t*>(interrupted);
    const mcontext_t registers = context.uc_mcontext;
    ReportCrash(*information, context);
    // The return unblocks the signal, so that the core file shows the thread where it crashed.
    context.uc_mcontext = registers;
    RaiseFatalSignal(SIG_BLOCK);
}

}  // namespace

CrashReporter::CrashReporter() {
    assert(!prepared);
    prepared = new Preparation;
    CreateFolder(prepared->folder);
    CrashReport::Prepare();
    // The clock reads its setting at its first use.
    WallTime();

    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigfillset(&action.sa_mask);
    for (size_t i = 0; i < kCrashSignals.size(); ++i)
        sigaction(kCrashSignals[i], &action, &prepared->formerActions[i]);
}

CrashReporter::~CrashReporter() {
    for (size_t i = 0; i < kCrashSignals.size(); ++i)
        sigaction(kCrashSignals[i], &prepared->formerActions[i], nullptr);
    // An orderly end must not cut off another thread's report.
    if (reportingThread != 0) WaitForDeath();
    delete std::exchange(prepared, nullptr);
}

void ArmCrashReporter(bool messageBox, bool restart) {
    showsMessageBox = messageBox;
    restarts = restart;
}

std::optional<std::string> CrashNotice() {
    const char* notice = std::getenv(common::kCrashNoticeVariable);
    if (!notice) return {};
    return common::FromUtf8(notice);
}

}  // namespace platform
