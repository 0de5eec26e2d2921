// Records of 200 bytes that pass through a queue from one thread to another.
#include <benchmark/benchmark.h>

#include <thread>

#include "transcoder/base/queue.h"

namespace {

// One thread puts the same 200 bytes without end, while the timed loop takes them out and checks
// each length.
void BM_RecordsBetweenThreads(benchmark::State& state) {
    char record[200] = "record";
    transcoder::s_CLocalMtxQueue queue;
    queue.Create(static_cast<uint32_t>(state.range(0)));
    std::thread writer([&queue, record] {
        while (queue.Put(common::RecordBytes(record), -1) > 0) continue;
    });
    for (auto _ : state) {
        char received[256];
        if (queue.Get(common::MutableRecordBytes(received), -1) != sizeof(record))
            state.SkipWithError("lost");
    }
    state.SetItemsProcessed(state.iterations());
    // The writer leaves its loop only when Put gives zero or less, so the close comes before the
    // join.
    queue.Close();
    writer.join();
}
BENCHMARK(BM_RecordsBetweenThreads)->Arg(16 << 10)->Arg(1 << 20)->UseRealTime();

}  // namespace
