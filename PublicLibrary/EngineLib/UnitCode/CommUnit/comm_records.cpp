#include "PublicLibrary/EngineLib/UnitCode/CommUnit/comm_records.h"

#include <algorithm>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/send_queue.h"

namespace engine {

namespace {

constexpr uint32_t kLeastSendBytes = 2 * MBlockPool::kBlockBytes;
// Room for every request.
constexpr uint32_t kLeastRequestQueue = 2 * MBlockPool::kBlockBytes;

template <class Number>
void Raise(Number& value, Number least) {
    value = std::max(value, least);
}

}  // namespace

IocpServerConfig IocpServerConfig::Corrected() const {
    IocpServerConfig config = *this;
    Raise<uint16_t>(config.maxLinks, 1);
    Raise<uint16_t>(config.linkTimeoutSeconds, 1);
    Raise(config.requestQueueBytes, kLeastRequestQueue);
    Raise(config.sendMemoryBytes, config.maxLinks * kLeastSendBytes);
    Raise<uint16_t>(config.listenBacklog, 10);
    Raise<uint16_t>(config.sendRetries, 1);
    Raise<uint16_t>(config.compressionThreshold, 100);
    if (lowFailureThreshold == 0 || lowFailureThreshold >= highFailureThreshold)
        config.lowFailureThreshold = config.highFailureThreshold = 0;
    return config;
}

uint32_t IocpServerConfig::SendLimitOfLink() const { return RoundedUpToBlocks(sendMemoryBytes / maxLinks); }

}  // namespace engine
