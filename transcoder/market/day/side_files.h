// Reads what others put into folders: the files beside an exchange's quotes or a feed driver's, and the lists
// of a day. Any of them may be on a share that hangs, so each has a thread of its own, and one that hangs
// costs only what it brings. What was read of a file stays until there is something new, and what comes late
// is taken when it comes.
//
// All operations are for the owner's thread, which asks for each look and stores what has come. A read may
// come back hours later, so it uses nothing that the owner changes; an owner that ends waits for it.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/threads.h"
#include "transcoder/market/day/published.h"

namespace transcoder {

class SideFiles {
public:
    // Puts what a file held when it was read into the owner's tables, on the owner's thread.
    using Store = std::function<void()>;
    // Looks at a file, on its own thread. Gives nothing when there is nothing new.
    using Read = std::function<Store()>;
    enum class News { kNone, kMore, kFirst };

    // By then files on a share that answers are read.
    static constexpr int kMomentMillis = 100;
    // So long an opening waits for those that hang.
    static int64_t OpeningMillis();

    explicit SideFiles(int market) : market_(market) {}
    ~SideFiles();

    // For a day, YYYYMMDD, or for the same one anew; then its files are added.
    void Begin(int date);
    // The name is that of the file on all days. Nothing without a path.
    void Add(const std::string& name, const std::string& path, Read read);

    // Asks for a look at each file that isn't being read.
    void Look();
    // Until all have answered, each for at most so long since it was asked, and while the owner goes on. A
    // file that has hung for as long as an opening waits isn't waited for again on this day.
    void Await(int64_t millis, const std::function<bool()>& goesOn = {});
    // Stores what is new, file by file, and anew what may be about securities that the owner got since: it
    // tells their number. First is what comes of a file that had brought nothing.
    News StoreNew(int securities = 0);

private:
    struct File {
        const std::string path;
        const Read read;
        std::atomic<bool> isAsked = false;
        Published<const Store> latest{};
        // For the owner's thread. A tick.
        uint64_t askedAt = 0;
        std::shared_ptr<const Store> stored{};
        int securities = 0;
    };
    struct Reader {
        const std::string name;
        // As it is to be read now; null on a day without it.
        Published<File> file{};
        std::shared_ptr<File> before{};
        platform::Event asked{};
        // The day on which the thread has hung for too long; 0 while it answers.
        std::atomic<int> hungOn = 0;
        platform::Thread thread{};
    };

    Reader& ReaderOf(const std::string& name);
    void Run(Reader& reader);
    bool IsAwaited(int64_t millis) const;
    void TellHung();

    const int market_;
    int date_ = 0;
    platform::Event answered_;
    std::vector<std::unique_ptr<Reader>> readers_;
};

}  // namespace transcoder
