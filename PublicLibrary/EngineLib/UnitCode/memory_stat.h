// The table of a driver's memory. Whoever owns buffers registers a callback that tells their sizes. Any
// thread may call anything; callbacks run under the table's lock and must not register or unregister.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/line_callback.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"

namespace engine {

struct MemoryRecord {
    MString name;
    uint32_t allocatedBytes = 0;
    uint32_t usedBytes = 0;
};

// A driver makes one. Names count up to their 20th byte.
class MMemoryStat {
public:
    // Fills some of the ten records and gives their number.
    using ReportCallback = std::function<int(std::span<MemoryRecord> records)>;

    static constexpr int kOutOfMemory = -2;
    static constexpr int kMissingArgument = -10;

    MMemoryStat();
    ~MMemoryStat();
    // Null while there is none.
    static MMemoryStat* GetInstance();

    // 0 or one of the errors above. An owner has one entry in a module: a second call replaces it.
    int Register(const void* owner, const MString& moduleName, const MString& useName, ReportCallback report);
    // 1, 0 when there was no such entry, or kMissingArgument. The use name is not compared.
    int Unregister(const void* owner, const MString& moduleName, const MString& useName);
    void Clear();

    // The modules whose names begin with the prefix; the newest module and user come first.
    void PrintReport(const MString& prefix, const LineCallback& print);
    void PrintAll(const LineCallback& print) { PrintReport({}, print); }

private:
    struct User {
        const void* owner;
        std::string name;
        ReportCallback report;
    };
    struct Module {
        std::string name;
        std::vector<User> users;
    };
    struct Sizes;

    static Sizes PrintUser(const User& user, const LineCallback& print);
    static Sizes PrintModule(const Module& module, const LineCallback& print);

    MCriticalSection section_;
    std::vector<Module> modules_;
};

}  // namespace engine
