#pragma once
#include <filesystem>
#include <utility>

namespace engine {

// A file that one process at a time holds, until the end of that process at the latest.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file); // made where it is missing
    ~FileLock();
    FileLock(FileLock&& other) noexcept
        : handle(std::exchange(other.handle, -1)), isTaken(std::exchange(other.isTaken, false)) {}

    explicit operator bool() const { return handle >= 0; }
    bool IsTaken() const { return isTaken; } // by somebody else; else the file can't be opened or locked

private:
    int handle = -1;
    bool isTaken = false;
};

}
