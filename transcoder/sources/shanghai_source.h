// What Shanghai's two sources share, which is all but their quote file: the CSI indexes, the treasury bonds
// before their issue, the bond valuations and the CDR list.
#pragma once

#include "transcoder/readers/csi_index_reader.h"
#include "transcoder/readers/national_debt.h"
#include "transcoder/readers/text_line_reader.h"
#include "transcoder/sources/file_source.h"

namespace transcoder {

class CShanghaiSource : public CFileSource {
protected:
    static constexpr Origin kQuoteFile{0, 1};
    static constexpr Origin kCsiFile{1, kCsiIndexMark};
    static constexpr Origin kPreIssueFile{2, 1};
    static constexpr Origin kReferenceFile{3, 1};

    // Tells the market whether there are pre-issue bonds: it makes its categories before it starts a source.
    CShanghaiSource(MarketHost& host, const char* threadName);

    void ReadSettings() override;
    void LoadSideFiles() override;

private:
    void FindPreIssueFile();
    void StoreCsiIndexes();
    void StorePreIssueBonds();
    void TakeValuations();

    WatchedFile<CCsiIndexReader> csi_{"[上海库]中证指数行情文件[%s]打开错误,代码[%d]"};
    WatchedFile<CNationalDebt> preIssue_{"[上海库]打开国债预发行文件[%s]错误,代码[%d]"};
    WatchedFile<CTextLineReader> valuations_{"[上海库]打开债券估值信息文件[%s]错误,代码[%d]"};
};

}  // namespace transcoder
