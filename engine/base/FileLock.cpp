#include "engine/base/FileLock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace engine {

FileLock::FileLock(const std::filesystem::path& file)
    : handle(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (handle < 0 || flock(handle, LOCK_EX | LOCK_NB) == 0) return;
    isTaken = errno == EWOULDBLOCK;
    close(std::exchange(handle, -1));
}

FileLock::~FileLock() {
    if (handle >= 0) close(handle);
}

}
