// What the terminal's user sits in front of: the picture, the keyboard and the speaker. Used by one thread.
// The picture is shown whenever the program waits, and all its waiting goes through here.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/screen/keys.h"
#include "platform/screen/picture.h"

namespace platform {

// Lies over a part of the screen's picture, which is drawn on as if nothing covered it.
struct Layer {
    Rect area;
    Picture* picture = nullptr;
};

// Thrown by every wait once the window was closed, SIGTERM or SIGINT came, or the script is at its end.
struct ScreenClosed {};

class Screen {
public:
    virtual ~Screen() = default;

    Picture& GetPicture() { return picture_; }
    // In place of the earlier ones, the last one uppermost. The screen keeps the pointers.
    void SetLayers(std::vector<Layer> layers);
    // The picture with its layers, as it is shown, saved and read.
    Picture& Shown();

    // Both wait in real time. Keys pressed during Wait are kept.
    virtual void Wait(int millis) = 0;
    // The next key, or kNoKey when none came in time. 0 only looks; kForever waits without end.
    virtual Key WaitKey(int millis) = 0;
    // Forgets the keys that were pressed and not taken yet.
    virtual void DropKeys() = 0;
    // For what only Esc can end: true once it comes. Takes all keys that are pressed until then.
    bool WaitForEsc(int millis);

    // Above the picture, for a program that can't write on it yet.
    virtual void SetTitle(const std::string& title) = 0;

    // A tone until the next call; 0 is silence.
    virtual void Sound(int hertz) = 0;
    // A short beep that ends by itself.
    virtual void Bell() = 0;

    // Whether a script found something else than it expected, or was not played to its end; it says so on the
    // console. To be asked behind the last wait.
    virtual bool HasFailed() { return false; }

private:
    Picture picture_;
    std::vector<Layer> layers_;
    Picture shown_;
    // Where a layer came or went.
    std::vector<Rect> uncovered_;
};

// Both give null, and say why on the console, when there is no display or no usable script (see
// script.h).
std::unique_ptr<Screen> OpenWindow(const std::string& title);
std::unique_ptr<Screen> OpenScript(const std::string& file);

}  // namespace platform
