#include "terminal/info/login/name_login.h"

#include <utility>

#include "common/packed_date.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/info/login/login_screen.h"

namespace terminal {
namespace {

constexpr int kTop = 122;
constexpr int kBottom = 350;
constexpr int kTitleTop = kTop + 22;
constexpr int kAdviceTops[] = {kTop + 52, kTop + 102};
constexpr int kMessageTop = kTop + 170;
constexpr int kLabelLeft = kLoginLeft + 10;
constexpr int kFieldColour = platform::kRed;
constexpr Point kTextInField{6, 3};
constexpr size_t kFieldLength = 8;

struct Field {
    const char* label;
    Rect box;
    bool isMasked;
};
constexpr Field kNameField{"用户名：", {kLoginLeft + 106, kTop + 68, kLoginLeft + 298, kTop + 98}, false};
constexpr Field kPasswordField{
    "密  码：", {kLoginLeft + 106, kTop + 118, kLoginLeft + 298, kTop + 148}, true};

bool IsMaintenance(const Session& session) {
    const auto& code = session.switches.maintenanceCode;
    uint16_t year = 0, month = 0, day = 0;
    return code && common::SplitDate(session.today, year, month, day) &&
           session.site.IsMaintenanceCode(*code, {year, month, day});
}

class NameLogin {
public:
    explicit NameLogin(Terminal& terminal)
        : terminal_(terminal),
          box_(terminal, kTop, kBottom, kMessageTop),
          asksPassword_(!IsMaintenance(terminal.session)) {}

    // Nothing after a refusal.
    std::optional<LoginResult> Try(const std::string& presetName);

private:
    std::optional<LoginResult> TryPassword(User user);
    void DrawForm();
    void DrawField(const Field& field, const std::string& text, std::string_view cursor = {});
    // Nothing for Esc.
    std::optional<std::string> ReadLoginField(const Field& field);
    void AdvisePassword();

    Terminal& terminal_;
    LoginBox box_;
    const bool asksPassword_;
};

std::optional<LoginResult> NameLogin::Try(const std::string& presetName) {
    DrawForm();
    DrawField(kNameField, presetName);
    const auto name = presetName.empty() ? ReadLoginField(kNameField) : presetName;
    if (!name) return LoginResult::kEscaped;

    const auto list = ReadUserList(terminal_.session.site);
    if (!list) return LoginResult::kUnreadable;
    const auto user = LookUpUser(box_, *list, *name, LoginMode::kRegistered);
    return user ? TryPassword(*user) : std::nullopt;
}

std::optional<LoginResult> NameLogin::TryPassword(User user) {
    const auto password = asksPassword_ ? ReadLoginField(kPasswordField) : std::string();
    if (!password) return LoginResult::kEscaped;
    if (!ReadUserFile(user)) return LoginResult::kUnreadable;
    if (!HasOwnRecord(user) || (asksPassword_ && *password != TextIn(user.record.password))) {
        box_.Refuse("您输入的密码不正确！");
        return {};
    }

    MakeUserDirs(user);
    if (asksPassword_ && password->empty()) AdvisePassword();
    terminal_.session.user = user;
    return LoginResult::kLoggedIn;
}

void NameLogin::DrawForm() {
    box_.DrawCentred(kTitleTop, "请输入用户名和密码", Font::k24, platform::kYellow);
    for (const Field& field : {kNameField, kPasswordField}) {
        box_.Draw({kLabelLeft, field.box.top + kTextInField.y}, field.label, Font::k24, platform::kWhite);
        DrawField(field, "");
    }
    box_.ShowMessage("按Esc键系统将使用网卡号代替用户名", "注意:网卡号方式不能保护您的个人信息",
                     platform::kLightCyan);
}

void NameLogin::DrawField(const Field& field, const std::string& text, std::string_view cursor) {
    std::string shown = field.isMasked ? std::string(text.size(), '*') : text;
    terminal_.paint.Fill(field.box, kFieldColour);
    terminal_.paint.DrawFontText({field.box.left + kTextInField.x, field.box.top + kTextInField.y},
                                 shown.append(cursor), Font::k24, platform::kWhite, kFieldColour);
}

std::optional<std::string> NameLogin::ReadLoginField(const Field& field) {
    std::string text;
    while (text.size() < kFieldLength) {
        DrawField(field, text, "_");
        const platform::Key key = box_.WaitKey();
        if (key == platform::kEsc) return {};
        if (key == platform::kEnter) break;
        if (key == platform::kBackspace && !text.empty()) text.pop_back();
        if (IsLoginCharacter(platform::CharOf(key))) text += platform::CharOf(key);
    }
    DrawField(field, text);
    return text;
}

void NameLogin::AdvisePassword() {
    box_.Clear();
    box_.DrawCentred(kAdviceTops[0], "您尚未设置用户密码！", Font::k24, platform::kYellow);
    box_.DrawCentred(kAdviceTops[1], "请系统管理员设置密码", Font::k24, platform::kYellow);
    box_.ShowMessage("按任意键返回", "", platform::kWhite);
    box_.WaitKey();
}

}  // namespace

LoginResult RunLoginScreen(Terminal& terminal, std::string presetName) {
    if (IsMissing(RootPath(kRegisteredUsersFolder)) && IsMissing(RootPath(kNodeUsersFolder)))
        return LoginResult::kNoUsers;

    NameLogin login(terminal);
    while (true)
        if (const auto result = login.Try(std::exchange(presetName, {}))) return *result;
}

}  // namespace terminal
