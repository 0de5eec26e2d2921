// The frames of replies and pushes.
#pragma once

#include <algorithm>
#include <vector>

#include "common/bytes.h"
#include "common/wire/data_service.h"
#include "common/wire/frames.h"

namespace transcoder {

// What is missing of a request counts as zero.
template <class Record>
Record ReadPadded(common::Bytes bytes) {
    Record record{};
    std::ranges::copy(bytes.first(std::min(bytes.size(), sizeof(record))),
                      common::MutableRecordBytes(record).begin());
    return record;
}

// One reply, which grows part by part.
class Reply {
public:
    explicit Reply(const common::ServiceRequestHead& request) : request_(request) {}

    uint8_t Family() const { return request_.family; }

    template <class... Records>
    void Add(int32_t status, const Records&... records) {
        const size_t start = Begin(status);
        (Append(common::RecordBytes(records)), ...);
        Finish(start);
    }
    void AddError(int32_t status) { Add(status); }
    template <class... Records>
    void AddSingle(const Records&... records) {
        Add(common::kSingleReply, records...);
    }
    void AddSingle(common::Bytes body) {
        const size_t start = Begin(common::kSingleReply);
        Append(body);
        Finish(start);
    }

    // So many items at most in a part, and at the start of each part the same head. Without items there is
    // one part.
    template <class Head, class Item>
    void AddParts(const Head& head, std::span<const Item> items, size_t atMost) {
        AddParts(common::RecordBytes(head), items, atMost);
    }
    template <class Item>
    void AddParts(common::Bytes head, std::span<const Item> items, size_t atMost) {
        const size_t count = std::max<size_t>((items.size() + atMost - 1) / atMost, 1);
        frames.reserve(frames.size() + items.size_bytes() +
                       count * (sizeof(common::ShortFrame) + sizeof(common::ServiceReplyHead) + head.size()));
        for (size_t part = 0; part < count; ++part) {
            const size_t start =
                Begin(common::PartStatus(static_cast<int32_t>(count), static_cast<int32_t>(part)));
            Append(head);
            const size_t first = part * atMost;
            Append(common::ArrayBytes(items.subspan(first, std::min(atMost, items.size() - first))));
            Finish(start);
        }
    }

    std::vector<uint8_t> frames;

private:
    void Append(common::Bytes bytes) { frames.insert(frames.end(), bytes.begin(), bytes.end()); }
    size_t Begin(int32_t status) {
        const size_t start = frames.size();
        Append(common::RecordBytes(common::ShortFrame{}));
        Append(common::RecordBytes(
            common::ServiceReplyHead{request_.id, request_.family, request_.function, status}));
        return start;
    }
    void Finish(size_t start) {
        const common::Bytes body = common::Bytes(frames).subspan(start + sizeof(common::ShortFrame));
        const common::ShortFrame head = common::HeadForBody(body);
        std::memcpy(&frames[start], &head, sizeof(head));
    }

    const common::ServiceRequestHead request_;
};

// A push as it travels.
#pragma pack(push, 1)
template <class Body>
struct PushFrame {
    PushFrame(uint16_t id, common::ServiceFunction function, const Body& pushed)
        : head{id, common::kPushFamily, function, common::kSingleReply}, body(pushed) {
        frame = common::HeadForBody(common::RecordBytes(*this).subspan(sizeof(frame)));
    }

    common::ShortFrame frame;
    common::ServiceReplyHead head;
    Body body;
};
#pragma pack(pop)

}  // namespace transcoder
