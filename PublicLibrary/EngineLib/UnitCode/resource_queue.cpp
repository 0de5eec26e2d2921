#include "PublicLibrary/EngineLib/UnitCode/resource_queue.h"

namespace engine {

Result MResourceQueueSt::Create(uint32_t count) {
    Clear();
    if (count == 0 || count > UINT16_MAX + 1) return kBadArgument;
    if (const Result result = numbers_.Alloc(count + 1); Failed(result)) return result;
    isQueued_.resize(count);
    for (uint32_t number = 0; number < count; ++number) Put(number);
    return kSuccess;
}

void MResourceQueueSt::Clear() {
    numbers_.Free();
    isQueued_.clear();
}

Result MResourceQueueSt::Get() {
    uint16_t number = 0;
    if (const Result result = numbers_.Get({&number, 1}); Failed(result)) return result;
    isQueued_[number] = false;
    return number;
}

void MResourceQueueSt::Put(uint32_t number) {
    if (number >= isQueued_.size() || isQueued_[number])
        throw std::runtime_error("<MResourceQueueSt>重复资源编号异常");
    const auto element = static_cast<uint16_t>(number);
    numbers_.Put({&element, 1});
    isQueued_[number] = true;
}

int MResourceQueueSt::GetTakenCount() const {
    return isQueued_.empty() ? -1 : static_cast<int>(isQueued_.size() - numbers_.GetCount());
}

}  // namespace engine
