#include "terminal/core/menus/dispatcher.h"

#include <algorithm>
#include <utility>

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

// In the place of a screen that the program doesn't have.
class MissingScreen : public Page {
public:
    MissingScreen(Terminal& terminal, std::string title) : terminal_(terminal), title_(std::move(title)) {}

    void Enter(Entry) override {}
    void Draw(Due due) override {
        constexpr int kTitleY = 16;
        constexpr int kTextY = 200;
        if (due != Due::kAll) return;
        const std::string item = MenuTitle(terminal_, terminal_.context.code);
        DrawCentred(kTitleY, item.empty() ? title_ : item, Colour::kTitle);
        DrawCentred(kTextY, "本系统无此画面，按Esc键返回", Colour::kText);
    }
    // It may have been a detour.
    void Leave() override { TakeReturnSlot(terminal_); }

private:
    void DrawCentred(int y, std::string_view text, Colour colour) {
        terminal_.paint.DrawFontText(Centred(y, text, Font::k24), text, Font::k24, colour);
    }

    Terminal& terminal_;
    const std::string title_;
};

}  // namespace

Dispatcher::Dispatcher(Terminal& terminal)
    : terminal_(terminal),
      menus_(terminal),
      listSelector_(terminal, [this](const Selection& selection) { TakeSelection(selection); }),
      stockPicker_(terminal, [this] { EnterNext(); }) {}

void Dispatcher::SetScreens(std::vector<ScreenEntry> screens) {
    way_.clear();
    pages_.clear();
    screens_ = std::move(screens);
    // The page that was shown has gone.
    if (!terminal_.context.move) terminal_.context.move = Entry::kDirect;
}

void Dispatcher::RunPage() {
    ScreenContext& context = terminal_.context;
    if (!context.move && context.key != kNoKey) HandleKey();
    while (context.move) ChangePage();
    Advance();

    const Due due = std::exchange(due_, Due::kChanges);
    if (due == Due::kAll) terminal_.paint.ClearWorkArea();
    way_.back()->Draw(due);
    terminal_.tables.EndPass();
}

void Dispatcher::HandleKey() {
    ScreenContext& context = terminal_.context;
    const bool entersCommand = context.key == platform::kEnter || FunctionKeyNumber(context.key) != 0;
    // A copy, since the page may clear it.
    std::string typed = context.typed;
    if (!way_.back()->TakeKey(context.key, typed)) {
        HandleCommonKeys(terminal_);
        typed = context.typed;
        if (!context.move && context.key != kNoKey) way_.back()->HandleKey(context.key, typed);
    }
    if (entersCommand) ClearTypedCommand(terminal_);
}

void Dispatcher::Advance() {
    const bool isFree = terminal_.popups.IsEmpty();
    if (turnTimer_.IsDueWhile(terminal_.context.turnsPages && isFree,
                              terminal_.settings.config.pageTurnSeconds))
        way_.back()->TurnPage();
    if (isFree)
        way_.back()->Advance();
    else
        terminal_.popups.Advance();
}

void Dispatcher::ChangePage() {
    const Entry entry = *std::exchange(terminal_.context.move, std::nullopt);
    // What the picker leads to is entered like any other.
    entry_ = entry == Entry::kMatches ? Entry::kDirect : entry;
    if (!way_.empty()) way_.back()->Leave();
    terminal_.popups.CloseAll();
    terminal_.context.turnsPages = false;
    way_ = terminal_.context.IsMenu() ? std::vector<Page*>{&menus_} : WayTo(FindEntry(), entry);
    due_ = Due::kAll;
    way_.back()->Enter(entry_);
}

// The last is the first to be shown.
std::vector<Page*> Dispatcher::WayTo(const ScreenEntry* screen, Entry entry) {
    std::vector<Page*> way{&PageOf(screen)};
    const Choice choice = screen && screen->make ? screen->choice : Choice();
    if (entry == Entry::kMatches || (entry == Entry::kMenus && choice.hasStock)) way.push_back(&stockPicker_);
    if (entry != Entry::kMenus || !choice.list) return way;
    if (const auto kind = choice.list(terminal_.context.code)) {
        listSelector_.SetKind(*kind);
        way.push_back(&listSelector_);
    } else {
        terminal_.context.list = kMainlandList;
    }
    return way;
}

const ScreenEntry* Dispatcher::FindEntry() {
    const auto id = FindScreen(terminal_);
    const auto entry = id ? std::ranges::find(screens_, *id, &ScreenEntry::id) : screens_.end();
    return entry == screens_.end() ? nullptr : &*entry;
}

Page& Dispatcher::PageOf(const ScreenEntry* screen) {
    std::unique_ptr<Page>& page = pages_[screen];
    if (!page && screen && screen->make) page = screen->make(terminal_);
    if (!page) page = std::make_unique<MissingScreen>(terminal_, screen ? screen->title : "");
    return *page;
}

void Dispatcher::EnterNext() {
    way_.pop_back();
    due_ = Due::kAll;
    way_.back()->Enter(entry_);
}

void Dispatcher::TakeSelection(const Selection& selection) {
    ScreenContext& context = terminal_.context;
    if (selection.index)
        context.stock = *selection.index;
    else if (selection.list != 0)
        context.list = selection.list;
    else
        context.item = selection.choice;
    EnterNext();
}

}  // namespace terminal
