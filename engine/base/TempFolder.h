// A new temporary folder for tests and tools.
#pragma once
#include <filesystem>

namespace engine {

// The folder is deleted with this object, or when a signal such as that of Ctrl+C ends the program.
class TempFolder {
public:
    TempFolder(); // throws a fault when the disk has no place for it
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path operator/(const std::filesystem::path& name) const { return path / name; }

    const std::filesystem::path path;
};

}
