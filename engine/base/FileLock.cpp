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

FileLock::FileLock(const std::filesystem::path& file)
    : file(file), handle(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (handle < 0) return;
    // flock keeps others out, but doesn't tell who holds it. This second lock does.
    struct flock name{};
    struct flock rest{};
    name.l_type = rest.l_type = F_WRLCK;
    name.l_len = rest.l_start = 1;
    if (flock(handle, LOCK_EX | LOCK_NB) == 0) {
        fcntl(handle, F_SETLK, &name);
        // Machines that have this disk by network meet only these two, and the first ends as soon as the
        // process closes the file anywhere.
        fcntl(handle, F_OFD_SETLK, &rest);
        return;
    }
    isTaken = errno == EWOULDBLOCK;
    isRefused = !isTaken;
    if (isTaken && fcntl(handle, F_GETLK, &name) == 0 && name.l_type != F_UNLCK)
        holder = std::max(int(name.l_pid), 0); // negative on another machine
    close(std::exchange(handle, -1));
}

FileLock::~FileLock() {
    if (handle >= 0) close(handle);
}

std::string FileLock::Read() const { return ReadAll(handle); }

void FileLock::Write(const std::string& text) {
    if (ftruncate(handle, 0) != 0 || pwrite(handle, text.data(), text.size(), 0) != ssize_t(text.size()) ||
        fdatasync(handle) != 0) // else other machines may see it half a minute later
        LogError("Others can't read what a lock says: ", std::strerror(errno));
    written = Read(); // on a full disk, perhaps the former text
}

bool FileLock::IsOverwritten() const {
    const int now = open(file.c_str(), O_RDONLY | O_CLOEXEC); // anew: only this asks the drive
    if (now < 0) return false;
    const std::string text = ReadAll(now);
    close(now);
    return !text.empty() && text != written; // empty while another writes
}

}
