// With LANECREST_PICTURES set to a folder, tests keep what they draw there, in full size.
#pragma once
#include "engine/assets/ImageFile.h"

#include <cstdlib>
#include <fstream>

inline const char* PicturesFolder() { return std::getenv("LANECREST_PICTURES"); }
inline bool KeepsPictures() { return PicturesFolder() != nullptr; }

inline void KeepPicture(const char* name, const engine::ImageData& image) {
    if (!KeepsPictures()) return;
    std::ofstream file(std::filesystem::path(PicturesFolder()) / name, std::ios::binary);
    file << engine::EncodePng(image);
}
