#include "PublicLibrary/DriverData/frames.h"

#include <algorithm>

namespace driverdata {

using common::DriverFrame;
using common::DriverFrameRequest;
using common::DriverFrameResult;
using common::DriverHostBlock;

namespace {

// The host's largest frame has room for its own heads too.
size_t FrameSize(const DriverHostBlock& host) {
    constexpr size_t kHostHeads = 200;
    return std::max<size_t>(host.maxFrameSize, kHostHeads) - kHostHeads;
}

size_t RecordsOfFrame(const FrameSource& source, size_t frameSize) {
    if (frameSize <= sizeof(DriverFrame)) return 0;
    return (frameSize - sizeof(DriverFrame)) / source.RecordSize();
}

}  // namespace

FrameRefusal CheckFrameRequest(const DriverFrameRequest& request, const FrameSource* source) {
    if (request.frameClass != common::kMarketDataClass) return FrameRefusal::kFrameClass;
    if (!source) return FrameRefusal::kDataKind;
    if (request.startSize != sizeof(*request.start) || !request.start) return FrameRefusal::kStart;
    return FrameRefusal::kNone;
}

int32_t CountFrames(const FrameSource& source, const DriverHostBlock& host, const DriverFrameRequest& request,
                    DriverFrameResult& result) {
    if (!source.IsOffered()) return 0;
    if (source.IsOneFrame()) {
        result.hasAll = 1;
        return 1;
    }
    const size_t frameSize = FrameSize(host);
    const size_t perFrame = RecordsOfFrame(source, frameSize);
    if (perFrame == 0) return 0;
    const size_t fitting = perFrame * (host.bufferSize / frameSize);
    const size_t start = request.start->position;
    const size_t left = std::max(source.GetCount(), start) - start;
    result.hasAll = left <= fitting;
    const size_t frames = (std::min(left, fitting) + perFrame - 1) / perFrame;
    return static_cast<int32_t>(std::max<size_t>(frames, 1));
}

int32_t CopyFrame(const FrameSource& source, const DriverHostBlock& host, const DriverFrameRequest& request,
                  const DriverFrameResult& result) {
    const size_t frameSize = FrameSize(host);
    const size_t perFrame = RecordsOfFrame(source, frameSize);
    if (perFrame == 0 || !result.output || request.outputSize < frameSize) return 0;
    if (source.IsOneFrame() && source.GetCount() > perFrame) return 0;

    const size_t first =
        source.IsOneFrame() ? 0 : request.start->position + size_t{request.frameIndex} * perFrame;
    const common::MutableBytes room =
        common::MutableBytesOf(result.output, frameSize).subspan(sizeof(DriverFrame));
    const size_t count = source.CopyRecords(first, room);
    const DriverFrame head{.nextPosition = static_cast<uint16_t>(first + count)};
    std::ranges::copy(common::RecordBytes(head), result.output);
    return static_cast<int32_t>(sizeof(head) + count * source.RecordSize());
}

}  // namespace driverdata
