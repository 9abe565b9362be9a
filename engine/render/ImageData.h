// Pixels in memory: RGBA, 8 bits each, top row first, colours premultiplied by alpha.
#pragma once
#include <cstdint>
#include <vector>

namespace engine {

struct ImageData {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels; // width * height * 4
    bool IsEmpty() const { return pixels.empty(); }
};

}
