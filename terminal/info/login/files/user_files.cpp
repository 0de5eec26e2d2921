#include "terminal/info/login/files/user_files.h"

#include <algorithm>

#include "platform/report.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/info/login/files/user_scrambler.h"

namespace terminal {
namespace {

using platform::Failed;
using platform::Result;

bool Succeeded(Result result, const char* failure, const std::string& path) {
    if (Failed(result))
        platform::Report(platform::Severity::kError, failure + path + ": " + platform::ErrorText(result));
    return !Failed(result);
}

bool WasRead(Result result, const std::string& path) { return Succeeded(result, "无法读取", path); }

bool MakeFolder(const std::string& path) {
    const auto make = [path] { return platform::CreateFolders(path); };
    return Succeeded(CallDisk(path, make), "无法建立", path);
}

Result ReplacePrivately(const std::string& path, std::string_view content) {
    platform::FileInfo info;
    const bool isNew = platform::GetFileInfo(path, info) == platform::kNotFound;
    Result result = platform::MakePrivate(path);
    if (!Failed(result)) result = platform::ReplaceFile(path, content);
    // The empty file that MakePrivate made would pass for a damaged one.
    if (Failed(result) && isNew) platform::DeleteFile(path);
    return result;
}

bool WritePrivately(const std::string& path, common::Bytes content) {
    if (!MakeFolder(std::string(platform::FolderPart(path)))) return false;
    const auto write = [path, text = std::string(common::TextOf(content))] {
        return ReplacePrivately(path, text);
    };
    return Succeeded(CallDisk(path, write), "无法写入", path);
}

void ApplySiteKey(Direction direction, UserList& list, const SiteSettings& site) {
    for (common::UserListRecord& record : list)
        DecodeUserRecord(direction, common::MutableRecordBytes(record), site.siteNumber, site.siteKey);
}

void SettleCurrentEntry(common::UserRecord& record) {
    const int count = std::clamp(int{record.entryCount}, 0, static_cast<int>(std::size(record.entries)));
    record.entryCount = static_cast<int16_t>(count);
    const auto isCurrent = [&](const auto& entry) {
        return TextIn(entry.name) == TextIn(record.currentEntry);
    };
    if (std::none_of(record.entries, record.entries + count, isCurrent))
        SetText(record.currentEntry, TextIn(record.entries[0].name));
}

}  // namespace

std::optional<UserList> ReadUserList(const SiteSettings& site) {
    const std::string path = BuildSystemFilePath(SystemFile::kUserList);
    std::string content;
    if (!WasRead(ReadDiskFile(path, content), path)) return {};

    common::ByteReader reader(common::BytesOf(content));
    UserList list(content.size() / sizeof(common::UserListRecord));
    for (common::UserListRecord& record : list) record = reader.Read<common::UserListRecord>();
    ApplySiteKey(Direction::kDescramble, list, site);
    return list;
}

bool WriteUserList(UserList list, const SiteSettings& site) {
    ApplySiteKey(Direction::kScramble, list, site);
    return WritePrivately(BuildSystemFilePath(SystemFile::kUserList), common::ArrayBytes(list));
}

bool ReadUserFile(User& user) {
    const std::string path = BuildSystemFilePath(SystemFile::kUserRecord, user);
    common::UserRecord record{};
    const auto read = [path](common::UserRecord& written) {
        platform::File file;
        const Result result = file.Open(path, platform::Access::kRead);
        return Failed(result) ? result : file.ReadAt(0, common::MutableRecordBytes(written));
    };
    if (!WasRead(AskDisk(path, record, read), path)) return false;

    EncodeUserRecord(Direction::kDescramble, common::MutableRecordBytes(record), user.key);
    user.record = record;
    return true;
}

bool WriteUserFile(const User& user) {
    common::UserRecord record = user.record;
    EncodeUserRecord(Direction::kScramble, common::MutableRecordBytes(record), user.key);
    return WritePrivately(BuildSystemFilePath(SystemFile::kUserRecord, user), common::RecordBytes(record));
}

common::UserRecord NewUserRecord(std::string_view name, std::string_view password) {
    common::UserRecord record{};
    SetText(record.name, name);
    SetText(record.password, password);
    return record;
}

bool HasOwnRecord(const User& user) { return TextIn(user.record.name) == user.name; }

void MakeUserDirs(User& user) {
    user.hasFolder = MakeFolder(UserPath(user, "BS"));
    SettleCurrentEntry(user.record);
}

}  // namespace terminal
