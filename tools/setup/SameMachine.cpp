// Part of all tests and tools: wherever they run, they find the same language, country and clock. Those about
// others name them.
#include <cstdlib>

// Before any of the program's own variables is made.
[[gnu::constructor(101)]] static void Settle() {
    setenv("LC_ALL", "en_US.UTF-8", 1);
    setenv("TZ", "UTC", 1);
}
