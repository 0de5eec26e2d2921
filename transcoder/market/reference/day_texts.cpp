#include "transcoder/market/reference/day_texts.h"

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/files/file_failures.h"
#include "transcoder/market/reference/key_index.h"

namespace transcoder {

namespace {

constexpr int kPatienceMillis = 2000;
constexpr int kRestMillis = 1000;
constexpr int kRetryMillis = 10 * common::kMinuteMillis;

std::string ReadFolder(const char* key, const char* usual) {
    return ReadSetting(".\\netdrv.ini", "Path", key, usual);
}

// Empty without a folder.
std::string PathIn(const std::string& folder, const std::string& name) {
    return folder.empty() ? "" : folder + "\\" + name;
}

}  // namespace

void DayTextReader::Read(int date) {
    askedDate_ = date;
    if (thread_.IsEmpty()) {
        requests_.Open();
        thread_.Start(common::Format("DayTexts%d", market_ + 1), [this] { Run(); });
    }
    const auto look = [this] {
        Look();
        return 1;
    };
    requests_.Ask(look, kPatienceMillis);
}

std::shared_ptr<const DayTexts> DayTextReader::Get(int date) const {
    static const auto kNone = std::make_shared<const DayTexts>();
    std::shared_ptr<const DayTexts> texts = texts_.Get();
    return texts && texts->date == date ? texts : kNone;
}

void DayTextReader::Run() {
    while (!platform::StopRequested()) {
        thread_.CheckPoint();
        requests_.Serve();
        Look();
        requests_.Await(kRestMillis);
    }
    requests_.Close();
}

void DayTextReader::Look() {
    if (const int date = askedDate_.exchange(0)) {
        if (Get(date)->date != date) {
            const auto texts = std::make_shared<DayTexts>();
            texts->date = date;
            texts_.Publish(texts);
        }
        left_ = StepsOf(date);
        dueAt_ = 0;
    }
    if (platform::PacedMillis() < dueAt_) return;
    std::erase_if(left_, [this](const Step& step) { return Take(step); });
    dueAt_ = platform::PacedMillis() + kRetryMillis;
}

std::vector<DayTextReader::Step> DayTextReader::StepsOf(int date) {
    const auto take = [this](const std::string& path, const char* missing, auto text) {
        return [=, this](DayTexts& texts) { return ReadText(path, missing, texts.*text); };
    };
    std::vector<Step> steps;
    if (market_ == kShanghai) {
        steps.push_back(
            take(PathIn(ReadFolder("ShDBPPath", ".."), common::Format("dbp%04d.txt", date % 10000)),
                 "[上海市场]担保品文件[%s]不存在", &DayTexts::collateral));
        steps.push_back(take(KeyIndexPath(dataRoot_, date), "[上海]市场处理重点指数时原始文件[%s]不存在",
                             &DayTexts::keyIndexes));
    }
    steps.push_back(take(PathIn(ReadFolder("JWGZLX_PATH", ""), "gzlx.txt"), nullptr, &DayTexts::bondPage));
    steps.push_back([this](DayTexts& texts) { return ReadEtfLists(texts); });
    return steps;
}

bool DayTextReader::Take(const Step& step) {
    thread_.CheckPoint();
    // After a hang there may be another day.
    if (askedDate_ != 0 || platform::StopRequested()) return false;
    DayTexts texts = *texts_;
    const bool isDone = step(texts);
    if (texts != *texts_) texts_.Publish(std::make_shared<const DayTexts>(std::move(texts)));
    return isDone;
}

bool DayTextReader::ReadText(const std::string& path, const char* missing, std::optional<std::string>& text) {
    if (path.empty()) return true;
    std::string content;
    const Result result = platform::ReadFile(path, content);
    if (result == platform::kNotFound) {
        if (missing) WriteLogFormat(kLogWarning, missing, path.c_str());
        text.reset();
        return true;
    }
    // An empty one is being written.
    if (!CheckFile(market_, "读", path, result) || content.empty()) return false;
    text = std::move(content);
    return true;
}

bool DayTextReader::ReadEtfLists(DayTexts& texts) {
    const std::string pattern = EtfListPattern(market_, texts.date);
    if (pattern.empty()) {
        texts.etfLists.reset();
        return true;
    }
    std::vector<platform::FolderEntry> entries;
    const Result result = platform::ListFolder(pattern, entries);
    if (result != platform::kNotFound && !CheckFile(market_, "读", pattern, result)) return false;
    auto& lists = texts.etfLists.emplace();
    bool isDone = true;
    for (const platform::FolderEntry& entry : entries) {
        thread_.CheckPoint();
        if (platform::StopRequested()) return false;
        const std::string path = std::string(platform::FolderPart(pattern)) + entry.name;
        std::optional<std::string> text;
        isDone &= ReadText(path, nullptr, text);
        if (text) lists.push_back({path, std::move(*text)});
    }
    return isDone;
}

}  // namespace transcoder
