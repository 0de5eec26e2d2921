// The windows of a program: their event loop, its end, and the boxes that tell and ask. One object, made
// before the first dialog and thread and ended after the last. The thread that makes it is the window's
// thread; only that one may use it. All others have platform/notices.h, which it serves while it lives.
//
// Without a display that can be reached the windows exist all the same, and nobody sees them. SIGTERM and
// SIGINT count as Quit, whenever they arrive.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>

#include "platform/dialog/form.h"
#include "platform/threads.h"

namespace platform {

// One of the rectangles that make an icon, on a clear square of kIconSize.
struct IconPatch {
    Rect rect;
    Colour colour;
};
constexpr int kIconSize = 32;

class Application {
public:
    enum class Display { kWhenThere, kNone };

    explicit Application(std::string_view name, Display display = Display::kWhenThere);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();

    // Serves windows, timers and posted calls until Quit; not at all after it.
    void Run();
    // Open boxes close unanswered, and from now on there is nobody to ask.
    void Quit();

    // Of all windows.
    void SetIcon(std::span<const IconPatch> patches);
    // The call is made when that function key is let go in any of the windows, whose controls don't get the
    // key. An empty call ends this.
    void WatchKeyUp(int functionKey, std::function<void()> call);

    struct Parts;

private:
    friend class TestOperator;
    friend void ShowMessageBox(std::string_view, std::string_view, int);
    friend bool AskYesNo(std::string_view, std::string_view);

    std::unique_ptr<Parts> parts_;
};

// For the window's thread. Both wait for the operator, while timers and posted calls go on. When nobody has
// answered them the text is reported (platform/report.h) and the answer is no. A message with a limit closes
// by itself after so much time; it is reported at once, whether somebody sees it or not.
void ShowMessageBox(std::string_view title, std::string_view text, int millis = kForever);
bool AskYesNo(std::string_view title, std::string_view text);

}  // namespace platform
