// A band through points, as lines and trails draw it.
#pragma once
#include "engine/base/Fields.h"

#include <span>

namespace engine {

class Batch;
class Material;

struct RibbonLook {
    Color startColor, endColor;
    float startWidth = 0.05f, endWidth = 0.05f;
    bool lying = false; // flat on the floor instead of turned to the camera
    float fadeIn = 0;   // metres until the start has its full color
    float fadeOut = 0;  // before the end
    FIELDS(startColor, endColor, startWidth, endWidth, lying, fadeIn, fadeOut)
};

// The texture keeps its proportions and repeats along u.
void DrawRibbon(Batch& quads, Material& material, std::span<const Vec3> points, const RibbonLook& look,
                Vec3 eye);

}
