#include "transcoder/drivers/expand_frame.h"

#include <algorithm>

#include "transcoder/base/log.h"

namespace transcoder {
namespace {

// Changed by a conversion that only sender and receiver know; there is none here.
constexpr Result kConverted = -2;

bool IsConverted(common::Bytes frame) {
    return frame[0] == common::kPackedFrameFlag &&
           (common::ByteReader(frame).Read<common::PackedFrame>().lengthWord & common::kFrameConverted) != 0;
}

}  // namespace

Result ExpandFrame(common::Bytes input, common::Bytes& frame, common::MutableBytes room) {
    const Result size = common::DecodeFrame(input, frame, room);
    if (common::Failed(size)) WriteLog(kLogError, "解析接收到的数据发生错误");
    return size > 0 && IsConverted(frame) ? kConverted : size;
}

int32_t ExpandFrameForDriver(const void* input, uint16_t length, const void** frame, void* output,
                             uint16_t room) {
    const common::MutableBytes buffer = common::MutableBytesOf(output, room);
    common::Bytes found;
    const Result size = ExpandFrame(common::BytesOf(input, length), found, buffer);
    if (size <= 0) return size;
    *frame = found.data();
    if (found[0] != common::kPackedFrameFlag) return size;

    auto head = common::ByteReader(found).Read<common::PackedFrame>();
    head.lengthWord &= common::kFrameLengthMask;
    head.crc = 0;
    // A frame that was plain still lies in the driver's input, which stays as it is.
    if (found.data() != buffer.data()) std::ranges::copy(found, buffer.begin());
    std::ranges::copy(common::RecordBytes(head), buffer.begin());
    *frame = output;
    return size;
}

}  // namespace transcoder
