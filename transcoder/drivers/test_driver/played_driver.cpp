/*
 * Exports the driver interface as C functions over one Driver object, which answers from a played
 * market. After a begin, a worker thread pushes quotes by the clock until a test plays a market of
 * its own; from then on only the test pushes. Host, test and worker share the object's state under
 * one lock, which is let go before the host's receive and reset are called. Exports that pass
 * through Enter can be held there by a test.
 */
#include "transcoder/drivers/test_driver/played_driver.h"

#include <algorithm>
#include <condition_variable>
#include <optional>
#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"
#include "platform/clock.h"
#include "platform/threads.h"

namespace transcoder {
namespace {

using namespace common;

constexpr DriverRole kRole = PLAYED_ROLE;
// The shift binds before the or: 600 in the upper 16 bits, 7 in the lower.
constexpr int32_t kVersion = 600 << 16 | 7;
constexpr int32_t kNotServing = -1;

uint32_t Today() { return static_cast<uint32_t>(platform::WallTime().Date8()); }
uint32_t TimeNow() { return static_cast<uint32_t>(platform::WallTime().Time6()); }
// Of today, without the lunch break.
int TradedSeconds() {
    constexpr int kMorning = 9 * 3600 + 1800, kAfternoon = 13 * 3600, kSession = 2 * 3600;
    const int second = platform::WallTime().SecondOfDay();
    // Each session counts from 0 to 7200 by itself: noon gives 7200 + 0, 13:00:05 gives 7200 + 5,
    // and from 15:00 on it stays 14400.
    return std::clamp(second - kMorning, 0, kSession) + std::clamp(second - kAfternoon, 0, kSession);
}

class Driver {
public:
    int32_t Begin(const DriverHostBlock& host) {
        const std::scoped_lock hold(lock_);
        // A planned failure uses up one of the count and leaves the host block and the worker as
        // they were.
        if (failures_ > 0) {
            --failures_;
            calls_ += "failed ";
            return -5;
        }
        calls_ += "begin ";
        host_ = host;
        isStarted_ = isActive_ = true;
        worker_.Start("played driver", [this] { Trade(); });
        host_.log(kDriverInfo, host_.marketWord, 0, "played driver", "%s", "started: 100%");
        return 1;
    }
    void End() {
        // Lets go of calls that a test still holds, as the header promises for the driver's end.
        HangAt("");
        worker_.RequestStop();
        // Waits without the lock, because the worker takes it in each turn of its loop and could
        // otherwise never finish.
        worker_.WaitForEnd(platform::kForever);
        const std::scoped_lock hold(lock_);
        calls_ += "end ";
        isStarted_ = false;
    }
    void SetActive(bool isActive) {
        const std::scoped_lock hold(lock_);
        calls_ += isActive ? "activate " : "suspend ";
        isActive_ = isActive;
    }
    bool IsActive() {
        const std::scoped_lock hold(lock_);
        return isStarted_ && isActive_;
    }
    // Needs a begin, no suspension, and a test that hasn't switched the work off. IsActive leaves
    // out the last, so the two can differ.
    bool IsServing() {
        const std::scoped_lock hold(lock_);
        return isStarted_ && isActive_ && isWorking_;
    }

    int32_t GetMarketInfo(uint16_t room, const DriverMarketInfoRequest& request) {
        if (!IsServing()) return kNotServing;
        const PlayedMarket market = Market();
        *request.info = market.info;
        // Too little room is a refusal, though the information has already been written by then.
        // No type is copied in that case.
        if (room < market.types.size()) return kNotServing;
        std::ranges::copy(market.types, request.types);
        return static_cast<int32_t>(market.types.size());
    }
    // One at a time, so that hosts have to ask again for the rest of a long table.
    int32_t CountFrames(const DriverFrameRequest& request, DriverFrameResult& result) {
        if (!IsServing()) return kNotServing;
        const PlayedTable table = TableOf(request.dataKind);
        // With 250 records and 100 to a frame, the starts 0 and 100 leave a rest, while 200 gives
        // 250 <= 300 and so has all. An empty table has all at once, and its one frame is only a
        // head.
        result.hasAll = table.Count() <= request.start->position + RecordsOfFrame(table);
        return 1;
    }
    int32_t CopyFrame(const DriverFrameRequest& request, const DriverFrameResult& result) {
        if (!IsServing()) return kNotServing;
        const PlayedTable table = TableOf(request.dataKind);
        const size_t first = request.start->position + request.frameIndex * RecordsOfFrame(table);
        const size_t last = std::min(first + RecordsOfFrame(table), table.Count());
        // A start behind the table's end makes last the smaller one. Without this return the
        // difference below would wrap around and substr could throw.
        if (first > last) return 0;
        const DriverFrame head{.nextPosition = static_cast<uint16_t>(last)};
        const std::string frame =
            std::string(RecordText(head)) +
            table.records.substr(first * table.recordSize, (last - first) * table.recordSize);
        if (frame.size() > request.outputSize) return 0;
        std::ranges::copy(frame, result.output);
        return static_cast<int32_t>(frame.size());
    }

    void Play(const PlayedMarket& market) {
        const std::scoped_lock hold(lock_);
        given_ = market;
    }
    void Push(uint8_t dataKind, std::string_view body, bool isCompressed) {
        // Works on a copy of the host block, so the lock is free during receive and the host may
        // call the exports from there.
        const DriverHostBlock host = Host();
        std::string data(body);
        if (isCompressed) {
            // Room for a full frame buffer first, then cut to what the encoder wrote. A negative
            // result becomes an empty body, which is still pushed.
            data.resize(kFrameBufferSize);
            const engine::PacketFields fields{.type1 = kMarketDataClass, .type2 = dataKind};
            data.resize(std::max<Result>(
                engine::EncodePacket(fields, BytesOf(body), MutableBytesOf(data.data(), data.size())), 0));
        }
        host.receive(kMarketDataClass, dataKind, data.data(), static_cast<uint16_t>(data.size()),
                     kRole.market, host.marketWord, isCompressed);
    }
    void Reset() {
        const DriverHostBlock host = Host();
        host.reset(kRole.market, host.marketWord);
    }
    void SetWorking(bool isWorking) {
        const std::scoped_lock hold(lock_);
        isWorking_ = isWorking;
    }
    void FailBegins(int count) {
        const std::scoped_lock hold(lock_);
        failures_ = count;
    }
    std::string TakeCalls() {
        const std::scoped_lock hold(lock_);
        return std::exchange(calls_, {});
    }

    // Naming a function replaces the one before, so at most one is held at a time. The answer
    // tells whether a call was held since the last question, and asking clears it.
    bool HangAt(std::string_view function) {
        const std::scoped_lock hold(lock_);
        hangsAt_ = function;
        released_.notify_all();
        return std::exchange(isHanging_, false);
    }
    void Enter(std::string_view function) {
        std::unique_lock hold(lock_);
        // Checked again after each waking, since HangAt wakes all waiters even when it names the
        // same function again. The wait gives up the lock, so other calls go on meanwhile.
        while (function == hangsAt_) {
            isHanging_ = true;
            released_.wait(hold);
        }
    }

private:
    void Trade() {
        uint32_t date = Today();
        // The only way out of the loop, on which the wait in End relies.
        while (platform::Sleep(1000)) {
            // Once a test has played a market this holds for good, as nothing empties given_
            // again: no more pushes and no reset at a change of date.
            if (IsPlaying()) continue;
            if (date != Today()) {
                date = Today();
                Reset();
            }
            const int seconds = TradedSeconds();
            // Nothing before the first second of trading. Over lunch and after the close the
            // seconds stand still, so the pushes go on with unchanged quotes and a new time.
            if (seconds > 0 && IsServing())
                Push(kRole.pushKind, MakeQuotePush(kRole, TimeNow(), seconds).Body(), true);
        }
    }
    size_t RecordsOfFrame(const PlayedTable& table) {
        // 1000 bytes behind the head take 3 records of 300. A table without records has size 0,
        // where the 1 avoids a division by zero. The host's frame size must have room for at least
        // one record, or a table would never advance.
        return table.recordSize ? (Host().maxFrameSize - sizeof(DriverFrame)) / table.recordSize : 1;
    }
    // Market returns a copy, so the index operator may add an empty table for an unknown kind
    // without changing the market that was given.
    PlayedTable TableOf(uint8_t dataKind) { return Market().tables[dataKind]; }
    PlayedMarket Market() {
        const std::scoped_lock hold(lock_);
        // Its own market is made anew from the clock at each call, so two rounds of one table can
        // show different seconds. A given one stays as it is.
        return given_ ? *given_ : MakePlayedMarket(kRole, Today(), TimeNow(), TradedSeconds());
    }
    bool IsPlaying() {
        const std::scoped_lock hold(lock_);
        return given_.has_value();
    }
    DriverHostBlock Host() {
        const std::scoped_lock hold(lock_);
        return host_;
    }

    std::mutex lock_;
    DriverHostBlock host_{};
    std::optional<PlayedMarket> given_;
    bool isStarted_ = false;
    bool isActive_ = false;
    bool isWorking_ = true;
    int failures_ = 0;
    std::string calls_;
    std::string hangsAt_;
    bool isHanging_ = false;
    std::condition_variable released_;
    // Declared last and so destroyed first, while the lock and the fields that its loop uses still
    // exist.
    platform::Thread worker_;
};

Driver driver;

}  // namespace
}  // namespace transcoder

using transcoder::driver;

#define EXPORT [[gnu::visibility("default")]]

extern "C" {
EXPORT uint32_t GetDllVersion() {
    // The plain name of the export, which is what a test passes to HangAt.
    driver.Enter(__func__);
    return transcoder::kVersion;
}
EXPORT void GetDriverBaseInfo(common::DriverBaseInfo* info) { *info = {}; }
EXPORT int32_t BeginDriverWork(const common::DriverHostBlock* host, const void*) {
    driver.Enter(__func__);
    return driver.Begin(*host);
}
EXPORT int32_t EndDriverWork() {
    // Doesn't go through Enter, since it is the call that frees the held ones.
    driver.End();
    return 1;
}
EXPORT int32_t GetMarketInfo(const common::DriverTypeRoom* room,
                             const common::DriverMarketInfoRequest* request) {
    driver.Enter(__func__);
    return driver.GetMarketInfo(room->types, *request);
}
EXPORT int32_t GetDataFrameCount(const common::DriverFrameRequest* request,
                                 common::DriverFrameResult* result) {
    driver.Enter(__func__);
    return driver.CountFrames(*request, *result);
}
EXPORT int32_t GetOneDataFrame(const common::DriverFrameRequest* request, common::DriverFrameResult* result) {
    driver.Enter(__func__);
    return driver.CopyFrame(*request, *result);
}
EXPORT uint8_t IsDriverWorking() {
    driver.Enter(__func__);
    return driver.IsServing();
}
EXPORT void GetDriverStatusInfo(common::DriverStatusInfo* status) {
    driver.Enter(__func__);
    *status = {};
    status->version = transcoder::kVersion;
    status->market = transcoder::kRole.market;
    status->marketState = status->serverState = driver.IsServing();
}
EXPORT void SuspendDrvWork() {
    driver.Enter(__func__);
    driver.SetActive(false);
}
EXPORT void ActivateDrvWork() {
    driver.Enter(__func__);
    driver.SetActive(true);
}
EXPORT uint8_t GetActivateDrvWorkState() {
    driver.Enter(__func__);
    return driver.IsActive();
}

EXPORT const transcoder::PlayedDriver* GetPlayedDriver() {
    // Static, so the pointer stays good while the library is loaded. The lambdas capture nothing,
    // which lets them become plain function pointers.
    static constexpr transcoder::PlayedDriver kPlayed{
        .Play = [](const transcoder::PlayedMarket& market) { driver.Play(market); },
        .Push = [](uint8_t kind, std::string_view body, bool packs) { driver.Push(kind, body, packs); },
        .Reset = [] { driver.Reset(); },
        .SetWorking = [](bool isWorking) { driver.SetWorking(isWorking); },
        .FailBegins = [](int count) { driver.FailBegins(count); },
        .HangAt = [](std::string_view function) { return driver.HangAt(function); },
        .TakeCalls = [] { return driver.TakeCalls(); }};
    return &kPlayed;
}
}
