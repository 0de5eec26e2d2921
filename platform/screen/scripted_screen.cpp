// The screen without a window, at which a script sits. See script.h.
#include "common/text.h"
#include "platform/console.h"
#include "platform/end_signals.h"
#include "platform/screen/deadline.h"
#include "platform/screen/png.h"
#include "platform/screen/screen.h"
#include "platform/screen/script.h"

namespace platform {
namespace {

class ScriptedScreen : public Screen {
public:
    ScriptedScreen(std::string file, std::vector<ScriptStep> steps)
        : file_(std::move(file)), steps_(std::move(steps)) {
        GetPicture().MakeReadable();
    }

    void Wait(int millis) override { Play(Deadline(millis), false); }
    Key WaitKey(int millis) override;
    // A key of the script is pressed at the moment when it is taken.
    void DropKeys() override {}
    void SetTitle(const std::string&) override {}
    void Sound(int) override {}
    void Bell() override {}
    bool HasFailed() override;

private:
    Key Play(Deadline end, bool isAtRest);
    void DoSteps(bool isAtRest);
    bool Do(const ScriptStep& step);
    bool IsShown(const std::string& text);
    const std::string& TextShown();
    [[noreturn]] void Fail(const ScriptStep& step, const std::string& what);
    void ThrowIfClosed(int millisToWait = 0);

    const std::string file_;
    const std::vector<ScriptStep> steps_;
    const EndSignals endSignals_;
    size_t next_ = 0;
    // Of the next step, once it was begun.
    std::optional<Deadline> stepEnd_;
    std::string shownText_;
    bool isClosed_ = false;
    bool hasFailed_ = false;
};

Key ScriptedScreen::WaitKey(int millis) {
    ThrowIfClosed();
    return millis == 0 ? kNoKey : Play(Deadline(millis), true);
}

bool ScriptedScreen::HasFailed() {
    if (hasFailed_) return true;
    const auto left = std::find_if(steps_.begin() + next_, steps_.end(), [](const ScriptStep& step) {
        return step.verb != Verb::kWait && step.verb != Verb::kSave;
    });
    if (left == steps_.end()) return false;
    ReportScriptLine(file_, left->line,
                     "the program ended before this; the picture shows:\n" + Shown().ReadText());
    return true;
}

Key ScriptedScreen::Play(Deadline end, bool isAtRest) {
    ThrowIfClosed();
    for (;;) {
        DoSteps(isAtRest);
        if (next_ == steps_.size()) {
            // The program may still be busy with the last key.
            isClosed_ = isAtRest || steps_.empty() || steps_.back().verb != Verb::kKey;
            ThrowIfClosed();
        } else if (isAtRest && steps_[next_].verb == Verb::kKey) {
            return steps_[next_++].key;
        }
        if (end.HasCome()) return kNoKey;
        ThrowIfClosed(std::min(end.MillisLeft(), stepEnd_.value_or(end).MillisLeft()));
    }
}

// Up to a key, or a step that must wait.
void ScriptedScreen::DoSteps(bool isAtRest) {
    for (; next_ < steps_.size(); ++next_, stepEnd_.reset()) {
        const ScriptStep& step = steps_[next_];
        const bool takesTime = step.verb == Verb::kWait || step.verb == Verb::kAwait;
        if (takesTime && !stepEnd_) stepEnd_.emplace(step.millis);
        if (!(takesTime || isAtRest) || !Do(step)) return;
    }
}

// Whether it is done.
bool ScriptedScreen::Do(const ScriptStep& step) {
    switch (step.verb) {
        case Verb::kKey:
            return false;
        case Verb::kWait:
            return stepEnd_->HasCome();
        case Verb::kAwait:
            if (IsShown(step.text)) return true;
            if (stepEnd_->HasCome()) Fail(step, "not shown in time: " + step.text);
            return false;
        case Verb::kExpect:
            if (!IsShown(step.text)) Fail(step, "not shown: " + step.text);
            break;
        case Verb::kRefuse:
            if (IsShown(step.text)) Fail(step, "shown: " + step.text);
            break;
        case Verb::kPrint:
            Print(TextShown() + '\n');
            break;
        case Verb::kSave:
            if (const Result result = SavePng(Shown(), step.text); Failed(result))
                Fail(step, step.text + ": " + ErrorText(result));
            break;
    }
    return true;
}

// In GBK the halves of two characters could pass for a third.
bool ScriptedScreen::IsShown(const std::string& text) {
    return common::ToUtf8(TextShown()).find(common::ToUtf8(text)) != std::string::npos;
}

const std::string& ScriptedScreen::TextShown() {
    if (Shown().TakeChanged()) shownText_ = Shown().ReadText();
    return shownText_;
}

void ScriptedScreen::Fail(const ScriptStep& step, const std::string& what) {
    ReportScriptLine(file_, step.line, what + "; the picture shows:\n" + TextShown());
    hasFailed_ = isClosed_ = true;
    throw ScreenClosed{};
}

void ScriptedScreen::ThrowIfClosed(int millisToWait) {
    if (isClosed_ || endSignals_.HasCome(ManualClock::Pass(millisToWait) ? 0 : millisToWait))
        throw ScreenClosed{};
}

}  // namespace

std::unique_ptr<Screen> OpenScript(const std::string& file) {
    std::optional<std::vector<ScriptStep>> steps = ReadScript(file);
    if (!steps) return nullptr;
    return std::make_unique<ScriptedScreen>(file, std::move(*steps));
}

}  // namespace platform
