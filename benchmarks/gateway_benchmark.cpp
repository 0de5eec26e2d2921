// What the source driver does with each snapshot of the exchange's gateway, from the received chunk to the
// host's callback, in a market of 30,000 securities.
#include <benchmark/benchmark.h>

#include "common/text.h"
#include "sample/gateway/step_session.h"
#include "v5source/link/step_parser.h"
#include "v5source/link/stream_parser.h"

namespace {

using namespace v5;

constexpr uint32_t kDate = 20240305;
constexpr int kSecurities = 30000;
constexpr int kLevels = 10;

std::string CodeOf(int security) { return common::Format("%06d", security * 10); }

std::shared_ptr<DayTables> MakeDay() {
    auto day = std::make_shared<DayTables>();
    common::DriverMarketInfo info{};
    info.date = kDate;
    day->market.Set(info, {});
    for (int i = 0; i < kSecurities; ++i) {
        common::NameCodeRecord name{};
        common::StockSnapshotL1Record stock{};
        common::ExtCodeRecord extended{};
        name.type = 1;
        common::SetText(name.code, CodeOf(i));
        common::SetText(stock.day.code, CodeOf(i));
        common::SetText(extended.code, CodeOf(i));
        day->names.Append(name);
        day->stocks.Append(stock);
        day->extCodes.Append(extended);
    }
    return day;
}

// The price makes it a change.
std::vector<uint8_t> MakeSnapshot(int security, int64_t price) {
    common::GatewaySnapshot head{};
    head.time = kDate * int64_t{1'000'000'000} + 100'000'000;
    common::SetBlankFilled(head.stream, "010");
    common::SetBlankFilled(head.code, CodeOf(security));
    common::SetBlankFilled(head.phase, "T0");
    common::BinaryMessageWriter message(common::kStockSnapshot);
    message.Put(head);
    message.Put(common::BigEndian(uint32_t{2 * kLevels}));
    for (int i = 0; i < 2 * kLevels; ++i) {
        common::GatewayStockEntry entry{};
        entry.kind = i < kLevels ? common::GatewayEntryKind::kBid : common::GatewayEntryKind::kAsk;
        entry.level = static_cast<uint16_t>(i % kLevels + 1);
        entry.price = price;
        entry.volume = 10'000;
        message.Put(entry);
    }
    return message.Finish();
}

// The time is that of one snapshot. Each is a message of its own, in a STEP session too.
template <bool kIsStep>
void BM_SnapshotToHost(benchmark::State& state) {
    const auto inChunk = static_cast<int>(state.range(0));
    static int64_t pushed;
    pushed = 0;
    common::DriverHostBlock block{};
    block.maxFrameSize = 7800;
    block.receive = [](uint8_t, uint8_t, const void*, uint16_t, uint8_t, uint16_t, uint8_t) { ++pushed; };
    const driverdata::DriverHost host(common::kShenzhenL1Market, block);
    MOptionIO options;
    options.isStep = kIsStep;
    options.templateFile = GATEWAY_TEMPLATES;
    options.version = "1.00";
    MProcessIO store(options, host);
    store.PutDay(MakeDay());
    MAnnouncementIO announcements(options, host);
    TemplateReader templates;
    templates.Load(options, host);
    std::unique_ptr<GatewayParser> parser;
    if constexpr (kIsStep)
        parser = std::make_unique<StepParser>(host, store, announcements, templates);
    else
        parser = std::make_unique<StreamParser>(host, store, announcements);
    parser->SetLoaded(true);

    const sample::GatewayAccess access;
    sample::StepSession session(access);
    std::vector<std::vector<uint8_t>> chunks;
    for (int security = 0; security + inChunk <= kSecurities; security += inChunk) {
        std::vector<uint8_t>& chunk = chunks.emplace_back();
        for (int i = 0; i < inChunk; ++i) {
            const std::vector<uint8_t> message = MakeSnapshot(security + i, 10'000'000);
            if constexpr (kIsStep)
                session.Tell(message, chunk);
            else
                chunk.insert(chunk.end(), message.begin(), message.end());
        }
    }
    size_t next = 0;
    while (state.KeepRunningBatch(inChunk)) {
        if (next == chunks.size()) {
            state.PauseTiming();
            store.PutDay(MakeDay());
            next = 0;
            state.ResumeTiming();
        }
        parser->Feed(chunks[next++]);
    }
    if (pushed == 0) state.SkipWithError("the host got nothing");
}
BENCHMARK(BM_SnapshotToHost<false>)->Arg(1)->Arg(11);
BENCHMARK(BM_SnapshotToHost<true>)->Arg(1)->Arg(11)->Arg(1000);

}  // namespace
