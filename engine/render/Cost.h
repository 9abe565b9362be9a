// Counters of draw calls and graphics memory, for tools/bench.
#pragma once
#include <cstdint>

namespace engine {

struct RenderCost {
    std::int64_t draws = 0, triangles = 0;          // since they were last set to zero
    std::int64_t textureBytes = 0, targetBytes = 0; // on the graphics card now
    void CountDraw(std::int64_t newTriangles) {
        draws++;
        triangles += newTriangles;
    }
};
inline RenderCost renderCost;

}
