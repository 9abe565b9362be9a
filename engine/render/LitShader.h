// The shaders of lit meshes, of their shadows, and of the hall behind them, each with the places of its
// uniforms. SceneRenderer sets and uses them.
#pragma once
#include "engine/render/Gl.h"

#include <cstddef>

namespace engine {

struct Environment;
class Material;

// Those of every program that shows the hall, or its reflection.
struct HallUniforms {
    explicit HallUniforms(const gl::Program& program);
    void Set(const Environment& environment) const;
    GLint center, lampHeight, lamps, walls, ceiling, dusk;
};

struct LitProgram {
    enum Kind : GLint { Solid, Mirroring, Unlit }; // of surfaces; a floor mirrors
    // Occluders are things that darken what is near them. The first one is none.
    static constexpr std::size_t kOccluders = 256;
    static constexpr GLuint kOccluderBlock = 0;
    static constexpr GLint kPictureUnit = 0, kShadowUnit = 1, kMirrorUnit = 2; // where textures are bound

    gl::Program program; // first: the others are looked up in it
    HallUniforms hall{program};
    GLint toClip = program["uToClip"], toShadow = program["uToShadow"], shadowBlur = program["uShadowBlur"],
          eye = program["uEye"], toSun = program["uToSun"], sun = program["uSun"], above = program["uAbove"],
          below = program["uBelow"], spots = program["uSpots"], spotGap = program["uSpotGap"],
          tint = program["uTint"], surface = program["uSurface"], textureArea = program["uTextureArea"],
          kind = program["uKind"], blends = program["uBlends"], targetSize = program["uTargetSize"],
          screen = program["uScreen"], // the target holds screen colours, and not light as Fold has it
        hasMirror = program["uHasMirror"];
    // Materials that dissolve have one of their own: it leaves out pixels, which makes all else slower, too.
    static const LitProgram& For(const Material& material);

protected:
    explicit LitProgram(const char* defines);
};

struct ShadowProgram {
    gl::Program program;
    GLint toClip = program["uToClip"];
    ShadowProgram();
};

// Draws the hall behind all meshes.
struct HallProgram {
    gl::Program program;
    HallUniforms hall{program};
    GLint eye = program["uEye"], right = program["uRight"], up = program["uUp"],
          forward = program["uForward"], screen = program["uScreen"];
    HallProgram();
};

}
