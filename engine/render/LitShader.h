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
    // Occluders are things that darken what is near them. The first one is none.
    static constexpr std::size_t kOccluders = 256;
    static constexpr GLuint kOccluderBlock = 0;
    static constexpr GLint kPictureUnit = 0, kShadowUnit = 1, kMirrorUnit = 2; // where textures are bound

    gl::Program program;
    HallUniforms hall{program};
    GLint toClip = program["uToClip"], toShadow = program["uToShadow"], shadowBlur = program["uShadowBlur"],
          eye = program["uEye"], toSun = program["uToSun"], sun = program["uSun"], above = program["uAbove"],
          below = program["uBelow"], spots = program["uSpots"], spotGap = program["uSpotGap"],
          tint = program["uTint"], surface = program["uSurface"], textureArea = program["uTextureArea"],
          kind = program["uKind"], blends = program["uBlends"], targetSize = program["uTargetSize"],
          screen = program["uScreen"], hasMirror = program["uHasMirror"];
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

// The hall where no mesh is.
struct HallProgram {
    gl::Program program;
    HallUniforms hall{program};
    GLint eye = program["uEye"], right = program["uRight"], up = program["uUp"],
          forward = program["uForward"], screen = program["uScreen"];
    HallProgram();
};

// ---- for other shaders

// vec3 Film(vec3 light): from light to screen colours. Targets that hold light hold Fold(light), about as
// bright as it will look: the samples of a pixel then mix to a smooth edge, also where something bright meets
// the dark. Unfold is the way back.
extern const char* const kFilmCurve;

// A vertex shader for DrawWholeTarget, which draws one triangle over everything. vUv runs from the top left.
extern const char* const kWholeTarget;
void DrawWholeTarget();

}
