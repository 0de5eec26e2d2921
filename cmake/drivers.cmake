# Builds the driver NAME.so, which exports the C functions named behind EXPORTS and nothing else. Two drivers in
# one host thus share no state of the static LIBRARIES that both contain, and a driver can be unloaded.
# Its SOURCES declare those functions with [[gnu::visibility("default")]].
function(add_driver_library NAME)
    cmake_parse_arguments(PARSE_ARGV 1 driver "" "" "SOURCES;LIBRARIES;EXPORTS")
    add_library(${NAME} MODULE ${driver_SOURCES})
    target_link_libraries(${NAME} PRIVATE house ${driver_LIBRARIES})
    target_compile_options(${NAME} PRIVATE -fno-gnu-unique)

    # The compiler's switches reach neither the static libraries nor the templates of the standard library:
    # the linker hides those.
    set(exports ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.exports)
    file(CONFIGURE OUTPUT ${exports} CONTENT "{ global: @driver_EXPORTS@; local: *; };\n" @ONLY)
    target_link_options(${NAME} PRIVATE
        LINKER:--version-script=${exports} LINKER:--no-undefined-version LINKER:--no-undefined)
    set_target_properties(${NAME} PROPERTIES
        PREFIX "" CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON LINK_DEPENDS ${exports})
endfunction()
