#pragma once
#include <filesystem>
#include <string>
#include <utility>

namespace engine {

// A file that only one process can hold, until that process ends at the latest. It contains a short text,
// which everybody may read.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file); // made where it is missing
    ~FileLock();
    FileLock(FileLock&& other) noexcept
        : handle(std::exchange(other.handle, -1)), isTaken(std::exchange(other.isTaken, false)),
          holder(other.holder) {}

    explicit operator bool() const { return handle >= 0; }
    bool IsTaken() const { return isTaken; } // by another process; else the file can't be opened or locked
    int Holder() const { return holder; }    // that process; 0 where it isn't known

    std::string Read() const;
    void Write(const std::string& text);

private:
    int handle = -1;
    bool isTaken = false;
    int holder = 0;
};

}
