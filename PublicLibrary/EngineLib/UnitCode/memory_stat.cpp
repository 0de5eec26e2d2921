#include "PublicLibrary/EngineLib/UnitCode/memory_stat.h"

#include <algorithm>
#include <array>
#include <cinttypes>

#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "common/text.h"

namespace engine {

using common::Format;

namespace {

constexpr size_t kNameBytes = 20;
constexpr size_t kTableWidth = 74;
constexpr int kMaxRecords = 10;
constexpr double kMillion = 1e6;

constinit std::atomic<MMemoryStat*> instance = nullptr;

std::string_view CutName(std::string_view name) { return common::Cut(name, kNameBytes); }

std::string Centred(std::string_view text, size_t width) {
    std::string field(width, ' ');
    return field.replace((width - text.size()) / 2, text.size(), text);
}

std::string NameColumns(std::string_view left, std::string_view right) {
    return "|" + Centred(left, kNameBytes) + " " + Centred(CutName(right), kNameBytes);
}

std::string TotalColumns(const char* title) { return Format("|        %11s          %11s ", title, ""); }

// So that a long table does not flood the console.
void Pause() {
    MThread::YieldThrice();
    MThread::Sleep(1);
}

void PrintDashes(const LineCallback& print) {
    PrintLine(print, "|" + std::string(kTableWidth + 1, '-'));
    Pause();
}

}  // namespace

struct MMemoryStat::Sizes {
    uint64_t allocated = 0;
    uint64_t used = 0;

    void operator+=(const Sizes& other) {
        allocated += other.allocated;
        used += other.used;
    }
    double Percent() const { return allocated == 0 ? 0 : 100.0 * used / allocated; }
    std::string InMillions() const {
        return Format(" %11.3fM %11.3fM %6.2f", allocated / kMillion, used / kMillion, Percent());
    }
    std::string InBestUnit() const {
        if (std::max(allocated, used) > kMillion) return InMillions();
        return Format("%12" PRIu64 " %12" PRIu64 "  %6.2f", allocated, used, Percent());
    }
};

MMemoryStat::MMemoryStat() { instance = this; }

MMemoryStat::~MMemoryStat() {
    MMemoryStat* self = this;
    instance.compare_exchange_strong(self, nullptr);
    Clear();
}

MMemoryStat* MMemoryStat::GetInstance() { return instance; }

int MMemoryStat::Register(const void* owner, const MString& moduleName, const MString& useName,
                          ReportCallback report) try {
    if (!owner || moduleName.IsEmpty() || useName.IsEmpty() || !report) return kMissingArgument;
    User user{owner, std::string(CutName(useName)), std::move(report)};
    const MLocalSection lock(&section_);
    const auto module = std::ranges::find(modules_, CutName(moduleName), &Module::name);
    if (module == modules_.end()) {
        modules_.insert(modules_.begin(), {std::string(CutName(moduleName)), {user}});
    } else if (const auto known = std::ranges::find(module->users, owner, &User::owner);
               known != module->users.end()) {
        *known = std::move(user);
    } else {
        module->users.insert(module->users.begin(), std::move(user));
    }
    return 0;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

int MMemoryStat::Unregister(const void* owner, const MString& moduleName, const MString& useName) {
    if (!owner || moduleName.IsEmpty() || useName.IsEmpty()) return kMissingArgument;
    const MLocalSection lock(&section_);
    const auto module = std::ranges::find(modules_, CutName(moduleName), &Module::name);
    if (module == modules_.end()) return 0;
    const size_t removed =
        std::erase_if(module->users, [&](const User& user) { return user.owner == owner; });
    if (module->users.empty()) modules_.erase(module);
    return static_cast<int>(removed);
}

void MMemoryStat::Clear() {
    const MLocalSection lock(&section_);
    modules_.clear();
}

MMemoryStat::Sizes MMemoryStat::PrintUser(const User& user, const LineCallback& print) {
    std::array<MemoryRecord, kMaxRecords> records;
    const int count = std::min(user.report(records), kMaxRecords);
    if (count <= 0) PrintLine(print, Format("|      %11s        %8s ", user.name.c_str(), "没有取得数据"));
    Sizes total;
    for (int i = 0; i < count; ++i) {
        const Sizes sizes{records[i].allocatedBytes, records[i].usedBytes};
        PrintLine(print, NameColumns(i == 0 ? user.name : "", records[i].name) + sizes.InBestUnit());
        total += sizes;
    }
    Pause();
    return total;
}

MMemoryStat::Sizes MMemoryStat::PrintModule(const Module& module, const LineCallback& print) {
    PrintLine(print, "|" + Centred(module.name, kTableWidth));
    PrintLine(print, NameColumns("模块名称", "使用名称") +
                         Format(" %12s %12s %s", "内存分配大小", "内存使用大小", "利用率"));
    Pause();
    Sizes total;
    for (const User& user : module.users) total += PrintUser(user, print);
    PrintLine(print, TotalColumns("合计") + total.InBestUnit());
    PrintDashes(print);
    return total;
}

void MMemoryStat::PrintReport(const MString& prefix, const LineCallback& print) {
    const MLocalSection lock(&section_);
    PrintDashes(print);
    if (modules_.empty()) return PrintLine(print, "没有内存打印注册单元");
    Sizes total;
    for (const Module& module : modules_)
        if (module.name.starts_with(std::string_view(prefix))) total += PrintModule(module, print);
    PrintLine(print, TotalColumns("总计") + total.InMillions());
    Pause();
}

}  // namespace engine
