// The light of a scene: a hall at dusk with lamps below its ceiling, seen in every glossy surface.
#pragma once
#include "engine/base/Fields.h"
#include "engine/math/Vectors.h"

namespace engine {

struct Environment {
    // Colours are linear light, and may exceed 1.
    Vec3 toSun{-0.45f, 1.25f, -0.75f};
    Color sun{3.7f, 3.3f, 2.75f};
    Color above{0.27f, 0.25f, 0.38f}; // ambient light from the ceiling
    Color below{0.24f, 0.16f, 0.1f};  // and from the floor
    Color lamps{9, 8.1f, 6.8f};       // as they are seen in glossy things
    Color walls{0.035f, 0.025f, 0.06f}, ceiling{0.075f, 0.055f, 0.17f};
    Color dusk{0.3f, 0.1f, 0.2f};      // glow over the horizon at the far end
    Color spots;                       // pools of light below rows of spotlights
    float daylight = 1, spotlight = 1; // how strong the sun and these are
    float spotGap = 2.45f;             // metres between the rows, of which one hangs over the centre
    Vec3 center; // of the lane's surface, set by HallLight: lamps hang over it, floors mirror at its height
    float lampHeight = 3.2f;
    // How bright the picture is, how much bright spots glow in it, and how dark its corners are.
    float exposure = 0.95f, bloom = 0.12f, vignette = 0.55f;

    FIELDS(toSun, sun, above, below, lamps, walls, ceiling, dusk, spots, daylight, spotlight, spotGap,
           lampHeight, exposure, bloom, vignette)
};

}
