#include "platform/crash/code_place.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {
namespace {

using common::ByteReader;
using common::Bytes;

Bytes MapFile(const char* name) {
    const int file = open(name, O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    const off_t size = lseek(file, 0, SEEK_END);
    const void* content = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    return content == MAP_FAILED ? Bytes() : common::BytesOf(content, size);
}

// Empty when the file does not hold it.
Bytes Range(Bytes file, uint64_t offset, uint64_t size) {
    ByteReader reader(file);
    reader.Seek(offset);
    return reader.Ok() ? reader.Take(size) : Bytes();
}

unsigned SectionCount(Bytes file) { return ByteReader(file).Read<Elf64_Ehdr>().e_shnum; }

Elf64_Shdr Section(Bytes file, unsigned number) {
    const uint64_t table = ByteReader(file).Read<Elf64_Ehdr>().e_shoff;
    return ByteReader(Range(file, table + number * sizeof(Elf64_Shdr), sizeof(Elf64_Shdr)))
        .Read<Elf64_Shdr>();
}

Bytes Content(Bytes file, const Elf64_Shdr& section) {
    return Range(file, section.sh_offset, section.sh_size);
}

CodePlace::Symbol FindInTable(Bytes symbols, std::string_view names, uint64_t offset) {
    for (ByteReader reader(symbols); reader.Left() >= sizeof(Elf64_Sym);) {
        const auto symbol = reader.Read<Elf64_Sym>();
        const bool holds = offset >= symbol.st_value && offset - symbol.st_value < symbol.st_size;
        if (holds && ELF64_ST_TYPE(symbol.st_info) == STT_FUNC && symbol.st_name < names.size())
            return {common::FieldText(names.substr(symbol.st_name)), offset - symbol.st_value};
    }
    return {};
}

}  // namespace

std::string_view ModuleName(const link_map& module, std::string_view programFile) {
    return *module.l_name ? module.l_name : programFile;
}

CodePlace::CodePlace(uint64_t address) {
    dl_find_object found;
    if (_dl_find_object(reinterpret_cast<void*>(address), &found) != 0) return;
    module_ = found.dlfo_link_map;
    offset_ = address - module_->l_addr;
    // This is the file that runs, also when a newer one has taken its name.
    file_ = MapFile(ModuleName(*module_, "/proc/self/exe").data());
}

CodePlace::~CodePlace() {
    if (!file_.empty()) munmap(const_cast<uint8_t*>(file_.data()), file_.size());
}

unsigned CodePlace::FindSection() const {
    for (unsigned number = 1; number < SectionCount(file_); ++number) {
        const Elf64_Shdr section = Section(file_, number);
        const bool isLoaded = (section.sh_flags & (SHF_ALLOC | SHF_TLS)) == SHF_ALLOC;
        if (isLoaded && offset_ - section.sh_addr < section.sh_size) return number;
    }
    return 0;
}

CodePlace::Symbol CodePlace::FindSymbol() const {
    for (unsigned number = 1; number < SectionCount(file_); ++number) {
        const Elf64_Shdr table = Section(file_, number);
        if (table.sh_type != SHT_SYMTAB && table.sh_type != SHT_DYNSYM) continue;
        const std::string_view names = common::TextOf(Content(file_, Section(file_, table.sh_link)));
        const Symbol symbol = FindInTable(Content(file_, table), names, offset_);
        if (!symbol.name.empty()) return symbol;
    }
    return {};
}

}  // namespace platform
