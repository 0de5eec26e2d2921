#include "transcoder/app/engine/factories.h"

#include "transcoder/app/engine/data_engine.h"
#include "transcoder/drivers/level1_adapters.h"
#include "transcoder/drivers/shanghai_level2.h"
#include "transcoder/drivers/shenzhen_level2.h"
#include "transcoder/net/service/srv_unit.h"
#include "transcoder/net/upstream/upstream_clients.h"
#include "transcoder/sources/client_mktdt.h"
#include "transcoder/sources/client_show2003.h"
#include "transcoder/sources/client_sjs.h"
#include "transcoder/sources/file_driver.h"
#include "transcoder/sources/hong_kong/hk_client.h"

namespace transcoder {

Factories BuiltInFactories() {
    Factories factories;
    factories[Source::kHkClient] = [](CDataEngine& engine) { return std::make_unique<CHkClient>(engine); };
    factories[Source::kSzL2Adapter] = [](CDataEngine& engine) {
        return std::make_unique<TqDrvSzL2>(engine, engine.level2Pushes);
    };
    factories[Source::kSzL1Adapter] = [](CDataEngine& engine) { return std::make_unique<TqDrvSzL1>(engine); };
    factories[Source::kShL2Adapter] = [](CDataEngine& engine) {
        return std::make_unique<TqDrvShL2>(engine, engine.level2Pushes);
    };
    factories[Source::kShL1Adapter] = [](CDataEngine& engine) { return std::make_unique<TqDrvShL1>(engine); };
    factories[Source::kShL2Client] = [](CDataEngine& engine) {
        return std::make_unique<CShL2Client>(engine, engine.level2Pushes, engine.options.s_pfnHttpInit);
    };
    factories[Source::kShStream] = [](CDataEngine& engine) {
        return std::make_unique<CL1StreamClient>(engine, kShanghai, engine.options.s_pfnHttpInit);
    };
    factories[Source::kSzStream] = [](CDataEngine& engine) {
        return std::make_unique<CL1StreamClient>(engine, kShenzhen, engine.options.s_pfnHttpInit);
    };
    factories[Source::kSjs] = [](CDataEngine& engine) { return std::make_unique<CClientSjs>(engine); };
    factories[Source::kShow2003] = [](CDataEngine& engine) {
        return std::make_unique<CClientShow2003>(engine);
    };
    factories[Source::kMktdt] = [](CDataEngine& engine) { return std::make_unique<CClientMktdt>(engine); };
    factories[Source::kFileDrv] = [](CDataEngine& engine) {
        return std::make_unique<FileDrv>(engine, engine.settings.FileDrvMode - 1);
    };
    factories.dataService = [](CDataEngine& engine) {
        const auto level2Of = [&](int market) {
            return dynamic_cast<Level2Source*>(engine.drivers.Get(engine.drivers.BestSource(market)));
        };
        const ServiceSources sources{engine, {level2Of(kShanghai), level2Of(kShenzhen)}};
        return std::make_unique<CSrvUnit>(sources, engine.broadcast.CustomerNumber);
    };
    return factories;
}

}  // namespace transcoder
