#include "transcoder/readers/layout_text_reader.h"

#include <cstdio>

#include "platform/files.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/readers/record_line.h"

namespace transcoder {

using common::kSuccess;

namespace {

constexpr std::string_view kLineEnd = "\r\n";
constexpr std::string_view kSection = "FieldInfo";
constexpr size_t kTimeLength = 19;
constexpr uint32_t kWidestField = 255;

// Empty when the file is missing or describes no record.
std::vector<FieldLayout> ReadLayout(std::string_view path) {
    MIniFile ini;
    platform::FileInfo info;
    if (Failed(platform::GetFileInfo(path, info)) || Failed(ini.Open(path))) return {};
    const int count = ini.ReadInteger(kSection, "Count", 0);
    if (count > info.size) return {};

    std::vector<FieldLayout> fields;
    size_t widths = 0;
    for (int i = 0; i < count; ++i) {
        const auto number = [&](const char* key) {
            return ini.ReadInteger(kSection, key + std::to_string(i), 0);
        };
        FieldLayout& field = fields.emplace_back();
        field.name = std::string_view(ini.ReadString(kSection, "FieldName_" + std::to_string(i), ""));
        field.type = static_cast<char>(number("FieldType_"));
        field.width = static_cast<uint32_t>(number("FieldSize_"));
        field.decimals = static_cast<uint8_t>(number("DecSize_"));
        if (field.width > kWidestField) return {};
        widths += field.width;
    }
    if (widths == 0) return {};
    return fields;
}

Result ParseHeader(std::string_view line, std::array<int, 6>& time, int& count) {
    if (line.size() <= kTimeLength || line.find_first_of(" \r\n") == 0)
        return CLayoutTextReader::kBadHeaderLine;
    char text[64] = {};
    line.copy(text, sizeof(text) - 1);
    char countText[sizeof(text)];
    auto& [year, month, day, hour, minute, second] = time;
    if (std::sscanf(text, "%4d-%2d-%2d %2d:%2d:%2d| %63[-+0-9]", &year, &month, &day, &hour, &minute, &second,
                    countText) != 7)
        return CLayoutTextReader::kBadHeaderFormat;
    count = common::ParseInt(countText);
    return kSuccess;
}

}  // namespace

Result CLayoutTextReader::Open(std::string_view dataPath, std::string_view layoutPath) {
    const MSectionLock lock(lock_);
    layoutPath_ = layoutPath;
    layout_.clear();
    const Result result = CRecordCursor::Open(dataPath);
    return Failed(result) && result != kNoLayout ? kNoData : result;
}

void CLayoutTextReader::Close() {
    const MSectionLock lock(lock_);
    CRecordCursor::Close();
    layoutPath_.clear();
    layout_.clear();
}

Result CLayoutTextReader::Load(const platform::Path& path, Table& loaded) {
    if (layout_.empty()) layout_ = ReadLayout(layoutPath_);
    if (layout_.empty()) return kNoLayout;
    if (const Result read = ReadFile(path, kLineForm, loaded); Failed(read)) return read;

    const std::string_view text = loaded.bytes;
    const std::string_view header = text.substr(0, text.find(kLineEnd));
    std::array<int, 6> time{};
    if (const Result result = ParseHeader(header, time, loaded.recordCount); Failed(result)) return result;

    loaded.fields = layout_;
    const size_t lineLength = PlaceInLine(loaded.fields);
    loaded.firstRecord = header.size() + kLineEnd.size();
    loaded.recordLength = lineLength + kLineEnd.size();
    if (loaded.firstRecord > text.size() ||
        (text.size() - loaded.firstRecord) / loaded.recordLength != static_cast<size_t>(loaded.recordCount))
        return kWrongSize;
    if (!table_.fields.empty() && time == time_ && loaded.recordCount == table_.recordCount)
        return kUnchanged;

    for (int record = 0; record < loaded.recordCount; ++record) {
        if (loaded.Record(record).find(kLineEnd) != lineLength) return kBadLineLength;
    }
    time_ = time;
    return kSuccess;
}

}  // namespace transcoder
