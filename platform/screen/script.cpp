#include "platform/screen/script.h"

#include <charconv>
#include <climits>

#include "common/text.h"
#include "platform/files.h"
#include "platform/report.h"
#include "platform/screen/key_names.h"

namespace platform {
namespace {

using Steps = std::vector<ScriptStep>;

std::string_view TakeWord(std::string_view& text) {
    const std::string_view word = text.substr(0, common::FindAnyOf(text, common::kBlanks));
    text = common::TrimLeft(text.substr(word.size()));
    return word;
}

std::optional<int> TakeMillis(std::string_view& text, int millisOfUnit) {
    const std::string_view word = TakeWord(text);
    int count = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), count);
    if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
    if (count < 0 || count > INT_MAX / millisOfUnit) return std::nullopt;
    return count * millisOfUnit;
}

bool AddKeys(int line, bool byName, std::string_view text, Steps& steps) {
    if (text.empty()) return false;
    while (!text.empty()) {
        const Key key = byName ? ParseKey(TakeWord(text)) : KeyOfChar(text[0]);
        if (!byName) text.remove_prefix(1);
        if (key == kNoKey) return false;
        steps.push_back({line, Verb::kKey, key});
    }
    return true;
}

bool AddCommand(int line, std::string_view text, Steps& steps) {
    constexpr struct {
        std::string_view name;
        Verb verb;
        // 0 when it takes no time.
        int millisOfUnit;
        bool takesText;
    } kCommands[] = {{"wait", Verb::kWait, 1, false},    {"await", Verb::kAwait, 1000, true},
                     {"expect", Verb::kExpect, 0, true}, {"refuse", Verb::kRefuse, 0, true},
                     {"print", Verb::kPrint, 0, false},  {"save", Verb::kSave, 0, true}};

    const std::string_view name = TakeWord(text);
    if (name == "key" || name == "type") return AddKeys(line, name == "key", text, steps);
    for (const auto& command : kCommands) {
        if (name != command.name) continue;
        const std::optional<int> millis = command.millisOfUnit ? TakeMillis(text, command.millisOfUnit) : 0;
        if (!millis || text.empty() == command.takesText) return false;
        steps.push_back({line, command.verb, kNoKey, *millis, std::string(text)});
        return true;
    }
    return false;
}

}  // namespace

std::optional<Steps> ReadScript(const std::string& file) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    std::string content;
    if (const Result result = ReadFile(file, content); Failed(result)) {
        Report(Severity::kError, file + ": " + ErrorText(result));
        return std::nullopt;
    }
    if (content.starts_with(kByteOrderMark)) content.erase(0, kByteOrderMark.size());
    content = common::FromUtf8(content);

    Steps steps;
    bool isGood = true;
    int line = 0;
    for (std::string_view text : common::SplitLines(content)) {
        ++line;
        text = common::Trim(text);
        if (text.empty() || text[0] == '#' || AddCommand(line, text, steps)) continue;
        ReportScriptLine(file, line, "not understood: " + std::string(text));
        isGood = false;
    }
    if (!isGood) return std::nullopt;
    return steps;
}

void ReportScriptLine(const std::string& file, int line, const std::string& text) {
    Report(Severity::kError, file + ':' + std::to_string(line) + ": " + text);
}

}  // namespace platform
