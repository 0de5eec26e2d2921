// Shenzhen's quotes from the exchange's tables SJSHQ and SJSXXN, or the older SJSXX, and where they are
// configured those of the B-to-H shares and the open funds.
#pragma once

#include "transcoder/readers/dbf_reader.h"
#include "transcoder/sources/file_source.h"
#include "transcoder/sources/shenzhen_files.h"

namespace transcoder {

class ShenzhenQuotes;

class CClientSjs final : public CFileSource {
public:
    explicit CClientSjs(MarketHost& host) : CFileSource(host, kShenzhen, "SzSjs") {}
    ~CClientSjs() override { End(); }

    std::vector<std::string> GetFlofCodes() const override;

private:
    void ReadSettings() override;
    const FileWatch& QuoteFile() const override { return quoteFile_; }
    void LoadQuoteFile() override;

    void TakeInformation(const CDbfReader& table);
    void TakeBondTerms(const CRecordCursor& table);
    void TakeValuations(const ShenzhenQuotes& quotes);

    WatchedQuotes<CDbfFile> quoteFile_{kShenzhenFileNotOpened};
    bool hasSpecialTransfer_ = true;
    // The table is still that of another day, or only a part.
    bool isInformationLate_ = false;
};

}  // namespace transcoder
