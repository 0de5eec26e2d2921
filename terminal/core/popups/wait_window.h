// Says over the picture what the terminal waits for, and that Esc ends that. For the start and the end of a
// run, when no pop-up is open.
#pragma once

#include <string>
#include <string_view>

#include "platform/screen/screen.h"
#include "terminal/core/draw/fonts.h"

namespace terminal {

// Thrown when Esc ends a wait.
struct GivenUp {};

class WaitWindow {
public:
    // A sound disk answers within that.
    static constexpr int kUnseenMillis = 1000;

    // The fonts may come while it waits: till then only the screen's title can say it. The task is what the
    // terminal does.
    WaitWindow(platform::Screen& screen, const Fonts& fonts, const char* task = "正在做初始化")
        : screen_(screen), fonts_(fonts), task_(task) {}
    WaitWindow(const WaitWindow&) = delete;
    WaitWindow& operator=(const WaitWindow&) = delete;
    ~WaitWindow();

    // For so long, or until Esc. That counts once the user has seen what it ends: he presses keys for what
    // stood there before, and these are forgotten.
    void Show(std::string_view cause, int millis, bool mayGiveUp = true);
    // For a DiskNeed: shows which file is awaited once its server has been silent for more than a second.
    void Await(const std::string& path, int silentMillis, bool mayGiveUp = true);

private:
    platform::Screen& screen_;
    const Fonts& fonts_;
    const char* const task_;
    std::string title_;
    // For how long it has said that Esc ends the wait.
    int offeredMillis_ = 0;
};

}  // namespace terminal
