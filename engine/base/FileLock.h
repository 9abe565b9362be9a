#pragma once
#include <filesystem>
#include <string>
#include <utility>

namespace engine {

// A file that only one process can hold, until that process ends at the latest. It contains a short text,
// which the user's other processes may read.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file); // made where it is missing
    ~FileLock();
    FileLock(FileLock&& other) noexcept
        : file(std::move(other.file)), written(std::move(other.written)),
          handle(std::exchange(other.handle, -1)), isTaken(std::exchange(other.isTaken, false)),
          isRefused(other.isRefused), holder(other.holder) {}

    explicit operator bool() const { return handle >= 0; }
    // Why not: by another process, or as nothing can be locked on this disk; else it can't be opened.
    bool IsTaken() const { return isTaken; }
    bool IsRefused() const { return isRefused; }
    int Holder() const { return holder; } // the other process; 0 where it isn't known

    std::string Read() const;
    void Write(const std::string& text);
    // On some network drives, other machines don't meet the lock: whether one has written here since.
    bool IsOverwritten() const;

private:
    std::filesystem::path file;
    std::string written;
    int handle = -1;
    bool isTaken = false, isRefused = false;
    int holder = 0;
};

}
