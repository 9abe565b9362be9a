// Loaded into the game: its process changes to the machine's language and back all the time, not only for the
// moment in which SDL opens a window.
#include <clocale>
#include <locale.h>
#include <thread>

namespace {

struct Changer {
    Changer() {
        newlocale(LC_ALL_MASK, "", nullptr); // keeps it loaded, for threads that begin with it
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
