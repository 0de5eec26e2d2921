// How the engine comes by its quote sources and its data service. What has no factory, or gets null from it,
// is missing: the engine logs that and runs without it.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "transcoder/app/engine/source_table.h"
#include "transcoder/market/source/quote_driver.h"
#include "transcoder/net/service/data_service.h"

namespace transcoder {

class CDataEngine;

struct Factories {
    template <class Made>
    using Factory = std::function<std::unique_ptr<Made>(CDataEngine&)>;

    Factory<CQuoteDriver>& operator[](Source source) { return sources[static_cast<size_t>(source)]; }

    std::array<Factory<CQuoteDriver>, kSourceCount> sources;
    Factory<DataService> dataService;
};

// Factories for every source and service that this program has.
Factories BuiltInFactories();

}  // namespace transcoder
