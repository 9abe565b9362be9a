#pragma once
#include <filesystem>

namespace engine {

// A new temporary folder, deleted with this object, or when Ctrl+C ends the program.
class TempFolder {
public:
    TempFolder(); // throws a fault when the disk has no place for it
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path operator/(const std::filesystem::path& name) const { return path / name; }

    const std::filesystem::path path;
};

}
