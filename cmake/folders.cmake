include(GoogleTest)

# What every target of the system is built with: the encoding of its texts, the warnings, the include root.
# (g++ 12 sees overlaps in std::string that can't be, hence -Wno-restrict.)
add_library(house INTERFACE)
target_include_directories(house INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options(house INTERFACE
    -finput-charset=UTF-8 -fexec-charset=GB18030 -funsigned-char
    -Wall -Wextra -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Werror -Wno-restrict)
target_link_libraries(house INTERFACE Threads::Threads)
if(SANITIZE)
    target_compile_options(house INTERFACE
        -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
    target_link_options(house INTERFACE -fsanitize=address,undefined)
endif()

# Builds the sources of the calling folder as the static library NAME and its *_test.cpp files as NAME_test.
# Files that end in main.cpp are left to the folder's programs.
# Further arguments are the libraries that it stands on, and behind WITH the subfolders that belong to it.
# With ALONE its tests must keep up with a running clock: each has the machine to itself, and more time.
function(add_folder_library NAME)
    cmake_parse_arguments(PARSE_ARGV 1 folder ALONE "" WITH)
    list(TRANSFORM folder_WITH APPEND /*.cpp)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp ${folder_WITH})
    set(tests ${sources})
    list(FILTER sources EXCLUDE REGEX "(_test|main)\\.cpp$")
    list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
    add_library(${NAME} STATIC ${sources})
    target_link_libraries(${NAME} PUBLIC house ${folder_UNPARSED_ARGUMENTS})
    if(tests)
        add_executable(${NAME}_test ${tests})
        target_link_libraries(${NAME}_test PRIVATE ${NAME} GTest::gtest GTest::gmock GTest::gtest_main)
        set(properties TIMEOUT 120)
        if(folder_ALONE)
            set(properties TIMEOUT 400 RUN_SERIAL ON)
        endif()
        gtest_discover_tests(${NAME}_test TEST_PREFIX "${NAME}/" DISCOVERY_MODE PRE_TEST PROPERTIES ${properties})
    endif()
endfunction()
