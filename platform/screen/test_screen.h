// For tests that drive the clock by hand: a readable picture, keys that were pressed beforehand, and waits
// that only move the clock.
#pragma once

#include <deque>
#include <functional>

#include "platform/clock.h"
#include "platform/screen/screen.h"
#include "platform/threads.h"

namespace platform {

class TestScreen : public Screen {
public:
    TestScreen() { GetPicture().MakeReadable(); }

    void Press(Key key) { keys_.push_back(key); }
    void Type(std::string_view text) {
        for (const char character : text) Press(KeyOfChar(character));
    }
    std::string Text(Rect area = kWholePicture) { return Shown().ReadText(area); }

    void Wait(int millis) override {
        if (onWait) onWait();
        ManualClock::Pass(millis);
    }
    // Whoever would wait for ever finds the screen closed.
    Key WaitKey(int millis) override {
        if (keys_.empty()) Wait(millis == kForever ? 0 : millis);
        if (keys_.empty() && millis == kForever) throw ScreenClosed{};
        if (keys_.empty()) return kNoKey;
        const Key key = keys_.front();
        keys_.pop_front();
        return key;
    }
    void DropKeys() override { keys_.clear(); }
    void SetTitle(const std::string& text) override { title = text; }
    void Sound(int hertz) override { sounds.push_back(hertz); }
    void Bell() override { ++bells; }

    // Called at the start of each wait that finds no key: the place to look at the picture, or to press one.
    std::function<void()> onWait;
    std::string title;
    std::vector<int> sounds;
    int bells = 0;

private:
    std::deque<Key> keys_;
};

}  // namespace platform
