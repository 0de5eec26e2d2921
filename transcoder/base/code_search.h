// Finds the position of a six-character security code in its owner's table. The owner sizes the index to the
// table and sets the code of each position once; other threads may look codes up meanwhile.
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <mutex>
#include <string_view>

namespace transcoder {

class CCodeQuickSearch {
public:
    static constexpr int kDamaged = -1;
    static constexpr int kNotFound = -2;

    CCodeQuickSearch() { buckets_.fill(kEnd); }

    // Starts anew with room for so many positions. A failure is logged and leaves the index empty.
    void Init(uint16_t count);
    void Clear() { Replace(nullptr, 0); }
    // Codes end at a zero byte or with the sixth character, so that fields of records can be given as they
    // are. A position out of range is logged.
    void SetCode(uint16_t position, const char* code) { SetCode(position, FieldOf(code)); }
    void SetCode(uint16_t position, std::string_view code);
    // A position, kNotFound, or kDamaged once a position was set twice.
    int Find(const char* code) const { return Find(FieldOf(code)); }
    int Find(std::string_view code) const;

private:
    using Code = std::array<char, 6>;
    struct Entry {
        Code code;
        int next;
    };
    static constexpr int kEnd = -1;
    static constexpr size_t kBuckets = 1000;

    static std::string_view FieldOf(const char* text) { return {text, strnlen(text, sizeof(Code))}; }
    static Code CodeOf(std::string_view text);
    static size_t BucketOf(const Code& code);
    void Replace(std::unique_ptr<Entry[]> entries, uint16_t count);

    mutable std::mutex lock_;
    std::unique_ptr<Entry[]> entries_;
    uint16_t count_ = 0;
    // The first entry of each bucket's chain.
    std::array<int, kBuckets> buckets_;
};

}  // namespace transcoder
