// Packs small pictures into one, the atlas, from which the game draws them by name.
#pragma once
#include "engine/render/ImageData.h"

#include <string>
#include <vector>

// What stays as it is along each edge when the sprite is stretched, in pixels.
struct Slice {
    int top = 0, right = 0, bottom = 0, left = 0;
};

struct Sprite {
    std::string name;
    Slice slice;
    engine::ImageData image;
};

// Writes OUTPUT.qoi, and OUTPUT.index with its size and lines "name x y width height slice". Throws
// std::runtime_error when the sprites don't fit.
void WriteAtlas(const std::string& output, const std::vector<Sprite>& sprites);
