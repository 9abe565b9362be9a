// Draws a band through points of the world, for LineRenderer and Trail.
#pragma once
#include "engine/base/Fields.h"

#include <span>

namespace engine {

class Batch;
class Material;

struct RibbonLook {
    Color startColor, endColor;
    float startWidth = 0.05f, endWidth = 0.05f; // metres
    bool lying = false;                         // flat on the floor instead of turned to the camera
    float fadeIn = 0;                           // metres from the start to where it has its full colour
    float fadeOut = 0;                          // and from where it loses that to the end
    FIELDS(startColor, endColor, startWidth, endWidth, lying, fadeIn, fadeOut)
};

// The material's texture keeps its proportions, and repeats along the band.
void DrawRibbon(Batch& quads, const Material& material, std::span<const Vec3> points, const RibbonLook& look,
                Vec3 eye);

}
