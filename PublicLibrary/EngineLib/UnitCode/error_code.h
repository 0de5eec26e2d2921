// The results of the drivers' engine library and their texts. A result is 1 or a count on success, a code of
// the library or a system error (platform/errors.h) on failure. The same numbers mean other things in the
// transcoder.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/mstring.h"
#include "common/result.h"
#include "platform/errors.h"

namespace engine {

using common::Failed;
using common::Failure;
using common::kSuccess;
using common::Result;

constexpr Result kNoMemory = Failure(0xA0000001);
constexpr Result kBadArgument = Failure(0xA0000002);
constexpr Result kNotInitialised = Failure(0xA0000003);
constexpr Result kNoMatch = Failure(0xA0000004);
constexpr Result kInvalidTime = Failure(0xA0000005);
constexpr Result kFileReadFailed = Failure(0xA0000006);
constexpr Result kFileWriteFailed = Failure(0xA0000007);
constexpr Result kFileLengthFailed = Failure(0xA0000008);
constexpr Result kNoCreationTime = Failure(0xA0000009);
constexpr Result kSocketTimeout = Failure(0xA000000D);
constexpr Result kLzwFull = Failure(0xA000000E);
constexpr Result kLzwNoData = Failure(0xA000000F);
constexpr Result kLzwNoMatch = Failure(0xA0000010);
constexpr Result kLzwBadCode = Failure(0xA0000011);
constexpr Result kLoopbufFull = Failure(0xA0000014);
constexpr Result kLoopbufEmpty = Failure(0xA0000015);
constexpr Result kDbfBadHeader = Failure(0xA0000016);
constexpr Result kDbfFieldsChanged = Failure(0xA0000017);
constexpr Result kDbfFieldsCut = Failure(0xA0000018);
constexpr Result kDbfRecordsCut = Failure(0xA0000019);
constexpr Result kDbfNoField = Failure(0xA000001A);
constexpr Result kDbfAtFirst = Failure(0xA000001B);
constexpr Result kDbfAtLast = Failure(0xA000001C);
constexpr Result kArrayFull = Failure(0xA0000020);
constexpr Result kBadPacket = Failure(0xA0000023);
constexpr Result kRequestLost = Failure(0xA0000024);
constexpr Result kSendTimeout = Failure(0xA0000025);
constexpr Result kTooManyListeners = Failure(0xA0000026);
constexpr Result kNoSuchLink = Failure(0xA0000027);
constexpr Result kBitsFull = Failure(0xA0000029);

class MErrorCode {
public:
    static Result GetLastSystemError() { return platform::LastError(); }
    static Result FromSystemError(uint32_t number) { return platform::SystemError(static_cast<int>(number)); }
    // Of any result, also of a success.
    static MString GetErrorText(uint32_t code);
    static MString GetErrorText(Result code) { return GetErrorText(static_cast<uint32_t>(code)); }
};

}  // namespace engine
