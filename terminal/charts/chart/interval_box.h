// The statistics of an interval of a chart's bars, over the right-hand box.
#pragma once

#include "terminal/core/history/interval_summary.h"
#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class IntervalBox : public Popup {
public:
    explicit IntervalBox(Terminal& terminal) : terminal_(terminal) {}
    ~IntervalBox() override { Close(); }

    // Also with new figures while it is open.
    void Open(StockRef stock, int lots, const IntervalSummary& summary);
    void Close();
    bool IsOpen() const;

    Rect Area() const override { return kRightBoxArea; }
    void Draw(Painter& paint) override;
    // All are the page's below.
    Key HandleKey(Key key) override { return key; }

private:
    Terminal& terminal_;
    StockRef stock_;
    // Lots that one of the summary's volume stands for.
    int lots_ = 1;
    IntervalSummary summary_;
};

}  // namespace terminal
