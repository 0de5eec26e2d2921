#include "transcoder/base/containers.h"

namespace transcoder {

Result MResourceRecordSt::Create(uint16_t count) {
    if (!free_.Create(count)) return kResourceNoMemory;
    for (uint16_t number = 0; number < count; ++number) Put(number);
    return common::kSuccess;
}

Result MResourceRecordSt::Get() {
    uint16_t number = 0;
    return free_.Get({&number, 1}) == 1 ? number : kResourceNone;
}

Result MResourceRecordSt::Put(uint16_t number) {
    return free_.Put({&number, 1}) ? common::kSuccess : kResourceFull;
}

Result MCharLoopGroupSt::Create(uint32_t size) {
    return bytes_.Create(size > 0 ? size - 1 : 0) ? common::kSuccess : kCharLoopNoMemory;
}

Result MCharLoopGroupSt::Put(common::Bytes data) {
    return bytes_.Put(data) ? static_cast<Result>(data.size()) : kCharLoopFull;
}

Result MCharLoopGroupSt::Get(common::MutableBytes buffer) { return static_cast<Result>(bytes_.Get(buffer)); }

}  // namespace transcoder
