/*
 * Carries pushes as entries of two parts, head and data, through a byte queue of fixed size. A
 * write that fails after its short wait marks the queue as having lost something and throws out
 * old entries until at most 80 percent is in use; the failed push itself isn't tried again.
 * Reading copies a push into one buffer, which the next read overwrites.
 */
#include "transcoder/drivers/receive_queue.h"

#include <algorithm>
#include <iterator>

#include "transcoder/base/log.h"

namespace transcoder {
namespace {

// Bounds of the size that a setting may give; there must be room for some pushes.
constexpr int kLeastKilobytes = 64;
// Times 1024 this is 2^30 bytes, which still fits an int.
constexpr int kMostKilobytes = 1 << 20;

constexpr int kPutMillis = 15;
constexpr int kPopMillis = 2;
constexpr int kFullPercent = 80;

// By the queue's codes, from -1 down.
constexpr const char* kFailures[] = {"一般错误",         "队列没有打开",     "队列已经混乱了",
                                     "输入的缓冲区过小", "输入的缓冲区过大", "数据太小",
                                     "数据太大",         "空间不够",         "不是队列缓冲区"};

const char* FailureText(int code) {
    // Code -1 gives the first text and -9 the last; 0 and codes below -9 get the fallback.
    return code < 0 && -code <= std::ssize(kFailures) ? kFailures[-code - 1] : "未知错误";
}

}  // namespace

ReceiveQueue::ReceiveQueue(const char* name, uint32_t overflowCode, int kilobytes)
    : name_(name), overflowCode_(overflowCode) {
    queue_.Create(std::clamp(kilobytes, kLeastKilobytes, kMostKilobytes) * 1024);
    WriteLogFormat(kLogSystem, "[%s]系统缓存空间大小(%d)KB", name_, kilobytes);
}

bool ReceiveQueue::EnqueueFrame(const PushHead& head, common::Bytes data) {
    // PopFrame's buffer has this size, so a longer push couldn't be read back.
    if (data.empty() || data.size() > data_.size()) return false;
    const int result = queue_.Put2(common::RecordBytes(head), data, kPutMillis);
    if (result > 0) return true;
    hasLostPushes_ = true;
    MakeRoom();
    WriteLogLimited(
        kLogError, overflowCode_,
        common::Format("[%s]接收队列写入发生错误,代码[%d],信息:[%s]", name_, result, FailureText(result)));
    return false;
}

void ReceiveQueue::MakeRoom() {
    // Not data_: this runs in the writer's thread, while the adapter's may still be using the push
    // it popped.
    std::array<uint8_t, common::kFrameBufferSize> lost;
    PushHead head;
    while (queue_.GetUsedPercent() > kFullPercent) {
        common::MutableBytes headPart = common::MutableRecordBytes(head), dataPart = lost;
        if (queue_.Get2(headPart, dataPart, 0) <= 0) return;
    }
}

void ReceiveQueue::Clear() {
    // First: what is lost from now on still counts.
    hasLostPushes_ = false;
    queue_.Clear();
}

bool ReceiveQueue::PopFrame(PushHead& head, common::Bytes& data) {
    common::MutableBytes headPart = common::MutableRecordBytes(head), dataPart = data_;
    if (queue_.Get2(headPart, dataPart, kPopMillis) <= 0) return false;
    data = dataPart;
    return true;
}

}  // namespace transcoder
