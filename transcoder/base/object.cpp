#include "transcoder/base/object.h"

#include "transcoder/base/checksum.h"
#include "transcoder/base/close_file.h"
#include "transcoder/base/compression.h"
#include "transcoder/base/containers.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/dbf_table.h"
#include "transcoder/base/file.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/locks.h"
#include "transcoder/base/socket.h"
#include "transcoder/base/thread.h"

namespace transcoder {

std::span<const MRuntimeClass* const> RuntimeClasses() {
    static constexpr const MRuntimeClass* kClasses[] = {
        &kRuntimeClass<MObject>,
        &kRuntimeClass<MDateTime>,
        &kRuntimeClass<MCounter>,
        &kRuntimeClass<MCriticalSection>,
        &kRuntimeClass<MMrSwSection>,
        &kRuntimeClass<MComplexMrSwSection>,
        &kRuntimeClass<MThread>,
        &kRuntimeClass<MResourceRecordSt>,
        &kRuntimeClass<MResourceRecordMt>,
        &kRuntimeClass<MCharLoopGroupSt>,
        &kRuntimeClass<MCharLoopGroupMt>,
        &kRuntimeClass<MFile>,
        &kRuntimeClass<MIniFile>,
        &kRuntimeClass<MMemoryDbfFile>,
        &kRuntimeClass<MCloseFile>,
        &kRuntimeClass<MCRC16>,
        &kRuntimeClass<MConCheckCode>,
        &kRuntimeClass<MMD5>,
        &kRuntimeClass<MBlockDataCompress>,
        &kRuntimeClass<MSocket>,
    };
    return kClasses;
}

}  // namespace transcoder
