// How the sanitizers run in all programs.

// With its default g++ 12's leak checker misreads the thread-local data of a loaded library, and now and then
// crashes at the end of a sound program.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

// Qt 6.8 keeps what it has asked the desktop when no answer came.
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_suppressions() {
    return "leak:QGenericUnixServices";
}
extern "C" [[gnu::visibility("default")]] const char* __lsan_default_options() {
    return "print_suppressions=0";
}
