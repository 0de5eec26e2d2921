// The smallest driver on the engine library, for the tests of what two drivers in one host may share.
#include "PublicLibrary/EngineLib/UnitCode/thread.h"

using engine::MThread;

// Visible like the statics in the headers of a static library, which a host would make one of for all
// drivers.
[[gnu::visibility("default")]] inline int& Calls() {
    static int calls = 0;
    return calls;
}

namespace {

engine::MThreadRunner worker;

void Work() {
    while (!worker.ShouldExit()) MThread::Sleep(1);
}

}  // namespace

extern "C" {
[[gnu::visibility("default")]] int CountCall() { return ++Calls(); }
[[gnu::visibility("default")]] int CountThreads() { return MThread::CountThreads({}); }
[[gnu::visibility("default")]] int IsStopping() { return worker.IsStopping(); }
[[gnu::visibility("default")]] int StartWork() { return worker.Start("worker", Work, true); }
[[gnu::visibility("default")]] int StopWork() { return worker.Stop(); }
[[gnu::visibility("default")]] int StopAll() {
    MThread::StopAll();
    return 0;
}
}
