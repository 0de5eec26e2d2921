// The files beside an exchange's quote file, which add securities and facts to its own. They may be on a
// share that hangs while the quotes are well: a thread of its own reads them, and the source's thread, which
// alone writes the quote table, stores what has come. It is one thread, as they mostly are on one share: a
// file that hangs keeps away what is new in the others, but nothing that was read of them before.
//
// Its operations are for the source's thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/clock.h"
#include "transcoder/base/thread.h"
#include "transcoder/market/day/published.h"
#include "transcoder/market/source/quote_table.h"
#include "transcoder/sources/watched_file.h"

namespace transcoder {

class SideFiles {
public:
    // Puts what a file held when it was read into the source's tables.
    using Store = std::function<void()>;
    // Looks at a file, on the thread that reads. Gives nothing when there is nothing new.
    using Read = std::function<Store()>;

    explicit SideFiles(const char* market) : market_(market) {}

    // Until then every look is its caller's.
    void Start(const std::string& threadName);
    // These two for any thread.
    void RequestStop() { thread_.RequestStop(); }
    void End() { thread_.Stop(platform::kForever); }

    // For an empty quote table of the date, YYYYMMDD, which gets nothing that is read for the one before.
    void Begin(int date);
    // Nothing without a path.
    void Add(const std::string& path, Read read);
    template <class Reader, class StoreReader>
    void Add(WatchedFile<Reader> file, StoreReader store) {
        const std::string path = file.Path();
        Add(path, WhenChanged(std::move(file), std::move(store)));
    }
    // The store gets a reader with the file's new content.
    template <class Reader, class StoreReader>
    static Read WhenChanged(WatchedFile<Reader> file, StoreReader store);

    // Begins a look at all files. False while the last one goes on.
    bool Look();
    void Await(int millis) { answered_.Wait(millis); }
    // While the look goes on, and the time that an opening has for it. One hang is waited for once a day.
    bool IsAwaited() const { return !files_->areRead && platform::TickMillis() < dueAt_; }
    // Stores what is new, file by file, and anew what may be about securities that the table got since. True
    // when something has come of a file for the first time.
    bool StoreNew(const QuoteTable& quotes);

private:
    struct File {
        const std::string path;
        const Read read;
        Published<const Store> latest{};
        // For the source's thread.
        std::shared_ptr<const Store> stored{};
        int securities = 0;
    };
    struct Files {
        std::vector<std::unique_ptr<File>> all;
        // Since the latest look began.
        std::atomic<bool> areRead = true;
    };

    void Run();
    void ReadAll(const std::shared_ptr<Files>& files);
    void TellHung();

    const char* const market_;
    std::shared_ptr<Files> files_ = std::make_shared<Files>();
    int date_ = 0;
    // Tick.
    uint64_t dueAt_ = 0;
    bool hasToldHung_ = false;

    Published<Files> wanted_;
    // Path of the file that the thread is in; null while it rests.
    Published<const std::string> reading_;
    platform::Event asked_;
    platform::Event answered_;
    MThread thread_;
};

template <class Reader, class StoreReader>
SideFiles::Read SideFiles::WhenChanged(WatchedFile<Reader> file, StoreReader store) {
    return [file = std::make_shared<WatchedFile<Reader>>(std::move(file)), store]() -> Store {
        if (!file->Load()) return {};
        return [store, reader = std::make_shared<const Reader>(file->reader)] { store(*reader); };
    };
}

}  // namespace transcoder
