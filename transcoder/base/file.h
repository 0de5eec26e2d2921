// Files of the program. An object is used by one thread at a time. Records are read and written with ReadAt and WriteAt;
// Read and Write move the position. Failures are system errors.
#pragma once

#include "platform/files.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/object.h"

namespace transcoder {

// Access bits of Open. The two share bits are kept but mean nothing here: files are always shared.
constexpr uint32_t kFileRead = 1;
constexpr uint32_t kFileWrite = 2;
constexpr uint32_t kFileShared = 12;

class MFile : public MObject {
public:
    static constexpr const char* kClassName = "MFile";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MFile>; }

    ~MFile() override { Close(); }

    Result Open(const platform::Path& name, uint32_t mode);
    // Refuses a file that exists.
    Result Create(const platform::Path& name);
    Result ReOpen();
    Result Close();
    bool IsOpen() const { return file_.IsOpen(); }

    // The whole record or a failure.
    Result ReadAt(int64_t offset, void* record, size_t size);
    Result WriteAt(int64_t offset, const void* record, size_t size);

private:
    platform::File file_;
};

}  // namespace transcoder
