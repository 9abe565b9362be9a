// Part of all tests and tools: wherever they run, they find the same language, country and clock, and no
// proxy. Those about others name them.
#include <cstdlib>
#include <initializer_list>

// Before any of the program's own variables is made.
[[gnu::constructor(101)]] static void Settle() {
    setenv("LC_ALL", "en_US.UTF-8", 1);
    setenv("TZ", "UTC", 1);
    for (const char* name :
         {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY", "no_proxy", "NO_PROXY"})
        unsetenv(name);
}
