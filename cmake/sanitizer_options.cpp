// With its default g++ 12's leak checker misreads the thread-local data of a loaded library, and now and then
// crashes at the end of a sound program.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
