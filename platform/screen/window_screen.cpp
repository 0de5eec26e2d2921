// The screen at which a person sits: SDL's window, its keys and its speaker.
#include <SDL.h>

#include <deque>

#include "platform/end_signals.h"
#include "platform/screen/deadline.h"
#include "platform/screen/screen.h"
#include "platform/screen/sdl_keys.h"
#include "platform/screen/speaker.h"
#include "platform/screen/window.h"

namespace platform {
namespace {

constexpr int kFrameMillis = 16;
// A signal doesn't end SDL's wait for events.
constexpr int kLongestSleepMillis = 200;

// The text of a press comes right behind it.
std::string TextOfLastPress() {
    SDL_Event next;
    const bool follows = SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_KEYDOWN, SDL_TEXTINPUT) == 1;
    return follows && next.type == SDL_TEXTINPUT ? next.text.text : "";
}

class WindowScreen : public Screen {
public:
    explicit WindowScreen(std::unique_ptr<Window> window) : window_(std::move(window)) {}

    void Wait(int millis) override { Serve(Deadline(millis), false); }
    Key WaitKey(int millis) override;
    void DropKeys() override;
    void SetTitle(const std::string& title) override { window_->SetTitle(title); }
    void Sound(int hertz) override { speaker_.Sound(hertz); }
    void Bell() override { speaker_.Bell(); }

private:
    void Serve(Deadline end, bool untilKey);
    void TakeEvents(int millisToWait);
    void TakePress(const SDL_KeyboardEvent& press);

    const std::unique_ptr<Window> window_;
    const EndSignals endSignals_;
    Speaker speaker_;
    std::deque<Key> keys_;
    Deadline nextFrame_{0};
    bool isClosed_ = false;
};

Key WindowScreen::WaitKey(int millis) {
    Serve(Deadline(millis), true);
    if (keys_.empty()) return kNoKey;
    const Key key = keys_.front();
    keys_.pop_front();
    return key;
}

void WindowScreen::DropKeys() {
    TakeEvents(0);
    keys_.clear();
}

void WindowScreen::Serve(Deadline end, bool untilKey) {
    const auto hasKey = [&] { return untilKey && !keys_.empty(); };
    do {
        int sleep = std::min(end.MillisLeft(), kLongestSleepMillis);
        if (const int untilFrame = nextFrame_.MillisLeft(); untilFrame > 0)
            sleep = std::min(sleep, untilFrame);
        else if (window_->Show(Shown()))
            nextFrame_ = Deadline(kFrameMillis);
        TakeEvents(hasKey() || isClosed_ ? 0 : sleep);
        isClosed_ = isClosed_ || endSignals_.HasCome();
        if (isClosed_) throw ScreenClosed{};
    } while (!hasKey() && !end.HasCome());
}

void WindowScreen::TakeEvents(int millisToWait) {
    SDL_Event event;
    for (bool came = SDL_WaitEventTimeout(&event, millisToWait); came; came = SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT) isClosed_ = true;
        if (event.type == SDL_KEYDOWN) TakePress(event.key);
        if (event.type == SDL_WINDOWEVENT && (event.window.event == SDL_WINDOWEVENT_EXPOSED ||
                                              event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED))
            window_->LoseContent();
    }
}

void WindowScreen::TakePress(const SDL_KeyboardEvent& press) {
    // A key that is held while the program is busy must not run on long after it was let go.
    if (press.repeat && !keys_.empty()) return;
    if (const Key key = KeyOfPress(press.keysym, TextOfLastPress()); key != kNoKey) keys_.push_back(key);
}

}  // namespace

std::unique_ptr<Screen> OpenWindow(const std::string& title) {
    std::unique_ptr<Window> window = Window::Open(title);
    if (!window) return nullptr;
    return std::make_unique<WindowScreen>(std::move(window));
}

}  // namespace platform
