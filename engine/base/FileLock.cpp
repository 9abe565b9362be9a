#include "engine/base/FileLock.h"

#include "engine/base/Log.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace engine {

static std::string ReadAll(int handle) {
    char text[256];
    const ssize_t size = pread(handle, text, sizeof text, 0);
    return {text, std::size_t(std::max<ssize_t>(size, 0))};
}

static struct flock LockOf(off_t begin, off_t length) { // length 0: up to the end, however long it becomes
    struct flock lock{};
    lock.l_type = F_WRLCK;
    lock.l_start = begin;
    lock.l_len = length;
    return lock;
}

// There are three locks. flock keeps this machine's processes out, but doesn't tell who holds it: the lock of
// the first byte does. Machines that have this disk by network only meet that one and the lock of the rest.
// Both are needed, since the first byte's ends as soon as the process closes the file anywhere. Where another
// machine has them already, this may be held all the same; IsOverwritten tells that one.
FileLock::FileLock(const std::filesystem::path& file)
    : file(file), handle(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (handle < 0) return;
    struct flock firstByte = LockOf(0, 1), rest = LockOf(1, 0);
    if (flock(handle, LOCK_EX | LOCK_NB) == 0) {
        state = State::Held;
        fcntl(handle, F_SETLK, &firstByte);
        fcntl(handle, F_OFD_SETLK, &rest);
        return;
    }
    state = errno == EWOULDBLOCK ? State::Taken : State::Refused;
    if (IsTaken() && fcntl(handle, F_GETLK, &firstByte) == 0 && firstByte.l_type != F_UNLCK)
        holder = std::max(int(firstByte.l_pid), 0); // negative on another machine
    close(handle);
    handle = -1;
}

FileLock::~FileLock() {
    if (handle >= 0) close(handle);
}

std::string FileLock::Read() const { return ReadAll(handle); }

void FileLock::Write(const std::string& text) {
    const bool isWritten = ftruncate(handle, 0) == 0 &&
                           pwrite(handle, text.data(), text.size(), 0) == ssize_t(text.size()) &&
                           fdatasync(handle) == 0; // else other machines may see it half a minute later
    if (!isWritten) LogError("Others can't read what a lock says: ", std::strerror(errno));
    written = Read(); // on a full disk, perhaps the former text
}

bool FileLock::IsOverwritten() const {
    const int now = open(file.c_str(), O_RDONLY | O_CLOEXEC); // anew: only this asks the drive
    if (now < 0) return false;
    const std::string text = ReadAll(now);
    close(now); // the lock of the first byte ends with this
    const bool isBeingWritten = text.empty();
    return !isBeingWritten && text != written;
}

}
