// How the engine comes by its quote sources and its data service. What has no factory, or gets null from it,
// is missing: the engine logs that and runs without it.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "transcoder/app/engine/source_table.h"
#include "transcoder/market/level2/details.h"
#include "transcoder/market/quote_driver.h"

namespace transcoder {

class CDataEngine;

// Serves the terminals' requests on the LAN. It is made after the sources and stopped before them, and lives
// as long as they may push.
class DataService {
public:
    virtual ~DataService() = default;

    // For the window's thread.
    virtual bool Start(bool overSpx) = 0;
    virtual void Stop() = 0;

    // For any thread, also before Start and after Stop; they wait for nobody.
    virtual int GetPort() const = 0;
    virtual int GetOnlineUserCount() const = 0;
    virtual void PushSnapshot(const L2SnapshotRecord& stock) = 0;
    virtual Level2Pushes& GetLevel2Pushes() = 0;
};

struct Factories {
    template <class Made>
    using Factory = std::function<std::unique_ptr<Made>(CDataEngine&)>;

    Factory<CQuoteDriver>& operator[](Source source) { return sources[static_cast<size_t>(source)]; }

    std::array<Factory<CQuoteDriver>, kSourceCount> sources;
    Factory<DataService> dataService;
};

// Of all that this program has.
Factories BuiltInFactories();

}  // namespace transcoder
