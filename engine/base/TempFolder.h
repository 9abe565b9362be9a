#pragma once
#include <filesystem>

namespace engine {

// A folder that nobody else has, gone with this object.
class TempFolder {
public:
    TempFolder(); // throws a fault when the disk has no place for it
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path operator/(const std::filesystem::path& name) const { return path / name; }

    const std::filesystem::path path;
};

}
