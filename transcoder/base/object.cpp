#include "transcoder/base/object.h"

#include "transcoder/base/date_time.h"
#include "transcoder/base/locks.h"
#include "transcoder/base/thread.h"

namespace transcoder {

std::span<const MRuntimeClass* const> RuntimeClasses() {
    static constexpr const MRuntimeClass* kClasses[] = {
        &kRuntimeClass<MObject>,          &kRuntimeClass<MDateTime>,    &kRuntimeClass<MCounter>,
        &kRuntimeClass<MCriticalSection>, &kRuntimeClass<MMrSwSection>, &kRuntimeClass<MComplexMrSwSection>,
        &kRuntimeClass<MThread>,
    };
    return kClasses;
}

}  // namespace transcoder
