// Files of the program, and the entries of its folders. An object is used by one thread at a time. Records
// are read and written with ReadAt and WriteAt, whole or not at all; Read, Write and the lines move the
// position. Failures are system errors. The program itself uses MFile, and lists folders with
// platform/files.h; MFindFile is for callers outside.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "common/text.h"
#include "platform/files.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/object.h"

namespace transcoder {

// Access bits of Open. The two share bits are kept but mean nothing here: files are always shared.
constexpr uint32_t kFileRead = 1;
constexpr uint32_t kFileWrite = 2;
constexpr uint32_t kFileShared = 12;

constexpr uint32_t kAttributeReadOnly = 0x01;
constexpr uint32_t kAttributeFolder = 0x10;
// Read-only, hidden, system, folder and archive: the answer for a name that can't be looked up.
constexpr uint32_t kAllAttributes = 0x37;

// Seconds after which a transfer is logged as too slow; 0 for never. While it is set, files that were only
// read are closed in the background (close_file.h). Set once, before threads use files.
extern int g_nRWTimeOut;

class MFile : public MObject {
public:
    static constexpr const char* kClassName = "MFile";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MFile>; }

    MFile() = default;
    MFile(const MFile&) = delete;
    MFile& operator=(const MFile&) = delete;
    ~MFile() override { Close(); }

    // Both close what was open before. After a failure ReOpen can try again.
    Result Open(const platform::Path& name, uint32_t mode);
    // Refuses a file that exists.
    Result Create(const platform::Path& name);
    Result ReOpen();
    Result Close();
    bool IsOpen() const { return file_.IsOpen(); }
    int GetHandle() const { return file_.Handle(); }

    // The whole record or a failure.
    Result ReadAt(int64_t offset, void* record, size_t size);
    Result WriteAt(int64_t offset, const void* record, size_t size);
    Result WriteTwiceAt(int64_t offset, const void* record, size_t size);

    // The bytes moved, or a failure. Only at the end of the file are fewer read.
    Result Read(void* buffer, size_t size);
    Result Write(const void* data, size_t size);
    // Milliseconds that the latest write took.
    uint32_t GetLastWriteTime() const { return lastWriteTime_; }

    // Lines end with CR LF; one of more than 4095 bytes comes in pieces of that size. 1, 0 at the end of the
    // file, or a failure.
    Result ReadLine(MString& line);
    // The line itself: an empty text at the end of the file, and a failure's number as the text.
    MString ReadLine();
    Result WriteLine(const MString& text);

    // The new position, or a failure.
    int64_t Seek(int64_t distance, platform::SeekFrom from) { return file_.Seek(distance, from); }
    // Or a failure.
    int64_t GetLength() const { return file_.GetLength(); }
    // Ends the file there and moves to its end.
    Result SetLength(int64_t length) { return file_.EndAt(length, platform::SeekFrom::kStart); }
    // Ends the file at the position.
    Result SetEndOfFile() { return file_.EndAt(0, platform::SeekFrom::kCurrent); }
    platform::File::Server GetServer() const { return file_.GetServer(); }
    bool Flush() { return !Failed(file_.Flush()); }

    Result Lock(uint32_t offset, uint32_t length) { return file_.LockRange(offset, length); }
    Result Unlock(uint32_t offset, uint32_t length) { return file_.UnlockRange(offset, length); }

    // 0 when the system can't tell.
    MDateTime GetCreateTime() const { return GetTime(&platform::FileInfo::created); }
    MDateTime GetModifyTime() const { return GetTime(&platform::FileInfo::modified); }
    MDateTime GetAccessTime() const { return GetTime(&platform::FileInfo::accessed); }
    // Always refused: the system keeps the time of creation to itself.
    Result SetCreateTime(MDateTime time);
    Result SetModifyTime(MDateTime time) { return file_.SetModifiedSeconds(time.GetSeconds()); }
    Result SetAccessTime(MDateTime time) { return file_.SetAccessedSeconds(time.GetSeconds()); }

    static Result Delete(const platform::Path& name) { return platform::DeleteFile(name); }
    // Refuses an existing target.
    static Result Rename(const platform::Path& from, const platform::Path& to) {
        return platform::RenameFile(from, to);
    }
    static Result Copy(const platform::Path& from, const platform::Path& to, bool failIfExists) {
        return platform::CopyFile(from, to, failIfExists);
    }
    static Result CreateDir(const platform::Path& name) { return platform::CreateFolder(name); }
    // Success when every folder on the path exists in the end.
    static Result CreateDirTree(std::string_view path) { return platform::CreateFolders(path); }
    static Result RemoveDir(const platform::Path& name) { return platform::RemoveFolder(name); }
    // Ends in a separator.
    static MString GetCurDir() { return platform::CurrentFolder(); }
    static Result SetCurDir(const platform::Path& name) { return platform::SetCurrentFolder(name); }
    static bool Exists(const platform::Path& name) { return platform::Exists(name); }
    static uint32_t GetAttributes(const platform::Path& name);
    // Only kAttributeReadOnly can be changed.
    static Result SetAttributes(const platform::Path& name, uint32_t attributes);

private:
    MDateTime GetTime(int64_t platform::FileInfo::*time) const { return MDateTime(file_.GetSeconds(time)); }

    platform::File file_;
    platform::Path name_;
    uint32_t mode_ = 0;
    uint32_t lastWriteTime_ = 0;
};

struct MFindFileInfo {
    std::string name;
    uint32_t attributes = 0;
    int64_t size = 0;
    MDateTime created;
    MDateTime written;
    MDateTime accessed;
};

// The entries of a folder that match a wildcard pattern, as they were at FindFirst, in the order of their
// names.
class MFindFile {
public:
    // 1, or -1 when there is none.
    int FindFirst(std::string_view pattern, MFindFileInfo& info);
    int FindNext(MFindFileInfo& info);
    void Close() { search_.Close(); }

    // '*' stands for any run of characters, '?' for exactly one byte.
    static bool MatchPattern(std::string_view text, std::string_view pattern, bool caseSensitive) {
        return common::MatchPattern(text, pattern, caseSensitive);
    }
    // The first match at or after start, or -1. Only '?' is a wildcard here.
    static int FindPattern(std::string_view text, std::string_view pattern, int start) {
        return start < 0 ? -1
                         : static_cast<int>(common::FindPattern(text, pattern, static_cast<size_t>(start)));
    }

private:
    platform::FolderSearch search_;
};

}  // namespace transcoder
