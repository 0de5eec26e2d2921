// The addresses from which wrong passwords came. After each one, every login from there waits a second for
// its answer, on whatever connection: who hangs up earlier and guesses again learns nothing. Any thread may
// call.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace transcoder {

class RefusedLogins {
public:
    static constexpr int kWaitMillis = 1000;
    // When there are more, the one that has been quiet for longest is forgotten.
    static constexpr size_t kMostAddresses = 256;

    struct Count {
        std::string address;
        // The last one that was tried.
        std::string name;
        int refusals = 0;
    };

    void Add(const std::string& address, std::string_view name);
    // Real time until a login from there may be answered.
    int MillisToWait(const std::string& address);
    // The addresses with refusals since the last call, each with all of its refusals.
    std::vector<Count> TakeNews();

private:
    struct Entry {
        std::string name;
        int refusals = 0;
        bool hasNews = false;
        // On the clock of TickMillis.
        uint64_t waitsUntil = 0;
    };

    std::mutex lock_;
    std::map<std::string, Entry> addresses_;
};

}  // namespace transcoder
