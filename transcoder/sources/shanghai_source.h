// What Shanghai's two sources share, which is most of their side files: the CSI indexes, the treasury bonds
// before their issue, the bonds' interest and valuations, and the CDR list.
#pragma once

#include "transcoder/readers/csi_index_reader.h"
#include "transcoder/readers/national_debt.h"
#include "transcoder/readers/text_line_reader.h"
#include "transcoder/sources/file_source.h"

namespace transcoder {

// The exchange counts bonds and repos in lots of 1,000 yuan of face value, the market in 100 yuan.
constexpr int kShanghaiBondLot = 10;

class CShanghaiSource : public CFileSource {
protected:
    static constexpr FileSecurities::Origin kQuoteFile{0, 1};
    static constexpr FileSecurities::Origin kBondFile{1, 1};
    static constexpr FileSecurities::Origin kCsiFile{2, kCsiIndexMark};
    static constexpr FileSecurities::Origin kPreIssueFile{3, 1};
    static constexpr FileSecurities::Origin kReferenceFile{4, 1};

    // Tells the market whether there are pre-issue bonds: it makes its categories before it starts a source.
    CShanghaiSource(MarketHost& host, const char* threadName);

    void ReadSettings() override;

private:
    void AddPreIssueFile();
    void StoreCsiIndexes(const CCsiIndexReader& table);
    void StorePreIssueBonds(const CNationalDebt& table);
    void TakeValuations(const CTextLineReader& table);
};

}  // namespace transcoder
