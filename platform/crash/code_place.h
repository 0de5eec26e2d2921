// Where an address lies in the program or its libraries, found from a signal handler: without the heap and
// without the loader's lock. Sections and names are read from the module's file.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/bytes.h"

struct link_map;

namespace platform {

// A signal handler's way to the names of modules. The program's own is the one handed in.
std::string_view ModuleName(const link_map& module, std::string_view programFile);

class CodePlace {
public:
    struct Symbol {
        // As the linker spells it; empty when none is known. Lives as long as the place.
        std::string_view name;
        uint64_t displacement = 0;
    };

    explicit CodePlace(uint64_t address);
    ~CodePlace();
    CodePlace(const CodePlace&) = delete;
    CodePlace& operator=(const CodePlace&) = delete;

    // Null when no module holds the address; offset and section are then 0.
    const link_map* Module() const { return module_; }
    // The address as the module's file knows it, and as addr2line takes it.
    uint64_t Offset() const { return offset_; }
    // From 1.
    unsigned FindSection() const;
    Symbol FindSymbol() const;

private:
    const link_map* module_ = nullptr;
    uint64_t offset_ = 0;
    common::Bytes file_;
};

}  // namespace platform
