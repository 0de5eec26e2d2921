// What the units of a server engine share.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_links.h"
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_req_unit.h"
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/traffic_log.h"

namespace engine {

struct IocpState {
    IocpServerConfig config;
    MBlockPool pool;
    MIocpReqUnit requests;
    ChannelLog channelLog;
    TrafficLog traffic;
    // The links hold blocks of the pool, so they end before it.
    IocpLinks links;
};

}  // namespace engine
