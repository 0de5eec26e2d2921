// Checksums and the expansion of compressed frames.
#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "common/checksum.h"
#include "common/lzw.h"

namespace common {
namespace {

constexpr size_t kFrameSize = 8187;

#pragma pack(push, 1)
struct Level {
    uint32_t price;
    double volume;
};
struct Quote {
    uint8_t market;
    uint8_t category;
    uint16_t position;
    char code[7];
    char name[8];
    uint32_t prices[5];
    double volume;
    double amount;
    Level bids[10];
    Level asks[10];
};
#pragma pack(pop)

// A frame's body of quotes as a morning brings them: prices around 10, volumes in hundreds, no two records
// alike.
std::vector<uint8_t> QuoteFrame(uint32_t seed) {
    std::mt19937 random(seed);
    std::vector<uint8_t> frame;
    for (uint16_t position = 0; frame.size() < kFrameSize; ++position) {
        const uint32_t close = 5000 + random() % 20000;
        const uint32_t last = close + random() % 200;
        Quote quote{0, 1, position, "600000", "", {close, close + 10, last + 30, close - 40, last},
                    0, 0, {},       {}};
        for (int digit = 3; digit < 6; ++digit) quote.code[digit] = static_cast<char>('0' + random() % 10);
        for (char& character : quote.name) character = static_cast<char>(0xB0 + random() % 0x48);
        quote.volume = 100.0 * (random() % 500000);
        quote.amount = quote.volume * last / 1000;
        for (uint32_t level = 0; level < 10; ++level) {
            quote.bids[level] = {last - 10 * level, 100.0 * (1 + random() % 3000)};
            quote.asks[level] = {last + 10 + 10 * level, 100.0 * (1 + random() % 3000)};
        }
        const Bytes record = RecordBytes(quote);
        frame.insert(frame.end(), record.begin(), record.end());
    }
    frame.resize(kFrameSize);
    return frame;
}

uint16_t BytewiseCrc16(Bytes data) {
    static const auto table = [] {
        std::array<uint16_t, 256> entries;
        for (size_t i = 0; i < 256; ++i) {
            const uint8_t byte = static_cast<uint8_t>(i);
            entries[i] = Crc16({&byte, 1});
        }
        return entries;
    }();
    uint16_t crc = 0;
    for (const uint8_t byte : data) crc = static_cast<uint16_t>(table[crc >> 8 ^ byte] ^ crc << 8);
    return crc;
}

template <auto kCrc>
void Crc16Speed(benchmark::State& state) {
    const std::vector<uint8_t> frame = QuoteFrame(1);
    for (auto _ : state) benchmark::DoNotOptimize(kCrc(frame));
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * frame.size()));
}
BENCHMARK(Crc16Speed<BytewiseCrc16>)->Name("Crc16/Bytewise");
BENCHMARK(Crc16Speed<[](Bytes data) { return Crc16(data); }>)->Name("Crc16/Library");

// Counts plain bytes. The frames take turns, as they do on a link.
void ExpandFrames(benchmark::State& state) {
    MLZW8K codec;
    std::vector<std::vector<uint8_t>> streams;
    size_t compressed = 0;
    for (uint32_t seed = 0; seed < 64; ++seed) {
        std::vector<uint8_t> stream(kFrameSize);
        const Result length = codec.Compress(QuoteFrame(seed), stream);
        if (Failed(length)) return state.SkipWithError("a frame doesn't compress");
        stream.resize(static_cast<size_t>(length));
        compressed += stream.size();
        streams.push_back(std::move(stream));
    }

    std::vector<uint8_t> plain(kFrameSize);
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(codec.Decompress(streams[next++ % streams.size()], plain));
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * kFrameSize));
    state.counters["compressedShare"] = static_cast<double>(compressed) / (streams.size() * kFrameSize);
}
BENCHMARK(ExpandFrames)->Name("MLZW8K/Expand");

}  // namespace
}  // namespace common
