// "l2mdx.lock" of a market, as one transcoder has it open: with the market's lock, and a row of its own in
// which the others read what it says. Each lock is asked for once and kept until the file is closed, since a
// file server may take away what is asked for again; no other handle of this program may write the file then.
// For the market's thread.
#pragma once

#include "common/datatree/market_lock.h"
#include "platform/files.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

class LockFile {
public:
    // The file that is there now, or a new one, unless it is open already.
    Result Open(const std::string& path);
    // The same in the place of one that is open and that the server has forgotten, or another file has taken
    // its name. While no other can be had, it stays open, with its locks.
    Result OpenAnew(const std::string& path);
    void Close();
    bool IsOpen() const { return file_.IsOpen(); }

    // Refused with kWouldBlock while another one has it.
    Result LockMarket();
    void UnlockMarket();

    // Notes who has just taken the market.
    Result NoteTaker(const common::MarketLockRow& row);
    // The same for a market whose lock is left to a holder that hangs, which sees it when it wakes up.
    // Refused with kWouldBlock when another one was quicker.
    Result GetPast(const common::MarketLockRow& row);
    // Tells the others, if there is room for us.
    Result Write(const common::MarketLockRow& row);

    // What others have written by now. A file that has gone tells nothing.
    Result Read();
    // All are of the latest Read. In place is the file that is open here, unless it has gone or another one
    // has taken its name.
    Result GetReadResult() const { return readResult_; }
    const common::MarketLockTable& Table() const { return table_; }
    bool IsInPlace() const { return isInPlace_; }
    bool IsGone() const { return isGone_; }
    static Result ReadTable(platform::File& file, common::MarketLockTable& table);

    // Of the others. Both are kWouldBlock when one has locked it; any other failure leaves that open.
    Result AskMarket() const { return file_.AskRange(common::kMarketLockHolder, 1); }
    Result AskRow(int row) const;
    bool IsOurs(int row) const { return row == row_; }

private:
    Result OpenOrMake();
    void MakeFolder() const;
    Result SetAside() const;
    Result WriteThrough(int64_t offset, const common::MarketLockRow& row);
    Result FindRow(const common::MarketLockRow& row);
    Result ReadPresent();

    platform::Path path_;
    platform::File file_;
    bool hasMarket_ = false;
    // Ours; below 0 for none.
    int row_ = -1;
    Result readResult_ = common::kSuccess;
    common::MarketLockTable table_;
    bool isInPlace_ = false;
    bool isGone_ = false;
};

}  // namespace transcoder
