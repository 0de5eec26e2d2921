#include "common/text.h"
#include "terminal/main_app.h"

int main(int count, char** arguments) {
    std::vector<std::string> texts;
    for (int i = 1; i < count; ++i) texts.push_back(common::FromUtf8(arguments[i]));
    return terminal::TerminalMain(texts);
}
