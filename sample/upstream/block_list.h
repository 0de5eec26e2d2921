// The messages of an upstream server behind their heads, and what fills them with records.
#pragma once

#include <utility>
#include <vector>

#include "common/wire/bit_fields.h"
#include "common/wire/upstream_messages.h"

namespace sample {

using MessageData = std::vector<uint8_t>;

struct UpstreamPush {
    common::UpstreamFunction function;
    MessageData data;
};

// Short enough for the made day's tables to take several frames.
constexpr size_t kDataRoom = 4000;

// Records of one kind in as many blocks as they need.
class BlockList {
public:
    explicit BlockList(bool isPlain = false) : writer_(kDataRoom, isPlain) {}

    template <class Record>
    void Add(const Record& record) {
        if (Write(record)) return;
        EndBlock();
        Write(record);
    }
    // For records that depend on those before: false when the record needs the next block.
    template <class Record>
    bool Write(const Record& record) {
        return writer_.Write(record);
    }
    void EndBlock() {
        if (!HasRecords()) return;
        const common::Bytes block = writer_.GetBlock();
        blocks_.emplace_back(block.begin(), block.end());
        writer_.Clear();
    }
    bool HasRecords() const { return !writer_.IsEmpty(); }

    std::vector<MessageData> Take() {
        EndBlock();
        return std::exchange(blocks_, {});
    }
    void TakeAs(common::UpstreamFunction function, std::vector<UpstreamPush>& pushes) {
        for (MessageData& block : Take()) pushes.push_back({function, std::move(block)});
    }

private:
    common::FieldWriter writer_;
    std::vector<MessageData> blocks_;
};

}  // namespace sample
