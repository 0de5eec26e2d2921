// Asks over the list of price alarms whether a condition shall go.
#pragma once

#include <functional>

#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class DeleteQuestion : public Popup {
public:
    // Told once a condition was deleted.
    DeleteQuestion(Terminal& terminal, std::function<void()> deleted)
        : terminal_(terminal), deleted_(std::move(deleted)) {}

    void Open(const common::AlarmCondition& condition);

    Rect Area() const override;
    void Draw(Painter& paint) override;
    // Only Y and N answer it. It leaves no key.
    Key HandleKey(Key key) override;

private:
    Terminal& terminal_;
    const std::function<void()> deleted_;
    common::AlarmCondition condition_{};
};

}  // namespace terminal
