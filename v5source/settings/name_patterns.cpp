#include "v5source/settings/name_patterns.h"

#include <algorithm>

#include "common/text.h"
#include "platform/files.h"

namespace v5 {

namespace {

constexpr std::string_view kSectionStart = "[sz";
constexpr size_t kCodeLength = 6;
constexpr size_t kMostFields = 10;

// Whether the pattern matches a code, or all that a narrower pattern matches.
bool Covers(std::string_view pattern, std::string_view narrower) {
    return std::ranges::equal(pattern, narrower, [](char a, char b) { return a == '*' || a == b; });
}

// Without blanks and what stands between "/*" and "*/". A ";" and "//" end a line, even in there.
std::string WithoutComments(std::string_view line) {
    std::string text;
    bool isComment = false;
    for (; !line.empty() && line[0] != ';' && !line.starts_with("//"); line.remove_prefix(1)) {
        if (line.starts_with(isComment ? "*/" : "/*")) {
            isComment = !isComment;
            line.remove_prefix(1);
        } else if (!isComment && line[0] != ' ' && line[0] != '\t') {
            text += line[0];
        }
    }
    return text;
}

// An empty one at the end doesn't count.
std::vector<std::string_view> FieldsOf(std::string_view text) {
    std::vector<std::string_view> fields = common::Split(text, ',');
    if (fields.back().empty()) fields.pop_back();
    if (fields.size() > kMostFields) fields.resize(kMostFields);
    return fields;
}

bool IsSection(std::string_view field) { return field.starts_with('['); }

}  // namespace

bool MNameCodeExTable::Load(const MOptionIO& options, const driverdata::DriverHost& host) {
    std::string content;
    const bool isThere = !common::Failed(platform::ReadFile(options.nameConfigFile, content));
    if (content.empty()) {
        host.Log(common::kDriverError, kDriverName, "扩展名称代码表配置文件%s初始化出错[Err:%d]",
                 options.nameConfigFile.c_str(), isThere ? -2 : -1);
        return false;
    }
    entries_.clear();
    bool isInSection = false;
    // The first line names the columns.
    const std::vector<std::string_view> lines = common::SplitLines(content);
    for (const std::string_view line : std::span(lines).subspan(1)) {
        const std::string text = WithoutComments(line);
        const std::vector<std::string_view> fields = FieldsOf(text);
        if (fields.size() > 1 && isInSection) Add(fields);
        if (fields.size() != 1 || !IsSection(fields[0])) continue;
        if (isInSection) break;
        isInSection = common::EqualNoCase(fields[0].substr(0, kSectionStart.size()), kSectionStart);
    }
    return true;
}

void MNameCodeExTable::Add(const std::vector<std::string_view>& fields) {
    const auto field = [&](size_t column) {
        return column < fields.size() ? fields[column] : std::string_view();
    };
    const auto number = [&](size_t column) { return static_cast<uint8_t>(common::ParseInt(field(column))); };
    NameCodeExEntry entry{.pattern = std::string(field(0).substr(0, kCodeLength)),
                          .column1 = number(1),
                          .hasTColumn = common::ToLower(field(2)).starts_with('t'),
                          .column3 = number(3)};
    entry.pattern.resize(kCodeLength);
    const auto general = std::ranges::find_if(
        entries_, [&](const NameCodeExEntry& other) { return Covers(other.pattern, entry.pattern); });
    if (general == entries_.end() || general->pattern != entry.pattern)
        entries_.insert(general, std::move(entry));
}

const NameCodeExEntry* MNameCodeExTable::FindColumns(std::string_view code) const {
    const auto found = std::ranges::find_if(
        entries_, [&](const NameCodeExEntry& entry) { return Covers(entry.pattern, code); });
    return found == entries_.end() ? nullptr : &*found;
}

const NameCodeExEntry* MNameCodeExTable::FindByKey(char kind) const {
    const auto found = std::ranges::find_if(entries_, [&](const NameCodeExEntry& entry) {
        return entry.pattern[0] == 'T' && entry.pattern[1] == kind;
    });
    return found == entries_.end() ? nullptr : &*found;
}

}  // namespace v5
