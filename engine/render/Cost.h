// What drawing costs: draw calls, triangles and graphics memory. Whoever draws or fills memory counts it
// here, and tools/bench reads it.
#pragma once
#include <cstdint>

namespace engine {

struct RenderCost {
    std::int64_t draws = 0, triangles = 0; // since they were last set to zero
    std::int64_t textureBytes = 0;         // on the graphics card now: pictures
    std::int64_t targetBytes = 0;          // and what is drawn into
    void CountDraw(std::int64_t newTriangles) {
        draws++;
        triangles += newTriangles;
    }
};
inline RenderCost renderCost;

}
