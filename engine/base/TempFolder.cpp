#include "engine/base/TempFolder.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Signals.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <stdlib.h>
#include <unistd.h>

namespace engine {

namespace {

// The folders that there are, for DeleteAllAndEnd. It may run at any moment, so that this is an array of a
// fixed size, whose places change in one step. Further folders stay when a signal ends the program.
std::array<std::atomic<const char*>, 32> paths;
std::atomic<pid_t> owner; // the process that made them, not one that was forked from it

void ReplaceInList(const char* path, const char* other) {
    for (auto& place : paths) {
        const char* expected = path;
        if (place.compare_exchange_strong(expected, other)) return;
    }
}

void DeleteAllAndEnd(int signal) {
    for (const char* path : paths)
        if (path && owner == getpid() && vfork() == 0) {
            execl("/bin/rm", "rm", "-rf", "--", path, nullptr);
            _exit(1);
        }
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

void BeginList() {
    for (auto& place : paths) place = nullptr; // after a fork they are the parent's
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        if (EndsProgram(signal)) std::signal(signal, DeleteAllAndEnd);
}

// The name is like those of many players' folders: tests meet blanks and umlauts, too.
std::filesystem::path MakeFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "Lanecrest für Zoë XXXXXX").string();
    if (!mkdtemp(name.data())) throw Fault(Concat("Can't make ", name, ": ", std::strerror(errno)));
    return name;
}

}

TempFolder::TempFolder() : path(MakeFolder()) {
    static std::mutex mutex; // against another thread that makes the first one, too
    const std::lock_guard lock(mutex);
    const bool isFirst = owner.exchange(getpid()) != getpid();
    if (isFirst) BeginList();
    ReplaceInList(nullptr, path.c_str());
}

TempFolder::~TempFolder() {
    ReplaceInList(path.c_str(), nullptr);
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
}

}
