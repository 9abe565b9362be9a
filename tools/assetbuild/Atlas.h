// Many small pictures on one page.
#pragma once
#include "engine/render/ImageData.h"

#include <string>
#include <vector>

struct Sprite {
    std::string name;
    std::string slice = "0 0 0 0"; // top right bottom left
    engine::ImageData image;
};

// Writes OUTPUT.qoi and OUTPUT.index; throws std::runtime_error when they don't fit.
void WriteAtlas(const std::string& output, const std::vector<Sprite>& sprites);
