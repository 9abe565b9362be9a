// ProgramTest has the game load this before all else: the process then changes to the machine's language and
// back all the time, not only for the moment in which SDL opens a window. The game must still read numbers.
#include <clocale>
#include <locale.h>
#include <thread>

namespace {

struct Changer {
    Changer() {
        newlocale(LC_ALL_MASK, "", nullptr); // never freed: so the language stays loaded while threads use it
        std::thread([] {
            while (true)
                for (const char* language : {"", "C"}) {
                    std::setlocale(LC_ALL, language);
                    std::this_thread::sleep_for(std::chrono::microseconds(10));
                }
        }).detach();
    }
} changer;

}
