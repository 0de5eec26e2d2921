/*
 * Keeps a hash index from codes to positions: buckets_ holds the first position of each chain and
 * the entries link to the next. Init must come before SetCode, and it discards all codes set
 * earlier. One lock covers chains, count and entries, so a lookup sees an index either before or
 * after a change.
 */
#include "transcoder/base/code_search.h"

#include <new>
#include <utility>

#include "common/bytes.h"
#include "transcoder/base/log.h"

namespace transcoder {

void CCodeQuickSearch::Init(uint16_t count) {
    // The entries stay uninitialised, which is fine because a chain reaches an entry only after
    // SetCode has filled it.
    std::unique_ptr<Entry[]> entries(new (std::nothrow) Entry[count]);
    if (!entries) {
        WriteLog(kLogError, "名称代码快速搜索,初始化失败[无可用内存]");
        count = 0;
    }
    Replace(std::move(entries), count);
}

void CCodeQuickSearch::Replace(std::unique_ptr<Entry[]> entries, uint16_t count) {
    std::lock_guard lock(lock_);
    // The old array leaves with the parameter and is freed after the lock is released.
    entries_.swap(entries);
    count_ = count;
    buckets_.fill(kEnd);
}

void CCodeQuickSearch::SetCode(uint16_t position, std::string_view code) {
    std::unique_lock lock(lock_);
    if (position >= count_) {
        // Released first, so that lookups don't wait for the log to be written.
        lock.unlock();
        WriteLogFormat(kLogError, "名称代码快速搜索,设置对照失败[序号有误%d]", position);
        return;
    }
    Entry& entry = entries_[position];
    entry.code = CodeOf(code);
    // The position becomes the head of its chain, so of two positions with the same code the later
    // one is found. Setting a position again can link it to itself.
    entry.next = std::exchange(buckets_[BucketOf(entry.code)], position);
}

int CCodeQuickSearch::Find(std::string_view code) const {
    const Code wanted = CodeOf(code);
    const size_t bucket = BucketOf(wanted);
    std::lock_guard lock(lock_);
    int steps = 0;
    for (int position = buckets_[bucket]; position != kEnd; position = entries_[position].next) {
        if (entries_[position].code == wanted) return position;
        // A sound chain has at most count_ entries; more steps mean a loop, which would otherwise
        // never end with the lock held.
        if (++steps > count_) return kDamaged;
    }
    return kNotFound;
}

CCodeQuickSearch::Code CCodeQuickSearch::CodeOf(std::string_view text) {
    Code code{};
    // Shorter codes stay padded with zero bytes, so "60000" and "600000" differ.
    common::FieldText(text).copy(code.data(), code.size());
    return code;
}

// Spreads the codes of a market, which differ mostly in their last three digits.
size_t CCodeQuickSearch::BucketOf(const Code& code) {
    // "600000" gives 54 + 48 + 48 + 4800 + 480 + 48 = 5478, hence bucket 478, and so does
    // "510000".
    return (code[0] + code[1] + code[2] + 100 * code[3] + 10 * code[4] + code[5]) % kBuckets;
}

}  // namespace transcoder
