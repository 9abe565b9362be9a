// Of libraries that keep some memory until the end: the leak checker asks for them.
extern "C" __attribute__((weak)) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n"
           "leak:libcairo\n"
           "leak:libpango\n"
           "leak:librsvg\n"
           "leak:_dri.so\n"
           "leak:libEGL\n"
           "leak:libSDL2\n";
}

// Unloaded libraries would have no names to be known by.
extern "C" int dlclose(void*) { return 0; }

// The leak checker misreads where glibc keeps the memory of threads, and crashes now and then.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
