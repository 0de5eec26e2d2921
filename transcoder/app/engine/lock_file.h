// "l2mdx.lock" of a market, as one transcoder has it open: with the market's lock, and a row of its own in
// which the others read what it says. A lock is ours as long as the same handle gets it again. For the
// market's thread.
#pragma once

#include "common/datatree/market_lock.h"
#include "platform/files.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

class LockFile {
public:
    // The file that is there now, or a new one. Our locks are gone with one that isn't there any more.
    Result Open(const std::string& path);
    void Close();

    // Refused with kWouldBlock while another one has it. To be asked again and again.
    Result LockMarket();
    void UnlockMarket() { file_.UnlockRange(common::kMarketLockHolder, 1); }
    // Notes who has just taken the market; and whether nobody has since.
    Result NoteTaker(const common::MarketLockRow& row) {
        return file_.WriteAt(common::kMarketLockTaker, common::RecordBytes(row));
    }
    Result AskTaker(const common::MarketLockRow& row) const;
    // Puts another file in the place of one whose holder hangs, which that one sees when it wakes up.
    Result Replace();

    // Tells the others, if there is room for us.
    Result Write(const common::MarketLockRow& row);

    // Of all.
    Result Read(common::MarketLockRows& rows) const { return ReadFrom(path_, rows); }
    static Result ReadFrom(const platform::Path& path, common::MarketLockRows& rows);
    // Both are kWouldBlock when another one has locked it; any other failure leaves that open.
    Result AskMarket() const { return file_.AskRange(common::kMarketLockHolder, 1); }
    Result AskRow(int row) const;

private:
    // kWouldBlock when another file has taken the place of ours.
    Result AskPlace() const;
    Result FindRow(const common::MarketLockRow& row);
    Result WriteAndLock(int number, const common::MarketLockRow& row);

    platform::Path path_;
    platform::File file_;
    // Ours; below 0 for none.
    int row_ = -1;
};

}  // namespace transcoder
