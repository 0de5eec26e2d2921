/*
 * Turns a driver's answers into plain vectors. FetchFrames works in rounds: it asks how many
 * frames follow the record position reached so far, appends the whole records of each one, and
 * begins the next round where the last ended. The rounds end when the driver says that it has told
 * all, when a round adds nothing, or at a frame of an impossible size.
 */
#include "transcoder/drivers/table_reader.h"

#include <array>

#include "common/wire/frames.h"

namespace transcoder {
namespace {

constexpr size_t kMostTypes = 32;
// Positions are sent in 16 bits, so the last record at which a round can start is 65535.
constexpr size_t kMostRecords = UINT16_MAX + 1;

}  // namespace

bool TableReader::GetMarketInfo(MarketInformation& information) const {
    std::array<common::DriverMarketType, kMostTypes> types{};
    common::DriverTypeRoom room{};
    room.types = kMostTypes;
    common::DriverMarketInfoRequest request{};
    request.info = &information.market;
    request.types = types.data();
    if (driver_.GetMarketInfo(&room, &request) < 0) return false;
    // The driver's own count may exceed the room, and 40 would read past the 32 types.
    const size_t count = std::min<size_t>(information.market.typeCount, kMostTypes);
    information.types.assign(types.begin(), types.begin() + count);
    return true;
}

std::vector<uint8_t> TableReader::FetchFrames(uint8_t dataKind, size_t recordSize) const {
    std::vector<uint8_t> records;
    std::array<uint8_t, common::kFrameBufferSize> frame;
    for (;;) {
        const size_t first = records.size() / recordSize;
        if (first >= kMostRecords) return records;
        const common::DriverFrameStart start{market_, static_cast<uint16_t>(first)};
        common::DriverFrameRequest request{};
        request.frameClass = common::kMarketDataClass;
        request.dataKind = dataKind;
        request.start = &start;
        request.startSize = sizeof(start);
        common::DriverFrameResult counted{};
        const int32_t count = driver_.GetDataFrameCount(&request, &counted);
        // A refusal in a later round also drops what the earlier ones brought, unlike a bad frame
        // below.
        if (count < 0) return {};

        request.outputSize = frame.size();
        for (int32_t i = 0; i < count && records.size() < kMostRecords * recordSize; ++i) {
            request.frameIndex = static_cast<uint16_t>(i);
            common::DriverFrameResult result{};
            result.output = frame.data();
            const int32_t size = driver_.GetOneDataFrame(&request, &result);
            if (size <= static_cast<int32_t>(sizeof(common::DriverFrame)) ||
                size > static_cast<int32_t>(frame.size()))
                return records;
            // Bytes of an unfinished record are dropped: 37 bytes behind the head hold 30 of
            // records of 10.
            const size_t whole = (size - sizeof(common::DriverFrame)) / recordSize * recordSize;
            const auto begin = frame.begin() + sizeof(common::DriverFrame);
            records.insert(records.end(), begin, begin + whole);
        }
        // A driver that goes on counting without any more records would never end.
        if (counted.hasAll || records.size() / recordSize == first) return records;
    }
}

}  // namespace transcoder
