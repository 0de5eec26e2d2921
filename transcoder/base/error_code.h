// The library's own failures and the texts of all results. A result is 1 or a count on success, an own code
// or a system error (platform/errors.h) on failure; nothing here throws.
#pragma once

#include "common/result.h"
#include "transcoder/base/mstring.h"

namespace transcoder {

using common::Failed;
using common::Failure;
using common::Result;

constexpr Result kSubstringNotFound = Failure(0xA0000000);
constexpr Result kBadOffset = Failure(0xA0000001);

constexpr Result kMrSwReadTimeout = Failure(0xA000000A);
constexpr Result kMrSwWriteTimeout = Failure(0xA000000B);
constexpr Result kComplexMrSwReadTimeout = Failure(0xA000000C);
constexpr Result kComplexMrSwWriteTimeout = Failure(0xA000000D);

constexpr Result kInvalidTime = Failure(0xA0000014);

constexpr Result kLoopGroupNoMemory = Failure(0xA000001E);
constexpr Result kLoopGroupFull = Failure(0xA000001F);
constexpr Result kLoopGroupEmpty = Failure(0xA0000020);

constexpr Result kResourceNoMemory = Failure(0xA0000028);
constexpr Result kResourceFull = Failure(0xA0000029);
constexpr Result kResourceNone = Failure(0xA000002A);
constexpr Result kCharLoopNoMemory = Failure(0xA0000032);
constexpr Result kCharLoopFull = Failure(0xA0000033);
constexpr Result kCharLoopEmpty = Failure(0xA0000034);

constexpr Result kIniBadState = Failure(0xA0000046);
constexpr Result kIniNoMemory = Failure(0xA0000047);
constexpr Result kIniBadLength = Failure(0xA0000048);

constexpr Result kDbfNotLoaded = Failure(0xA0000050);
constexpr Result kDbfNoField = Failure(0xA0000051);
constexpr Result kDbfBadHeader = Failure(0xA0000052);
constexpr Result kDbfNoMemory = Failure(0xA0000053);
constexpr Result kDbfBufferTooSmall = Failure(0xA0000054);
constexpr Result kDbfNoMatch = Failure(0xA0000055);
constexpr Result kDbfBadRecordCount = Failure(0xA0000056);

constexpr Result kMd5NoMemory = Failure(0xA000005A);
constexpr Result kBlockBadArgument = Failure(0xA0000064);
constexpr Result kBlockNotSmaller = Failure(0xA0000065);

constexpr Result kNoServerAddress = Failure(0xA000006E);
constexpr Result kNotByProxy = Failure(0xA000006F);

class MErrorCode {
public:
    // The text of any failure.
    static MString GetErrorText(uint32_t code);
    static MString GetErrorText(Result code) { return GetErrorText(static_cast<uint32_t>(code)); }
};

// The text of an application error, whose top byte names its family (0xB0 requests to 0xB7 main thread).
const char* GetAppErrorText(uint32_t code);

}  // namespace transcoder
