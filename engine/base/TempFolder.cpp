#include "engine/base/TempFolder.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Signals.h"

#include <atomic>
#include <cstring>
#include <stdlib.h>
#include <unistd.h>

namespace engine {

namespace {

// Those that are there. A signal may come at any moment, so that nothing is allocated for them.
std::array<std::atomic<const char*>, 32> present;
std::atomic<pid_t> owner; // not a process that was forked from it

void DeleteAllAndEnd(int signal) {
    for (const char* path : present)
        if (path && owner == getpid() && vfork() == 0) {
            execl("/bin/rm", "rm", "-rf", "--", path, nullptr);
            _exit(1);
        }
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

void Note(const char* path) {
    if (owner.exchange(getpid()) != getpid()) {
        for (auto& place : present) place = nullptr;
        for (const int signal : {SIGINT, SIGTERM, SIGHUP})
            if (EndsProgram(signal)) std::signal(signal, DeleteAllAndEnd);
    }
    for (auto& place : present)
        if (const char* none = nullptr; place.compare_exchange_strong(none, path)) return;
}

void Forget(const char* path) {
    for (auto& place : present)
        if (const char* known = path; place.compare_exchange_strong(known, nullptr)) return;
}

// Players' folders have such names, too.
std::filesystem::path MakeFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "Lanecrest für Zoë XXXXXX").string();
    if (!mkdtemp(name.data())) throw Fault(Concat("Can't make ", name, ": ", std::strerror(errno)));
    return name;
}

}

TempFolder::TempFolder() : path(MakeFolder()) { Note(path.c_str()); }

TempFolder::~TempFolder() {
    Forget(path.c_str());
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
}

}
