// What the engine has to tell its operator. For any thread; nothing here waits for the window.
#pragma once

#include <array>
#include <atomic>
#include <mutex>
#include <string>
#include <string_view>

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

// Text 0 is that of the driver libraries, 1 to 3 are those of the markets. Other items are ignored, and
// empty.
class StateTexts {
public:
    static constexpr int kCount = 4;

    void SetMarketStateText(int item, std::string_view text);
    // Keeps what it gets; it becomes a text in Get.
    void SetQuote(int item, std::string_view code, std::string_view name, const char* news);
    std::string Get(int item) const;

private:
    struct Item {
        mutable std::mutex lock;
        // Null while the text is later than the quote.
        const char* news = nullptr;
        std::string text;
        // Short enough to need no memory.
        std::string code;
        std::string name;
    };

    std::array<Item, kCount> items_;
};

}  // namespace transcoder
