#pragma once
#include <filesystem>
#include <string>

namespace game::server {

// A file that one process at a time holds, until the end of that process at the latest. It carries a short
// text, which everybody may read.
class FileLock {
public:
    explicit FileLock(const std::filesystem::path& file); // converts to false when somebody else holds it
    ~FileLock();
    FileLock(FileLock&& other) noexcept : handle(std::exchange(other.handle, -1)) {}
    explicit operator bool() const { return handle >= 0; }

    std::string Read() const;
    void Write(const std::string& text);

private:
    int handle = -1;
};

}
