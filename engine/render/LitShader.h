// Shaders of lit meshes, their shadows and the hall behind them.
#pragma once
#include "engine/render/Gl.h"

#include <string>

namespace engine {

struct Environment;
class Material;

// What every program that shows the hall needs to know of it.
struct HallUniforms {
    explicit HallUniforms(const gl::Program& program);
    void Set(const Environment& environment) const;
    GLint center, lampHeight, lamps, walls, ceiling, dusk;
};

struct LitProgram {
    static constexpr GLuint kOccluderBlock = 0;
    static constexpr std::size_t kOccluders = 256; // the first is none
    static constexpr GLint kPictureUnit = 0, kShadowUnit = 1, kMirrorUnit = 2;

    gl::Program program;
    HallUniforms hall{program};
    GLint toClip = program["uToClip"], toShadow = program["uToShadow"], shadowBlur = program["uShadowBlur"],
          eye = program["uEye"], toSun = program["uToSun"], sun = program["uSun"], above = program["uAbove"],
          below = program["uBelow"], spots = program["uSpots"], spotGap = program["uSpotGap"],
          tint = program["uTint"], surface = program["uSurface"], textureArea = program["uTextureArea"],
          kind = program["uKind"], blends = program["uBlends"], targetSize = program["uTargetSize"],
          screen = program["uScreen"], hasMirror = program["uHasMirror"];
    // Dissolving surfaces discard pixels, which rules out early depth tests: they have a program of their
    // own.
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

// vec3 Film(vec3 light): from light to screen colours. Targets that hold light hold Fold(light), about as
// bright as it will look: the samples of a pixel then mix to a smooth edge, also where something bright meets
// the dark.
extern const char* const kFilmCurve;
extern const char* const
    kWholeTarget; // a vertex shader for one triangle over everything; vUv from the top left
void DrawWholeTarget();

}
