// For tests: the files that reference data come from and go to.
#pragma once

#include <gtest/gtest.h>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/test_files.h"
#include "transcoder/base/dbf_table.h"
#include "transcoder/base/log.h"
#include "transcoder/market/test_market.h"

namespace transcoder {

using platform::PutFile;

// Makes a folder in the test's own the working one, so that ".." is the test's too.
inline void EnterProgramFolder() {
    platform::CreateFolder("run");
    platform::SetCurrentFolder("run");
    CreateLogDirectory();
}

// The logs of the test markets' date, in the working folder.
class TestLogs {
public:
    TestLogs() { CreateLogDirectory(); }
    static std::string Errors() { return Read('e'); }
    static std::string SystemLog() { return Read('s'); }

    platform::ManualClock clock{{2024, 3, 5, 9, 20, 0}};

private:
    static std::string Read(char kind) { return ReadWhole(common::Format("log\\%c240305.log", kind)); }
};

// Names and rows have "|" between their fields, all of which are 16 characters wide.
inline void PutTable(const std::string& path, std::string_view names, const std::vector<std::string>& rows) {
    constexpr uint8_t kWidth = 16;
    common::DbfFields fields;
    for (const std::string_view name : common::Split(names, '|')) {
        fields.push_back({.type = 'C', .length = kWidth});
        SetText(fields.back().name, name);
    }
    platform::CreateFolders(platform::FolderPart(path));
    platform::DeleteFile(path);
    MMemoryDbfFile table;
    ASSERT_FALSE(Failed(table.Create(path, static_cast<uint16_t>(1 + fields.size() * kWidth), fields)));
    for (const std::string& row : rows) {
        table.AppendRecord();
        int field = 0;
        for (const std::string_view text : common::Split(row, '|')) table.SetFieldString(field++, text);
    }
}

inline std::vector<std::string> ReadRows(const std::string& path) {
    MMemoryDbfFile table;
    table.Open(path);
    std::vector<std::string> rows(table.GetRecordCount());
    for (std::string& row : rows) {
        char text[32];
        for (int i = 0; !Failed(table.GetFieldData(i, text, sizeof(text))); ++i)
            row.append(i > 0 ? "|" : "").append(text);
        table.Next();
    }
    return rows;
}

// Of a file that has nothing but such records.
template <class Record>
Record RecordOf(std::string_view file, int position) {
    common::ByteReader reader(common::BytesOf(file));
    reader.Seek(position * sizeof(Record));
    const Record record = reader.Read<Record>();
    EXPECT_TRUE(reader.Ok());
    return record;
}

// What a side table of 2024-03-05 with so many records begins with.
inline std::string HeadOf(char count) {
    return std::string("\xB1\xD7\x34\x01") + count + std::string(11, '\0');
}

}  // namespace transcoder
