#include "PublicLibrary/DriverData/push_pool.h"

#include <algorithm>

namespace driverdata {

using common::Bytes;
using engine::MLocalSection;

namespace {

constexpr size_t kTimeSize = sizeof(uint32_t);

}  // namespace

MPushPool::MPushPool(const DriverHost& host, common::DriverDataKind dataKind, size_t size,
                     std::function<uint32_t()> marketTime)
    : host_(host), dataKind_(dataKind), marketTime_(std::move(marketTime)), frame_(size), used_(kTimeSize) {}

engine::Result MPushPool::Put(uint8_t item, Bytes record) {
    if (Add(item, record)) return engine::kSuccess;
    host_.Log(common::kDriverWarning, "MPushPool", "<MPushPool>PutData错误[Err:%d]", engine::kLoopbufFull);
    return engine::kLoopbufFull;
}

bool MPushPool::Add(uint8_t item, Bytes record) {
    const MLocalSection hold(&section_);
    const size_t size = sizeof(item) + record.size();
    const size_t room = std::min<size_t>(frame_.size(), host_.GetBlock().maxFrameSize);
    if (kTimeSize + size > room) return false;
    if (used_ + size > room) PushOutOnce();
    frame_[used_] = item;
    std::ranges::copy(record, frame_.begin() + used_ + sizeof(item));
    used_ += size;
    if (++records_ == kMostRecords) PushOutOnce();
    return true;
}

size_t MPushPool::PushOutOnce() {
    const MLocalSection hold(&section_);
    const size_t held = used_ - kTimeSize;
    if (held == 0) return 0;
    const uint32_t time = marketTime_();
    std::ranges::copy(common::RecordBytes(time), frame_.begin());
    host_.PassToHost(dataKind_, Bytes(frame_).first(used_));
    Clear();
    return held;
}

void MPushPool::Clear() {
    const MLocalSection hold(&section_);
    used_ = kTimeSize;
    records_ = 0;
}

}  // namespace driverdata
