#include "PublicLibrary/EngineLib/UnitCode/file.h"

#include <algorithm>
#include <string>
#include <utility>

#include "common/checksum.h"

namespace engine {

using platform::FileSeconds;
using platform::SeekFrom;

namespace {

constexpr char kLineEnd[] = "\r\n";
constexpr int kLineEndSize = sizeof(kLineEnd) - 1;

// A position, a length or a failure.
Result Narrowed(int64_t number) {
    return number > INT32_MAX ? platform::SystemError(EOVERFLOW) : static_cast<Result>(number);
}

uint32_t AddSignedBytes(common::Bytes block, uint32_t sum) {
    for (const uint8_t byte : block) sum += static_cast<int8_t>(byte);
    return sum;
}

uint32_t CheckOfFile(const platform::Path& path, uint32_t (*addBlock)(common::Bytes, uint32_t)) {
    platform::File file;
    if (Failed(file.Open(path, platform::Access::kRead))) return 0;
    uint8_t block[8192];
    uint32_t check = 0;
    Result size;
    while ((size = file.Read(block)) > 0) check = addBlock({block, static_cast<size_t>(size)}, check);
    return Failed(size) ? 0 : check;
}

}  // namespace

Result MFile::Open(const Path& path, int32_t mode) {
    path_ = path.Text();
    return file_.Open(path, platform::AccessOfMode(mode));
}

Result MFile::Create(const Path& path, int32_t) {
    path_ = path.Text();
    return file_.Create(path);
}

int64_t MFile::Move(int64_t distance, int32_t origin) {
    static constexpr SeekFrom kOrigins[] = {SeekFrom::kStart, SeekFrom::kCurrent, SeekFrom::kEnd};
    if (!IsOpen()) return kFileWriteFailed;
    if (origin < kFromStart || origin > kFromEnd) return platform::kBadArgument;
    return file_.Seek(distance, kOrigins[origin]);
}

Result MFile::Seek(int32_t distance, int32_t origin) { return Narrowed(Move(distance, origin)); }

int64_t MFile::Seek64(int32_t distanceLow, int32_t distanceHigh, int32_t origin) {
    return Move(int64_t{distanceHigh} << 32 | static_cast<uint32_t>(distanceLow), origin);
}

Result MFile::Read(void* buffer, size_t count) {
    return IsOpen() ? file_.Read(common::MutableBytesOf(buffer, count)) : kFileReadFailed;
}

Result MFile::Write(const void* data, size_t count) {
    return IsOpen() ? file_.Write(common::BytesOf(data, count)) : kFileWriteFailed;
}

Result MFile::ReadExact(void* buffer, size_t count) {
    const Result size = Read(buffer, count);
    return std::cmp_equal(size, count) ? size : kFileReadFailed;
}

Result MFile::WriteExact(const void* data, size_t count) {
    const Result size = Write(data, count);
    return std::cmp_equal(size, count) ? size : kFileWriteFailed;
}

Result MFile::ReadLine(char* buffer, int32_t size) {
    if (!buffer || size < 2) return kBadArgument;
    const Result read = Read(buffer, static_cast<size_t>(size - 1));
    if (read <= 0) return read;

    const std::string_view text(buffer, static_cast<size_t>(read));
    const size_t nextLine = text.find_first_not_of(kLineEnd, text.find_first_of(kLineEnd));
    const Result length = static_cast<Result>(std::min(nextLine, text.size()));
    buffer[length] = '\0';
    const int64_t position = file_.Seek(length - read, SeekFrom::kCurrent);
    return position < 0 ? static_cast<Result>(position) : length;
}

MString MFile::ReadLineText(int32_t maxSize) {
    std::string buffer(static_cast<size_t>(std::max(maxSize, 0)), '\0');
    if (ReadLine(buffer.data(), maxSize) <= 0) return {};
    MString line = buffer;
    if (line.GetLength() > kLineEndSize) line.TrimRight();
    return line;
}

Result MFile::WriteLine(const char* text) {
    const Result result = WriteLine(MString(text));
    return Failed(result) ? result : kLineEndSize;
}

Result MFile::WriteLine(const MString& text) {
    const MString line = text + kLineEnd;
    return Write(line.GetBuffer(), static_cast<size_t>(line.GetLength()));
}

Result MFile::SetLength(int32_t length) {
    return IsOpen() ? file_.EndAt(length, SeekFrom::kStart) : kFileLengthFailed;
}

Result MFile::Truncate() { return IsOpen() ? file_.EndAt(0, SeekFrom::kCurrent) : kFileLengthFailed; }

Result MFile::GetLength() const { return IsOpen() ? Narrowed(file_.GetLength()) : kFileLengthFailed; }

Result MFile::CreateDirectories(const MString& path) {
    const std::string_view above = platform::FolderPart(path);
    const Result result = above.empty() ? kSuccess : platform::CreateFolders(above);
    return Failed(result) ? result : MakeDirectory(path);
}

Result MFile::RemoveDirectoryTree(const Path& directory) {
    DeleteDirectoryContents(directory);
    return RemoveEmptyDirectory(directory);
}

int32_t MFile::GetModifyTime(const Path& path) {
    platform::FileInfo info;
    return Failed(platform::GetFileInfo(path, info)) ? -1 : FileSeconds(info.modified);
}

int32_t MFile::GetFileLength(const Path& path) {
    int32_t size, modifyTime;
    return GetFileInfo(path, size, modifyTime) ? size : -1;
}

bool MFile::GetFileInfo(const Path& path, int32_t& size, int32_t& modifyTime) {
    platform::FileInfo info;
    if (Failed(platform::GetFileInfo(path, info)) || info.size > INT32_MAX) return false;
    size = static_cast<int32_t>(info.size);
    modifyTime = FileSeconds(info.modified);
    return true;
}

int32_t MFile::FileByteSum(const Path& path) {
    return static_cast<int32_t>(CheckOfFile(path, AddSignedBytes));
}

uint32_t MFile::FileCrc32(const Path& path) { return CheckOfFile(path, common::Crc32); }

void MFile::SpinDelay(int32_t count) {
    // The empty statement keeps the compiler from dropping the loop.
    for (int32_t step = 0; step < count; ++step) __asm__ volatile("");
}

Result MFindFile::FindFirst(const MString& pattern, MFindFileInfo& info) {
    const Result result = search_.Start(pattern);
    return Failed(result) ? result : FindNext(info);
}

Result MFindFile::FindNext(MFindFileInfo& info) {
    const platform::FolderEntry* const entry = search_.Next();
    if (!entry) return platform::kNotFound;
    info = {.name = entry->name,
            .size = static_cast<uint32_t>(entry->info.size),
            .kind = entry->info.isFolder ? kKindDirectory : kKindFile,
            .created = MDateTime(FileSeconds(entry->info.created)),
            .modified = MDateTime(FileSeconds(entry->info.modified)),
            .accessed = MDateTime(FileSeconds(entry->info.accessed))};
    return kSuccess;
}

}  // namespace engine
