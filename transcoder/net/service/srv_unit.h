// The data service for terminals: one port for logins and queries, and the next one for pushes, which answers
// the same. It is the only server of the system that strangers can reach.
#pragma once

#include "transcoder/net/service/data_service.h"
#include "transcoder/net/service/data_tq_service.h"
#include "transcoder/net/service/level2_push.h"
#include "transcoder/net/service/service_port.h"

namespace transcoder {

// Section "Service" of "l2mdx.ini", within their bounds.
struct ServiceSettings {
    int Port = 8008;
    int DataUnitCount = 1;
    // Each stands for four connections.
    int ComUnitCount = 32;
    int MaxConnect = 500;

    struct Places {
        int count = 0;
        // What to raise for more.
        const char* setBy = "";
    };
    // For terminals. Half of the files that the program may open stay for the markets, whatever is set, and
    // strangers take as many as terminals.
    Places TerminalPlaces(int openFileLimit) const;
};
ServiceSettings ReadServiceSettings();

class CSrvUnit final : public DataService {
public:
    CSrvUnit(const ServiceSources& sources, uint32_t customerNumber);
    ~CSrvUnit() override { Stop(); }

    bool Start(bool overSpx) override;
    void Stop() override;
    int GetPort() const override { return settings_.Port; }
    int GetOnlineUserCount() const override { return queries_.GetConnectionCount(); }
    void PushSnapshot(const L2SnapshotRecord& stock) override { level2Push_.PushSnapshot(stock); }
    Level2Pushes& GetLevel2Pushes() override { return level2Push_; }

private:
    const ServiceSettings settings_;
    CDataTqService service_;
    ServicePort queries_;
    ServicePort pushes_;
    Level2Push level2Push_;
    bool isRunning_ = false;
};

}  // namespace transcoder
