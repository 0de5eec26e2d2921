#include "sample/relay/driver_market.h"

#include "common/text.h"
#include "sample/day/failure.h"

namespace sample {

DriverMarket::DriverMarket(const std::string& library) {
    Require(library_.Load(library), library);
    common::BindSharedFunctions(driver_, [&](const char* name, auto& function) {
        if (!library_.Bind(name, function)) throw std::runtime_error(library + " has no " + name);
        return true;
    });
}

DriverMarket::Work::Work(const DriverMarket& market, const common::DriverHostBlock& host) : market_(market) {
    if (const int32_t begun = market_.driver_.BeginDriverWork(&host, nullptr); begun < 0) {
        market_.driver_.EndDriverWork();
        throw std::runtime_error("the driver doesn't begin: " + std::to_string(begun));
    }
}

void DriverMarket::RunCommand(std::string_view line) const {
    std::vector<std::string> words;
    for (const std::string_view word : common::Split(line, ' '))
        if (!word.empty()) words.emplace_back(word);
    std::vector<const char*> pointers;
    for (const std::string& word : words) pointers.push_back(word.c_str());
    common::DriverBaseInfo info;
    driver_.GetDriverBaseInfo(&info);
    if (info.console) info.console->Execute(0, pointers.data(), static_cast<int32_t>(pointers.size()));
}

bool DriverMarket::GetMarketInfo(common::DriverMarketInfo& info,
                                 std::vector<common::DriverMarketType>& types) const {
    types.resize(UINT8_MAX);
    common::DriverTypeRoom room{};
    room.types = static_cast<uint16_t>(types.size());
    common::DriverMarketInfoRequest request{};
    request.info = &info;
    request.types = types.data();
    const int32_t count = driver_.GetMarketInfo(&room, &request);
    types.resize(std::max(count, 0));
    return count >= 0;
}

}  // namespace sample
