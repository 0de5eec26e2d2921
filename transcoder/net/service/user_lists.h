// Who may ask for which market's Level-2 data: files under ".\cfg" with names and passwords, and with names
// that are shut out all the same. Any thread may ask.
//
// A list is looked at again at most once a minute, and those with passwords are made private whenever they
// have changed. One that has gone, or can't be read, stays in force.
#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace transcoder {

class UserLists {
public:
    struct Access {
        // Some list has the name with this password.
        bool isKnown = false;
        // Of the markets that accept the user; see common::RightsFor.
        int rights = 0;
    };

    UserLists();

    // Letters match in either case. Nobody gets in without a password.
    Access Check(std::string_view name, std::string_view password);

private:
    struct Entry {
        std::string name;
        std::string password;
    };
    struct List {
        std::string path;
        bool hasPasswords = false;
        std::vector<Entry> entries{};
        // Ticks; 0 before the first look.
        uint64_t lookedAt = 0;
        int64_t modified = 0;
        // It is logged.
        bool isLost = false;
    };
    struct Market {
        List users;
        List limited;
    };

    static void Refresh(List& list);
    static void Read(List& list, std::string_view content);

    std::mutex lock_;
    std::array<Market, 2> markets_;
};

}  // namespace transcoder
