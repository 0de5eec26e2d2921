// The checksum calculators as registered classes, for callers outside. The program itself uses
// common/checksum.h.
#pragma once

#include "common/checksum.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/object.h"

namespace transcoder {

// GetRuntimeClass names the concrete class also when it is called through an MObject; Calc is
// static and needs no object.
class MCRC16 : public MObject {
public:
    static constexpr const char* kClassName = "MCRC16";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCRC16>; }

    // The length has 16 bits: at most 65535 bytes are covered, and a caller's 65537 would arrive
    // as 1.
    static uint16_t Calc(const void* data, uint16_t length) {
        return common::Crc16(common::BytesOf(data, length));
    }
};

class MConCheckCode : public MObject {
public:
    static constexpr const char* kClassName = "MConCheckCode";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MConCheckCode>; }

    // The checksum is 16 bits wide and comes back in the low half of the result, as 0xFFFE for the
    // single byte 1.
    static uint32_t Calc(const void* data, uint16_t length) {
        return common::InternetChecksum(common::BytesOf(data, length));
    }
};

class MMD5 : public MObject {
public:
    static constexpr const char* kClassName = "MMD5";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MMD5>; }

    // Fills the 16 bytes of the digest. A negative length is refused with kMd5NoMemory.
    static Result Calc(const void* data, int length, uint8_t* digest) {
        // Must come before the cast, which would turn -1 into an enormous size. The digest is left
        // untouched then.
        if (length < 0) return kMd5NoMemory;
        const common::Md5Digest result = common::Md5(common::BytesOf(data, static_cast<size_t>(length)));
        // The caller provides room for all 16 bytes; no length is passed that could be checked.
        std::memcpy(digest, result.data(), result.size());
        return common::kSuccess;
    }
};

}  // namespace transcoder
