#include "v5source/announcements/announcement_text.h"

#include <algorithm>

#include "common/text.h"

namespace v5 {

namespace {

constexpr std::string_view kLineEnds = "\r\n";

struct Line {
    // With all line ends behind it.
    std::string_view text;
    size_t lineEnds;
};

// From a text that isn't empty. Its first character never ends the line.
Line TakeLine(std::string_view& text) {
    const size_t end = std::min(text.find_first_of(kLineEnds, 1), text.size());
    const size_t next = std::min(text.find_first_not_of(kLineEnds, end), text.size());
    const Line line{text.substr(0, next), next - end};
    text.remove_prefix(next);
    return line;
}

bool BeginsWithNumeral(std::string_view line) {
    constexpr std::string_view kNumerals[] = {"一", "二", "三", "四", "五", "六", "七", "八", "九", "十"};
    return std::ranges::any_of(kNumerals,
                               [&](std::string_view numeral) { return line.starts_with(numeral); });
}

// A short one keeps its line ends: they tell readers where a code at its end is over.
std::string ShortenedTitle(std::string_view line, size_t most, size_t kept) {
    const std::string_view title = common::TrimRight(line, kLineEnds);
    if (title.size() <= most) return std::string(line);
    std::string_view start = common::Cut(title, kept);
    // A character of two bytes stays when it begins in front of the cut.
    if (start.size() < kept) start = common::Cut(title, kept + 1);
    return std::string(start) + "...";
}

}  // namespace

std::string MainTitleOf(std::string_view text) {
    constexpr std::string_view kMark = "主标题";
    constexpr size_t kMost = 60, kKept = 57;
    const size_t mark = text.find(kMark);
    if (mark == text.npos) return {};
    text.remove_prefix(mark + kMark.size());
    // One colon, of one byte or of two.
    text.remove_prefix(std::min<size_t>(text.starts_with(':') ? 1 : 2, text.size()));
    text = common::TrimLeft(text, kLineEnds);
    return ShortenedTitle(text.substr(0, text.find_first_of(kLineEnds)), kMost, kKept);
}

std::string SubjectTitleOf(std::string_view text) {
    constexpr std::string_view kMark = "主题词";
    // With a colon of two bytes.
    constexpr size_t kSubjectAt = kMark.size() + 2;
    constexpr std::string_view kSuspension = "临时停牌";
    while (!text.empty()) {
        const std::string_view line = TakeLine(text).text;
        if (!line.starts_with(kMark)) continue;
        const std::string_view subject = line.substr(std::min(kSubjectAt, line.size()));
        if (subject.starts_with(kSuspension)) return std::string(subject);
        for (const std::string_view title : {"公告提示", "上市公司, 网络投票"})
            if (subject.starts_with(title)) return std::string(title);
        break;
    }
    return {};
}

std::vector<AnnouncementItem> SplitSections(std::string_view text) {
    constexpr size_t kMostTitle = 56;
    // Line ends in front of a section, so that it stands behind an empty line.
    constexpr size_t kFewestLineEnds = 3;
    std::vector<AnnouncementItem> sections;
    size_t lineEnds = 0;
    while (!text.empty()) {
        const char* const start = text.data();
        const Line line = TakeLine(text);
        if (lineEnds >= kFewestLineEnds && BeginsWithNumeral(line.text))
            sections.push_back({ShortenedTitle(line.text, kMostTitle, kMostTitle), {start, 0}});
        lineEnds = line.lineEnds;
        if (sections.empty()) continue;
        std::string_view& section = sections.back().text;
        section = {section.data(), section.size() + line.text.size()};
    }
    return sections;
}

}  // namespace v5
