// For libraries that write and read numbers as the C locale says. SDL switches the whole process to the
// machine's language while it opens a window or shows a message, and then 1.5 may be "1,5". Our own code
// doesn't depend on that: it has <charconv>, ParseNumber and Concat.
#pragma once
#include <locale.h>

namespace engine {

// While it exists, this thread writes and reads 1.5 as "1.5".
class PlainNumbers {
public:
    PlainNumbers() : before(uselocale(Plain())) {}
    ~PlainNumbers() { uselocale(before); }
    PlainNumbers(const PlainNumbers&) = delete;

private:
    static locale_t Plain() {
        static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
        return plain;
    }
    const locale_t before;
};

}
