// make_terminal_settings image FILE
// make_terminal_settings text|help FILE TEXT
// The texts are kept in UTF-8, and the terminal reads GBK.
#include <algorithm>
#include <cstdio>

#include "common/text.h"
#include "platform/files.h"
#include "sample/terminal_settings/default_config.h"

namespace {

// The terminal wants a text of its own under each topic. Here a line "#ONE #TWO" gives one to several.
std::string SpellOutTopics(std::string_view help) {
    std::string spelled;
    while (!help.empty()) {
        const std::string_view topic = help.substr(0, std::min(help.find("\n#"), help.size() - 1) + 1);
        const std::string_view names = topic.substr(0, topic.find('\n'));
        for (const std::string_view name : common::Split(names, ' '))
            spelled.append(name).append(topic.substr(names.size()));
        help.remove_prefix(topic.size());
    }
    return spelled;
}

bool Succeeded(platform::Result result, const std::string& file) {
    if (platform::Failed(result))
        std::fprintf(stderr, "%s\n", common::ToUtf8(file + ": " + platform::ErrorText(result)).c_str());
    return !platform::Failed(result);
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view job = count > 1 ? arguments[1] : "";
    std::string content;
    if (job == "image" && count == 3) {
        content = sample::MakeDefaultImage();
    } else if ((job == "text" || job == "help") && count == 4) {
        const std::string source = common::FromUtf8(arguments[3]);
        if (!Succeeded(platform::ReadFile(source, content), source)) return 1;
        content = common::FromUtf8(job == "help" ? SpellOutTopics(content) : content);
    } else {
        std::fprintf(stderr, "usage: make_terminal_settings image FILE | text FILE TEXT | help FILE TEXT\n");
        return 2;
    }
    const std::string file = common::FromUtf8(arguments[2]);
    platform::CreateFolders(platform::FolderPart(file));
    return Succeeded(platform::ReplaceFile(file, content), file) ? 0 : 1;
}
