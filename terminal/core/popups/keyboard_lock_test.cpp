#include "terminal/core/base/fields.h"
#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

class KeyboardLockTest : public PopupTest {
protected:
    // With "\b" for Backspace and "\n" for Enter.
    void Type(std::string_view text) {
        for (const char character : text)
            Press(character == '\b'   ? platform::kBackspace
                  : character == '\n' ? platform::kEnter
                                      : platform::KeyOfChar(character));
    }
    std::string Prompt() { return screen.Text({189, 238, 451, 261}); }
};

TEST_F(KeyboardLockTest, OpensOnlyForTheWholePassword) {
    const struct {
        const char* password;
        const char* typed;
        bool opens;
    } cases[] = {
        {"Abc1", "Abc1\n", true},          {"Abc1", "Abc1", false},          {"Abc1", "Abc\n", false},
        {"Abc1", "Abc12\n", false},        {"Abc1", "abc1\n", false},        {"Abc1", "\n", false},
        {"Abc1", "Ab\nc1\n", false},       {"Abc1", "x\nAbc1\n", true},      {"Abc1", "\bAx\bb c?1\n", true},
        {"12345678", "123456789\n", true}, {"12345678", "1234567\n", false}, {"", "\n", true}};
    for (const auto& each : cases) {
        SetText(session.user.record.password, each.password);
        terminal.lock.Lock();
        EXPECT_EQ(Press(platform::kEsc), kNoKey);
        Type(each.typed);
        EXPECT_EQ(terminal.lock.IsLocked(), !each.opens) << each.typed;
        EXPECT_EQ(ShowsOnlyThePage(), each.opens) << each.typed;
    }
}

TEST_F(KeyboardLockTest, ShowsAStarForEachCharacter) {
    terminal.lock.Lock();
    EXPECT_EQ(screen.Text(), "系统键盘已被锁定!\n输入密码解锁:_");
    Type("abcdefghi");
    EXPECT_EQ(Prompt(), "输入密码解锁:********");
    Type("\b\b");
    EXPECT_EQ(Prompt(), "输入密码解锁:******_");
    Type("\n");
    EXPECT_EQ(Prompt(), "输入密码解锁:_");
}

}  // namespace
}  // namespace terminal
