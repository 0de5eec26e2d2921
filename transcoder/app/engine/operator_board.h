// What the engine has to tell its operator. For any thread; nothing here waits for the window.
#pragma once

#include <array>
#include <atomic>
#include <mutex>
#include <string>
#include <string_view>

#include "transcoder/market/quote_record.h"

namespace transcoder {

// Called from any thread, and must not wait for the window's own.
class EngineWindow {
public:
    virtual ~EngineWindow() = default;

    virtual void ShowStatusText(std::string_view text) = 0;
    // Comes again twice a second while sources aren't ready.
    virtual void ShowAlarm(std::string_view text) = 0;
    virtual void HideAlarm() = 0;
};

// Text 0 is that of the Level-2 sources, 1 to 3 are those of the markets. Other items are ignored, and empty.
class StateTexts {
public:
    static constexpr int kCount = 4;

    void SetMarketStateText(int item, std::string_view text);
    // Keeps code and name; they become a text in Get, with what is said of them (a literal).
    void SetQuote(int item, std::string_view code, std::string_view name, const char* what);
    std::string Get(int item) const;

private:
    struct Item {
        mutable std::mutex lock;
        // Of text and quote the later one counts.
        bool isQuote = false;
        std::string text;
        char code[sizeof(QuoteRecord::code)]{};
        char name[sizeof(QuoteRecord::name)]{};
        const char* what = "";
    };

    std::array<Item, kCount> items_;
};

}  // namespace transcoder
