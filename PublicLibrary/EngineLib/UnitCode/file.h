// Files, helpers for paths and folders, and the search of a folder, for callers outside; the drivers
// themselves use platform/files.h. An object is used by one thread at a time. Failures are system errors
// unless a code of the library is named; nothing throws.
#pragma once

#include <cstddef>
#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "platform/files.h"

namespace engine {

// Bits of an open mode. The two share bits mean nothing here: files are always shared.
constexpr int32_t MFileRead = 1;
constexpr int32_t MFileWrite = 2;
constexpr int32_t MFileShareRead = 4;
constexpr int32_t MFileShareWrite = 8;

// Origins of a seek.
constexpr int32_t kFromStart = 0;
constexpr int32_t kFromCurrent = 1;
constexpr int32_t kFromEnd = 2;

// While it is closed, reading gives kFileReadFailed, writing and seeking kFileWriteFailed, and the length
// kFileLengthFailed.
class MFile {
public:
    using Path = platform::Path;

    // All close what was open before.
    Result Open(const Path& path, int32_t mode);
    Result OpenPath(const Path& path, int32_t mode) { return Open(path, mode); }
    Result OpenShared(const Path& path, int32_t mode) { return Open(path, mode); }
    // Refuses a file that exists. The new one can be read and written in every mode.
    Result Create(const Path& path, int32_t mode);
    void Close() { file_.Close(); }
    bool IsOpen() const { return file_.IsOpen(); }
    // As it was given; empty while closed.
    MString GetPath() const { return IsOpen() ? path_ : MString(); }

    // The new position, or a negative failure. From 2 GB on only Seek64 can tell it.
    Result Seek(int32_t distance, int32_t origin);
    int64_t Seek64(int32_t distanceLow, int32_t distanceHigh, int32_t origin);

    // The bytes moved. Only at the end of the file are fewer read.
    Result Read(void* buffer, size_t count);
    Result Write(const void* data, size_t count);
    // The count, or else kFileReadFailed and kFileWriteFailed.
    Result ReadExact(void* buffer, size_t count);
    Result WriteExact(const void* data, size_t count);

    // The next line with all the CR and LF behind it and a closing zero; one that doesn't fit comes in
    // pieces. The bytes taken, 0 at the end of the file; kBadArgument for a buffer without room for a byte.
    Result ReadLine(char* buffer, int32_t size);
    // The next line without its line end and the blanks before that, which stay when it has two bytes or
    // fewer. Empty at the end of the file and on a failure.
    MString ReadLineText(int32_t maxSize);
    // Both add CR LF. The first gives the bytes of the line end, the second those of the whole line.
    Result WriteLine(const char* text);
    Result WriteLine(const MString& text);
    bool Flush() { return !Failed(file_.Flush()); }

    // Ends the file there and moves to its end.
    Result SetLength(int32_t length);
    // Ends the file at the position.
    Result Truncate();
    // Fails from 2 GB on.
    Result GetLength() const;

    Result LockRange(uint32_t offset, uint32_t count) { return file_.LockRange(offset, count); }
    Result UnlockRange(uint32_t offset, uint32_t count) { return file_.UnlockRange(offset, count); }

    // Empty when the system can't tell.
    MDateTime GetCreationTime() const { return MDateTime(file_.GetSeconds(&platform::FileInfo::created)); }
    MDateTime GetLastWriteTime() const { return MDateTime(file_.GetSeconds(&platform::FileInfo::modified)); }
    MDateTime GetLastAccessTime() const { return MDateTime(file_.GetSeconds(&platform::FileInfo::accessed)); }
    // The system keeps the time of creation to itself.
    Result SetCreationTime(MDateTime) { return kNoCreationTime; }
    Result SetLastWriteTime(MDateTime time) { return file_.SetModifiedSeconds(time.GetSeconds()); }
    Result SetLastAccessTime(MDateTime time) { return file_.SetAccessedSeconds(time.GetSeconds()); }

    // Rename refuses an existing target.
    static constexpr auto& Rename = platform::RenameFile;
    static constexpr auto& Delete = platform::DeleteFile;
    static constexpr auto& Copy = platform::CopyFile;
    static constexpr auto& Exists = platform::Exists;

    static constexpr auto& MakeDirectory = platform::CreateFolder;
    static constexpr auto& RemoveEmptyDirectory = platform::RemoveFolder;
    // Every missing level. Gives platform::kExists when the last one was there, and for every path that ends
    // in a separator.
    static Result CreateDirectories(const MString& path);
    // Neither follows a link.
    static constexpr auto& DeleteDirectoryContents = platform::EmptyFolder;
    static Result RemoveDirectoryTree(const Path& directory);
    // Ends in a separator; empty when the system can't tell.
    static MString GetWorkingDirectory() { return platform::CurrentFolder(); }
    static constexpr auto& SetWorkingDirectory = platform::SetCurrentFolder;

    // Up to and with the last separator, and what is behind it.
    static MString GetDirectoryPart(const MString& path) { return platform::FolderPart(path); }
    static MString GetFileNamePart(const MString& path) { return platform::FileNamePart(path); }

    // Seconds since 1970, and bytes; -1 when they can't be told, as a length of 2 GB or more.
    static int32_t GetModifyTime(const Path& path);
    static int32_t GetFileLength(const Path& path);
    // Length and time together; false leaves both as they are.
    static bool GetFileInfo(const Path& path, int32_t& size, int32_t& modifyTime);
    // The sum of the bytes as signed ones, and common::Crc32 started at 0. Both are 0 for a file that can't
    // be read.
    static int32_t FileByteSum(const Path& path);
    static uint32_t FileCrc32(const Path& path);

    // Keeps the processor busy for so many empty steps.
    static void SpinDelay(int32_t count);

private:
    int64_t Move(int64_t distance, int32_t origin);

    platform::File file_;
    MString path_;
};

constexpr uint32_t kKindFile = 1;
constexpr uint32_t kKindDirectory = 2;

struct MFindFileInfo {
    MString name;
    // The low 32 bits.
    uint32_t size = 0;
    uint32_t kind = 0;
    MDateTime created;
    MDateTime modified;
    MDateTime accessed;
};

// The entries of a folder that match a wildcard pattern, as they were at FindFirst, in the order of their
// names and without "." and "..".
class MFindFile {
public:
    // 1, or platform::kNotFound when there is none or no further one.
    Result FindFirst(const MString& pattern, MFindFileInfo& info);
    Result FindNext(MFindFileInfo& info);
    void Close() { search_.Close(); }

private:
    platform::FolderSearch search_;
};

}  // namespace engine
