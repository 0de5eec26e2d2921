// One line for each link that has ended, in "logs/ChnnlMsg/YYYYMMDD.log". The records are kept until many
// have come together. Any thread may call anything, but not beside Start.
#pragma once

#include <mutex>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/comm_records.h"

namespace engine {

// How a link's sends went.
struct SendTimes {
    uint32_t sends = 0;
    uint32_t directBytes = 0;
    uint32_t queuedBytes = 0;
    uint32_t bytesFromQueue = 0;
    // How long the queue took each time to become empty again.
    uint32_t totalMillis = 0;
    uint16_t maxMillis = 0;
    uint16_t minMillis = 0;

    void AddWait(uint32_t millis);
};

struct IocpChannelRecord {
    IocpLinkInfo link;
    SendTimes times;
    uint32_t hostData = 0;
    bool isClosedByPeer = false;
    MDateTime started;
    MDateTime closed;
    // When the link ended.
    uint32_t secondsSinceReceive = 0;
    uint32_t secondsSinceSend = 0;
    // 0 without a request.
    uint32_t secondsSinceRequest = 0;

    MString Line() const;
};

class ChannelLog {
public:
    // Keeps half as many records as there are links, 128 at least. Without a folder there is no log.
    void Start(const IocpServerConfig& config);
    void Add(const IocpChannelRecord& record);
    // Appends what has come. While the file can't be written the records stay, and further ones are lost when
    // there is no more room.
    void Write();

private:
    MString logFolder_;
    size_t room_ = 0;
    // One thread writes; the others go on.
    std::mutex writing_;
    std::mutex mutex_;
    std::vector<IocpChannelRecord> records_;
};

}  // namespace engine
