// What the maintenance consoles of feed drivers have in common. The host passes the words of a command, and
// the answer comes through the host's console functions.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "PublicLibrary/DriverData/market_tables.h"
#include "common/text.h"

namespace driverdata {

// The answer to one command. What is longer than a host takes at once goes out in parts, between lines.
class ConsoleAnswer {
public:
    ConsoleAnswer(const common::DriverHostBlock& host, int32_t command) : host_(host), command_(command) {}

    void Add(const std::string& lines);
    void Add(const char* format, ...) __attribute__((format(printf, 2, 3)));
    // Sends the lines so far as a part of the answer.
    void Send();
    // The last part, which may be empty.
    void End();

private:
    const common::DriverHostBlock& host_;
    const int32_t command_;
    std::string text_;
};

using ConsoleWords = std::vector<std::string_view>;

// Finds the command among those of a driver, in any letter case: each has a name, and a group when it is of
// two words, else null. The words then begin behind it. Null, with the answer, when there is no such command.
template <class Commands>
auto FindConsoleCommand(const Commands& commands, ConsoleWords& words, ConsoleAnswer& answer)
    -> decltype(std::data(commands)) {
    bool isGroup = false;
    for (const auto& known : commands) {
        if (!common::EqualNoCase(words[0], known.group ? known.group : known.name)) continue;
        isGroup = known.group;
        if (isGroup && (words.size() < 2 || !common::EqualNoCase(words[1], known.name))) continue;
        words.erase(words.begin(), words.begin() + (isGroup ? 2 : 1));
        return &known;
    }
    answer.Add(std::string(isGroup ? "暂不支持" : "不支持指令"));
    answer.End();
    return nullptr;
}

// Shenzhen's codes tell what they stand for.
inline bool IsIndexCode(std::string_view code) { return code.starts_with("399") || code.starts_with("980"); }
inline bool IsWarrantCode(std::string_view code) { return code.starts_with("03"); }

template <size_t kWidth>
std::string FieldString(const char (&field)[kWidth]) {
    return std::string(common::FieldText({field, kWidth}));
}

// The reports. The market's is that of one category when the words begin with its number.
void AddMarket(ConsoleAnswer& answer, const MMarketInfo& market, const ConsoleWords& words);
void AddWarrant(ConsoleAnswer& answer, const common::WarrantRecord& warrant);
void AddCdrs(ConsoleAnswer& answer, std::span<const common::CdrRecord> cdrs);
void AddPeriods(ConsoleAnswer& answer, const MTypePeriodTable& periods);

}  // namespace driverdata
