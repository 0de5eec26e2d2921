#include "terminal/core/menus/list_dialogs.h"

#include "common/text.h"
#include "terminal/core/base/dates.h"
#include "terminal/core/tables/ex_rights.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

constexpr ChoiceBox::Layout kSaveLayout{
    .box = {202, 152, 438, 288}, .frame = {238, 173, 307, 192}, .text = {240, 175}, .columnWidth = 94};
constexpr ChoiceBox::Layout kExRightsLayout{.box = {152, 142, 452, 298},
                                            .frame = {162, 163, 300, 182},
                                            .text = {163, 165},
                                            .columnWidth = 142,
                                            .rightGoesOn = true};

// The user's main list isn't given up for a whole other one.
constexpr int kProtectedList = 0;
constexpr int kFirstListCommand = 61;
constexpr int kFailureY = 188;
constexpr size_t kMostIntervals = 10;

}  // namespace

std::string_view FailureText(ListChange change) {
    switch (change) {
        case ListChange::kNotSaved:
            return "未能存盘,仅本次有效";
        case ListChange::kFull:
            return "该自选股已满,未能存入";
        case ListChange::kRefused:
            return "未能存入";
        default:
            return {};
    }
}

SaveToCustomListDialog::SaveToCustomListDialog(Terminal& terminal)
    : terminal_(terminal), box_(terminal, Dialog::kSaveToList, kSaveLayout) {}

void SaveToCustomListDialog::Open(Subject subject) {
    const bool isList = subject == Subject::kList;
    subject_ = subject;
    place_ = terminal_.context;
    name_ = isList ? terminal_.lists.GetListTitle(place_.list) : terminal_.tables.QuoteOf(place_.stock).name;
    isDone_ = false;

    box_.Open();
    box_.DrawText({256, 153}, "将");
    box_.DrawText({272, 153}, name_, kRed);
    box_.DrawText({336, 153}, "保存到");
    box_.DrawText({278, 272}, "Enter保存/ESC取消");
    for (int list = 0; list < kSelfSelectedLists; ++list)
        box_.DrawItem(list, terminal_.customLists.List(kSelfSelectedKind, list).name,
                      isList && list == kProtectedList ? kDarkGrey : kBlue);
    box_.Select(isList ? kSelfSelectedLists - 1 : 0);
}

void SaveToCustomListDialog::Run() {
    const Key key = box_.TakeKey();
    if (key == kNoKey) return;
    if (key == kEsc || isDone_) return Close();
    if (key != kEnter) return box_.Move(key, kSelfSelectedLists);
    if (subject_ == Subject::kStock || box_.Selected() != kProtectedList) Save();
}

void SaveToCustomListDialog::Save() {
    const int list = box_.Selected();
    CustomLists& lists = terminal_.customLists;
    const std::string_view failure =
        FailureText(subject_ == Subject::kStock
                        ? lists.AddToCustomList(place_.stock, list)
                        : lists.ReplaceCustomList(terminal_.lists.BuildStockList(place_.list), list));
    isDone_ = true;

    box_.Open();
    if (failure.empty())
        DrawConfirmation(list);
    else
        box_.DrawText(Centred(kFailureY, failure, Font::k16), failure, kRed);
    box_.DrawText({272, 240}, "按任意键返回");
}

void SaveToCustomListDialog::DrawConfirmation(int list) {
    const std::string& listName = terminal_.customLists.List(kSelfSelectedKind, list).name;
    box_.DrawText({220, 175}, "已将");
    box_.DrawText({256, 175}, name_, kRed);
    box_.DrawText({324, 175}, "存入");
    box_.DrawText({356, 175}, listName, kBlue);
    box_.DrawText({232, 200}, "您可用");
    box_.DrawText({284, 200}, common::Format("%03d", kFirstListCommand + list), kRed);
    box_.DrawText({312, 200}, "查看");
    box_.DrawText({344, 200}, listName, kBlue);
}

ExRightsChooser::ExRightsChooser(Terminal& terminal)
    : terminal_(terminal), box_(terminal, Dialog::kExRightsPoint, kExRightsLayout) {}

void ExRightsChooser::Open() {
    const StockRef stock = terminal_.context.stock;
    const auto events = ReadExRightsRecords(terminal_.tables, stock, ExRightsFilter::kEffective);
    starts_.clear();
    for (auto event = events.rbegin(); event != events.rend() && starts_.size() < kMostIntervals; ++event)
        starts_.push_back(event->date);

    box_.Open();
    box_.DrawText({240, 143}, "请选择复权点所在区间");
    box_.DrawText({308, 282}, "Enter选择/ESC取消");
    if (starts_.empty()) return box_.DrawText({236, 214}, "该股票无权息资料!", kRed);
    int32_t end = terminal_.tables.Market(stock.market).date;
    for (int i = 0; i < std::ssize(starts_); ++i) {
        box_.DrawItem(i, common::Format("%8d-%8d", end, starts_[i]));
        end = DaysBack(starts_[i], 1);
    }
    box_.Select(0);
}

ExRightsPoint ExRightsChooser::ChooseExRightsPoint() {
    const Key key = box_.TakeKey();
    if (key == kEnter || key == kEsc) Close();
    if (key == kEnter && !starts_.empty()) return {PickState::kChosen, starts_[box_.Selected()]};
    if (!IsOpen()) return {PickState::kCancelled};
    box_.Move(key, static_cast<int>(starts_.size()));
    return {};
}

}  // namespace terminal
