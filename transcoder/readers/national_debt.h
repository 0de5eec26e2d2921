// The Shanghai exchange's file of treasury bonds that trade before their issue: a HEADER line, an MD101 line
// of the fields S0 to S31 for each bond, a TRAILER line with a check sum. There are as many records as the
// header announces: a refused line, which is logged once, leaves a blank one at the table's end.
#pragma once

#include "transcoder/readers/record_cursor.h"

namespace transcoder {

// With their places in a record. Numbers are held as their texts, so a volume may exceed 32 bits.
const std::vector<FieldLayout>& PreIssueFields();

class CNationalDebt : public CRecordCursor {
public:
    CNationalDebt() { Reset(); }

    // 1, by Reload also kNothingNew, or 0 for every failure. A load leaves the cursor behind the last line
    // accepted.
    Result Open(std::string_view path);
    Result Reload();
    // Why the latest load failed; empty after a good one.
    const std::string& GetFailure() const { return failure_; }
    // Drops the records; the path stays for Reload.
    void Reset();
    void Close();

    // The fields are known without a file; -1 for any other name.
    int FindField(std::string_view name) const override;
    bool HasRecords() const { return GetRecordCount() > 0; }
    int GetFileDate() const { return GetDate(); }

private:
    Result Load(const platform::Path& path, Table& loaded) override;
    // Gives the reason why the file is refused, or an empty one.
    std::string Parse(Table& loaded);
    void TellRefusedLines(bool hasAny);
    Result FinishLoad(Result result);

    std::string failure_;
    bool hasToldLines_ = false;
    // By the latest load.
    int acceptedLines_ = 0;
};

}  // namespace transcoder
