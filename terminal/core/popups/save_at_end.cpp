#include "terminal/core/popups/save_at_end.h"

#include "platform/clock.h"
#include "terminal/core/popups/wait_window.h"

namespace terminal {

void SaveAtEnd(platform::Screen& screen, const Fonts& fonts, OwnFiles& files) {
    constexpr int kMostMillis = 10'000;
    constexpr int kMostClosedMillis = 2000;
    constexpr int kStepMillis = 100;
    const uint64_t begin = platform::TickMillis();
    const auto passed = [begin] { return static_cast<int>(platform::TickMillis() - begin); };
    files.SaveNow();
    try {
        WaitWindow window(screen, fonts, "正在存盘");
        while (files.IsSaving(kStepMillis) && passed() < kMostMillis) window.Await("", passed());
    } catch (const GivenUp&) {
        // The user knows that it isn't saved.
    } catch (const platform::ScreenClosed&) {
        while (files.IsSaving(kStepMillis) && passed() < kMostClosedMillis) continue;
    }
}

}  // namespace terminal
