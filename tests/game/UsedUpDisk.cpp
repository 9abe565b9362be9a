#include "tests/game/UsedUpDisk.h"

#include <cerrno>
#include <mutex>
#include <string>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::mutex mutex;
std::string usedUp; // the folder

bool MeetsIt(int file) {
    const std::lock_guard guard(mutex);
    std::error_code none;
    if (usedUp.empty() || !std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), none)
                               .string()
                               .starts_with(usedUp))
        return false;
    errno = EDQUOT;
    return true;
}

}

UsedUpDisk::UsedUpDisk(const std::filesystem::path& folder) {
    const std::lock_guard guard(mutex);
    usedUp = folder.string();
}
UsedUpDisk::~UsedUpDisk() {
    const std::lock_guard guard(mutex);
    usedUp.clear();
}

// Those of the system, for this program and its libraries.
extern "C" ssize_t write(int file, const void* data, size_t size) {
    return MeetsIt(file) ? -1 : syscall(SYS_write, file, data, size);
}
extern "C" ssize_t pwrite64(int file, const void* data, size_t size, off64_t at) {
    return MeetsIt(file) ? -1 : syscall(SYS_pwrite64, file, data, size, at);
}
