// While it exists, this thread writes 1.5 as "1.5" and reads it so, whatever the machine's language: SDL
// switches the whole process to that language while it opens a window or shows a message. For libraries that
// ask the C locale; our own code has <charconv>, ParseNumber and Concat.
#pragma once
#include <locale.h>

namespace engine {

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
