// "l2mdx.lock" of a market, as one transcoder has it open: with the market's lock, and a row of its own in
// which the others read what it says. Who can't get its lock again with the same handle has lost it. For the
// market's thread.
#pragma once

#include "common/datatree/market_lock.h"
#include "platform/files.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

class LockFile {
public:
    // The file that is there now, or a new one. Our locks are gone with one that isn't there any more.
    Result Open(const platform::Path& path);
    void Close();

    // Refused with kWouldBlock while another one has it. To be asked again and again: it is free as long as
    // it is ours.
    Result LockMarket();
    void UnlockMarket() { file_.UnlockRange(offsetof(common::MarketLockFile, holder), 1); }
    // Puts another file in the place of one whose holder hangs, which that one sees when it wakes up.
    Result Replace();

    // Tells the others, if there is room for us; who has the market shows them that it is at work.
    Result Write(const common::MarketLockRow& row);

    Result Read(common::MarketLockFile& content) const { return ReadFrom(path_, content); }
    static Result ReadFrom(const platform::Path& path, common::MarketLockFile& content);
    // Both are kWouldBlock when another one has locked it; any other failure leaves that open.
    Result AskMarket() const { return file_.AskRange(offsetof(common::MarketLockFile, holder), 1); }
    Result AskRow(int row) const;

private:
    bool IsInPlace() const;
    Result FindRow(const common::MarketLockRow& row);

    platform::Path path_;
    platform::File file_;
    // Ours; below 0 for none.
    int row_ = -1;
};

}  // namespace transcoder
