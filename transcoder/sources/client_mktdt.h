// Shanghai's quotes from the MKTDT file. Bonds and repos come from a file of their own, which costs the
// others nothing, whatever happens to it. The reference-data file adds the products that aren't traded, such
// as subscriptions to new issues and the open funds.
#pragma once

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
    QuoteFileTime ToldUntil(const QuoteFileTime& quoteFile) const override;
    void StoreBonds(const CMktdtReader& file);
    void StoreReferenceData(const CRefDataReader& products);

    WatchedFile<CMktdtReader> mktdt_{"[上海库]打开MKTDT文件[%s]错误,代码[%d]"};
    // Of today's file of the bonds; no time before it has come.
    QuoteFileTime bondTime_;
};

}  // namespace transcoder
