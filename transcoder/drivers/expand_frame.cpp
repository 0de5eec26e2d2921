#include "transcoder/drivers/expand_frame.h"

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
    common::Bytes found;
    const Result size =
        ExpandFrame(common::BytesOf(input, length), found, common::MutableBytesOf(output, room));
    if (size > 0) *frame = found.data();
    return size;
}

}  // namespace transcoder
