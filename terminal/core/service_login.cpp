#include "terminal/core/service_login.h"

#include "platform/clock.h"
#include "terminal/core/base/fields.h"

namespace terminal {
namespace {

constexpr int kQuestionSeconds = 10;
constexpr int kQuestionRow = 414;

// Whether the link is kept.
bool LogInAtService(Session& session, bool hasAccount) {
    const User& user = session.user;
    DataService& service = *session.service;
    if (!hasAccount) {
        const std::string& account = session.site.anonymousAccount;
        return service.Login(account, account) == DataService::kAcceptedWithoutRights;
    }
    const uint16_t result = service.Login(user.name, user.mode == LoginMode::kRegistered
                                                         ? std::string(TextIn(user.record.password))
                                                         : session.site.nodePassword);
    if (result == DataService::kAcceptedWithoutRights) return session.switches.turbo;
    session.level2Rights[kShanghai] = result & 1;
    session.level2Rights[kShenzhen] = result & 2;
    return result != DataService::kRefused;
}

void FrameFormat(Painter& paint, DisplayFormat format, Ink ink) {
    paint.Outline(format == DisplayFormat::kLevel2 ? Rect{258, 412, 417, 438} : Rect{426, 412, 585, 438},
                  ink);
}

DisplayFormat AskForFormat(Terminal& terminal) {
    Painter& paint = terminal.paint;
    DisplayFormat framed = DisplayFormat::kLevel2;
    const uint64_t start = platform::TickMillis();
    for (int passed = 0; passed < kQuestionSeconds * 1000;
         passed = static_cast<int>(platform::TickMillis() - start)) {
        paint.DrawFontText({104, kQuestionRow}, common::Format("%2d", kQuestionSeconds - passed / 1000),
                           Font::k24, platform::kLightRed);
        FrameFormat(paint, framed, platform::kLightRed);
        const Key key = terminal.screen.WaitKey(1000 - passed % 1000);
        if (platform::CharOf(key) == '1') return DisplayFormat::kLevel2;
        if (platform::CharOf(key) == '2') return DisplayFormat::kLevel1;
        if (key == platform::kEnter) break;
        if (key == platform::kLeft || key == platform::kRight) {
            FrameFormat(paint, framed, Colour::kBackground);
            framed = framed == DisplayFormat::kLevel2 ? DisplayFormat::kLevel1 : DisplayFormat::kLevel2;
        }
    }
    return framed;
}

}  // namespace

void ConnectDataService(Session& session) {
    const bool hasAccount =
        session.user.mode == LoginMode::kNetNode || session.user.mode == LoginMode::kRegistered;
    if (!hasAccount && !session.switches.turbo) return;
    const auto gateway = ReadGatewayAddress();
    if (!gateway) return;
    if (session.service->Connect(*gateway)) {
        if (LogInAtService(session, hasAccount))
            session.isTurbo = session.switches.turbo;
        else
            session.service->Disconnect();
    }
    session.isLevel2Refused = hasAccount && !session.HasAnyLevel2();
}

void ChooseDisplayFormat(Terminal& terminal) {
    DisplayFormat& format = terminal.session.switches.displayFormat;
    if (!terminal.session.HasAnyLevel2() || format != DisplayFormat::kNotChosen) return;
    terminal.paint.ClearRect({56, kQuestionRow, 638, 437});
    terminal.paint.ClearRect({10, 462, 186, 477});
    terminal.paint.DrawFontText({56, kQuestionRow}, "时间  秒 请选择：1.默认L-2画面 2.默认L-1画面", Font::k24,
                                platform::kYellow);
    format = AskForFormat(terminal);
}

}  // namespace terminal
