/*
 * Makes a folder with a unique name under the system's temporary path, and removes it with its
 * content when the object is destroyed.
 */
#pragma once
#include <filesystem>
#include <stdlib.h>

// A folder of its own for one test, gone afterwards.
class TempFolder {
public:
    TempFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "lanecrest_test_XXXXXX").string();
        // mkdtemp replaces the X's in place, so it needs a buffer that can be written.
        path = mkdtemp(name.data());
    }
    ~TempFolder() {
        // With an error code remove_all reports failures here instead of throwing out of a
        // destructor.
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
    TempFolder(const TempFolder&) = delete;
    std::filesystem::path operator/(const char* name) const { return path / name; }

    std::filesystem::path path;
};
