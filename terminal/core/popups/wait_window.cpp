#include "terminal/core/popups/wait_window.h"

#include <algorithm>
#include <utility>

#include "platform/paths.h"

namespace terminal {
namespace {

constexpr platform::Rect kArea{165, 132, 473, 350};
constexpr char kTitle[] = "RUKD";

// While it lives, the picture lies over the screen's.
class Shown {
public:
    Shown(platform::Screen& screen, platform::Picture& picture) : screen_(screen) {
        screen_.SetLayers({{kArea, &picture}});
    }
    Shown(const Shown&) = delete;
    Shown& operator=(const Shown&) = delete;
    ~Shown() { screen_.SetLayers({}); }

private:
    platform::Screen& screen_;
};

}  // namespace

WaitWindow::~WaitWindow() {
    if (!title_.empty()) screen_.SetTitle(kTitle);
}

void WaitWindow::Show(std::string_view cause, int millis, bool mayGiveUp) {
    platform::Picture picture = screen_.GetPicture();
    const auto draw = [&](platform::Point at, std::string_view text, Font font, int colour) {
        fonts_.DrawFontText(picture, at, text, font, colour, platform::kBlue, 0);
    };
    picture.Fill(kArea, platform::kBlue);
    draw({187, 196}, std::string(task_) + ",请稍等...", Font::k24, platform::kYellow);
    const std::string_view offer = mayGiveUp ? "要退出系统请按ESC键" : "";
    draw({243, 270}, offer, Font::k24, platform::kWhite);
    draw({187, 318}, cause, Font::k16, platform::kLightGrey);
    const Shown shown(screen_, picture);
    std::string title = kTitle;
    if (fonts_.GlyphOf('E', Font::k24).rows.empty())
        for (const std::string_view part : {std::string_view(task_), cause, offer})
            title.append(part.empty() ? "" : " ").append(part);
    if (std::exchange(title_, title) != title) screen_.SetTitle(title);

    constexpr int kSeenMillis = 500;
    const int unseenMillis = mayGiveUp ? std::clamp(kSeenMillis - offeredMillis_, 0, millis) : millis;
    offeredMillis_ = mayGiveUp ? offeredMillis_ + unseenMillis : 0;
    if (unseenMillis > 0) {
        screen_.Wait(unseenMillis);
        screen_.DropKeys();
    }
    if (millis > unseenMillis && screen_.WaitForEsc(millis - unseenMillis)) throw GivenUp{};
}

void WaitWindow::Await(const std::string& path, int silentMillis, bool mayGiveUp) {
    constexpr int kStepMillis = 100;
    if (silentMillis >= kUnseenMillis)
        Show(platform::FileNamePart(path), kStepMillis, mayGiveUp);
    else
        // The user sees something else.
        offeredMillis_ = 0;
}

}  // namespace terminal
