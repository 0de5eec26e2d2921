// Shanghai's quotes from the MKTDT file. Bonds and repos come from a file of their own, which costs the
// others nothing, whatever happens to it. The reference-data file adds the products that aren't traded, such
// as subscriptions to new issues and the open funds.
#pragma once

#include "transcoder/market/day/categories.h"
#include "transcoder/readers/mktdt_reader.h"
#include "transcoder/readers/ref_data_reader.h"
#include "transcoder/sources/shanghai_source.h"

namespace transcoder {

class CClientMktdt final : public CShanghaiSource {
public:
    explicit CClientMktdt(MarketHost& host) : CShanghaiSource(host, "ShMktdt") {}
    ~CClientMktdt() override { End(); }

private:
    void ReadSettings() override;
    const FileWatch& QuoteFile() const override { return mktdt_; }
    void LoadQuoteFile() override;
    DayProgress FindProgress(const QuoteFileTime& quoteFile) const override;
    void StoreBonds(const CMktdtReader& file);
    bool ListLate() override;
    void KeepList(const CMktdtReader& file, const CategoryTable& categories) const;
    void StoreReferenceData(const CRefDataReader& products);

    WatchedQuotes<CMktdtReader> mktdt_{"[上海库]打开MKTDT文件[%s]错误,代码[%d]"};
    // Empty without such a file.
    std::string bondPath_;
    // Of today's; no time before it has come.
    QuoteFileTime bondTime_;
    bool hasBonds_ = false;
    // The market opens before they have come.
    bool areBondsLate_ = false;
};

}  // namespace transcoder
