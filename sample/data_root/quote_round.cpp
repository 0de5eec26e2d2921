#include "sample/data_root/quote_round.h"

#include <algorithm>

#include "sample/day/failure.h"

namespace sample {

namespace {

constexpr int64_t kRoundMillis = kStepSeconds * 1000;

}  // namespace

std::string QuoteForm::MakeFile(const MadeDay& day) const {
    std::string records;
    for (const size_t place : places) records += makeRecord(day, place);
    const std::string content = makeHead(day, places.size(), records.size()) + records;
    return content + makeEnd(content);
}

QuoteRound::QuoteRound(QuoteForm form, const MadeDay& day)
    : form_(std::move(form)), content_(form_.MakeFile(day)) {
    recordsLength_ = content_.size() - form_.makeHead(day, 0, 0).size() - form_.makeEnd("").size();
    WriteWhole(form_.path, content_);
    Require(file_.Open(form_.path, platform::Access::kWrite), form_.path);
}

void QuoteRound::GoOn(const MadeDay& day, int64_t millis) {
    rest_ = std::min(rest_ + millis * PartCount(), kRoundMillis * PartCount());
    for (; rest_ >= kRoundMillis; rest_ -= kRoundMillis) WriteNext(day);
}

void QuoteRound::WriteAll(const MadeDay& day) {
    content_ = form_.MakeFile(day);
    const size_t headLength = form_.makeHead(day, 0, 0).size();
    const common::Bytes all = common::BytesOf(content_);
    Require(file_.WriteAt(static_cast<int64_t>(headLength), all.subspan(headLength)), form_.path);
    Require(file_.WriteAt(0, all.first(headLength)), form_.path);
    part_ = 0;
    offset_ = 0;
}

std::string QuoteRound::MakeNext(const MadeDay& day) const {
    if (part_ == 0) return form_.makeHead(day, form_.places.size(), recordsLength_);
    if (part_ <= std::ssize(form_.places)) return form_.makeRecord(day, form_.places[part_ - 1]);
    return form_.makeEnd(std::string_view(content_).substr(0, offset_));
}

void QuoteRound::WriteNext(const MadeDay& day) {
    const std::string part = MakeNext(day);
    content_.replace(offset_, part.size(), part);
    Require(file_.WriteAt(static_cast<int64_t>(offset_), common::BytesOf(part)), form_.path);
    offset_ += part.size();
    if (++part_ < PartCount()) return;
    part_ = 0;
    offset_ = 0;
}

}  // namespace sample
