#include "tests/game/UsedUpDisk.h"

#include <cerrno>
#include <mutex>
#include <string>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

std::mutex mutex;         // any thread may write
std::string usedUpFolder; // empty: none

std::string PathOf(int file) {
    std::error_code none; // sockets and pipes have no path
    return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), none).string();
}

// Sets errno when it does, as the system would.
bool FailsToWrite(int file) {
    const std::lock_guard guard(mutex);
    if (usedUpFolder.empty() || !PathOf(file).starts_with(usedUpFolder)) return false;
    errno = EDQUOT;
    return true;
}

}

UsedUpDisk::UsedUpDisk(const std::filesystem::path& folder) {
    const std::lock_guard guard(mutex);
    usedUpFolder = folder.string();
}
UsedUpDisk::~UsedUpDisk() {
    const std::lock_guard guard(mutex);
    usedUpFolder.clear();
}

// In place of the system's own, for this program and its libraries.
extern "C" ssize_t write(int file, const void* data, size_t size) {
    return FailsToWrite(file) ? -1 : syscall(SYS_write, file, data, size);
}
extern "C" ssize_t pwrite64(int file, const void* data, size_t size, off64_t at) {
    return FailsToWrite(file) ? -1 : syscall(SYS_pwrite64, file, data, size, at);
}
