// Shenzhen's quotes from the exchange's tables SJSHQ and SJSXX, and where they are configured those of the
// B-to-H shares and the open funds.
#pragma once

#include "transcoder/sources/file_source.h"
#include "transcoder/sources/shenzhen_files.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace transcoder {

class CClientSjs final : public CFileSource {
public:
    explicit CClientSjs(MarketHost& host) : CFileSource(host, kShenzhen, "SzSjs") {}
    ~CClientSjs() override { End(); }

    std::vector<std::string> GetFlofCodes() const override;

private:
    static constexpr Origin kQuoteFile{0, kShenzhenQuoteMark};
    static constexpr Origin kInformationFile{0, kShenzhenInfoMark};
    static constexpr Origin kOpenFundFile{1, kOpenFundMark};
    static constexpr Origin kBtohFiles{2, kBtohMark};

    void ReadSettings() override;
    const FileWatch& QuoteFile() const override { return quoteFile_; }
    void LoadQuoteFile() override;

    void TakeValuations(const ShenzhenQuotes& quotes);
    void StoreInformation(const CRecordCursor& table, Origin origin);
    void StoreOpenFunds(const CRecordCursor& table, const std::string& path);
    void StoreBtohQuotes(const CRecordCursor& table);

    WatchedFile<CDbfFile> quoteFile_{kShenzhenFileNotOpened};
    VolumeRates btohRates_;
    bool hasSpecialTransfer_ = true;
};

}  // namespace transcoder
