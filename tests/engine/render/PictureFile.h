// With LANECREST_PICTURES set to a folder, tests keep what they draw there, in full size.
#pragma once
#include "engine/assets/ImageFile.h"

#include <cstdlib>
#include <fstream>

inline bool KeepsPictures() { return std::getenv("LANECREST_PICTURES"); }

inline void KeepPicture(const char* name, const engine::ImageData& image) {
    if (KeepsPictures())
        std::ofstream(std::filesystem::path(std::getenv("LANECREST_PICTURES")) / name, std::ios::binary)
            << engine::EncodePng(image);
}
