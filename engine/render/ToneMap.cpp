/*
 * Turns a target of folded light into screen colours, with a glow around what is bright. DrawGlow
 * shrinks the bright light down a chain of ever smaller targets and adds it up again on the way
 * back, so that the largest ends with the sum, which Draw then mixes into the last pass. A picture
 * too small for a chain gets no glow. Draw leaves the depth test and blending off.
 */
#include "engine/render/ToneMap.h"
#include "engine/base/Concat.h"
#include "engine/render/Environment.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/ShaderParts.h"

namespace engine {

namespace {

// The middle counts 4 and each corner 1, hence the division by 8. Only the first pass unfolds its
// light and picks what glows, by the brightest channel: 0.6 gives nothing, 1.3 half and 2 all of
// it.
constexpr const char* kShrinkShader = R"(
in vec2 vUv;
out vec4 oColor;
uniform sampler2D uPicture;
uniform vec2 uPixel;
uniform float uFirst;
vec3 LightAt(vec2 uv) {
    vec3 light = texture(uPicture, uv).rgb;
    return uFirst > 0.0 ? Unfold(light) : light;
}
void main() {
    vec3 light = LightAt(vUv) * 4.0;
    for (int i = 0; i < 4; i++) {
        vec2 corner = vec2(float(i & 1), float(i >> 1)) * 2.0 - 1.0;
        light += LightAt(vUv + corner * uPixel);
    }
    light /= 8.0;
    // Only what outshines its surroundings glows; the limit keeps single sparks from flickering.
    if (uFirst > 0.0) light = min(light, 12.0) * smoothstep(0.6, 2.0, max(light.r, max(light.g, light.b)));
    oColor = vec4(light, 1.0);
})";

// The weights add up to 1, as 4 / 12 + 4 / 6, so spreading keeps the brightness.
constexpr const char* kSpreadShader = R"(
in vec2 vUv;
out vec4 oColor;
uniform sampler2D uPicture;
uniform vec2 uPixel;
void main() {
    vec3 light = vec3(0.0);
    for (int i = 0; i < 4; i++) { // on the left and right, and not above or below: glows are a little wide
        vec2 corner = vec2(float(i & 1), float(i >> 1)) * 2.0 - 1.0;
        light += texture(uPicture, vUv + corner * uPixel * vec2(1.0, 0.0)).rgb / 12.0;
        light += texture(uPicture, vUv + corner * uPixel * 0.5).rgb / 6.0;
    }
    oColor = vec4(light, 1.0);
})";

// The least cover of 0.001 avoids a division by zero where alpha is 0. The squared distance from
// the middle is 0.5 in the corners, so a vignette of 0.4 leaves 1 - 0.4 * 0.5 = 0.8 of the light
// there.
constexpr const char* kScreenShader = R"(
in vec2 vUv;
out vec4 oColor;
uniform sampler2D uPicture, uGlow;
uniform vec3 uLook; // exposure, glow, vignette
void main() {
    vec4 light = texture(uPicture, vUv);
    vec3 glow = uLook.y > 0.0 ? texture(uGlow, vUv).rgb * uLook.y : vec3(0.0);
    vec2 middle = vUv - 0.5;
    // Pictures with a clear ground keep their edges: the curve is applied to the colour under the alpha.
    float cover = max(light.a, 0.001);
    vec3 color = Film((Unfold(light.rgb / cover) + glow) * uLook.x * (1.0 - uLook.z * dot(middle, middle)));
    oColor = vec4(color * light.a, light.a);
})";

struct Shrink {
    gl::Program program{kWholeTarget, Concat(kFilmCurve, kShrinkShader).c_str()};
    GLint pixel = program["uPixel"], first = program["uFirst"];
};
struct Spread {
    gl::Program program{kWholeTarget, kSpreadShader};
    GLint pixel = program["uPixel"];
};
struct LastPass {
    gl::Program program{kWholeTarget, Concat(kFilmCurve, kScreenShader).c_str()};
    GLint look = program["uLook"];
    LastPass() {
        program.Use();
        glUniform1i(program["uGlow"], 1);
    }
};

void SetPixel(GLint uniform, const RenderTarget& target) {
    glUniform2f(uniform, 1.f / float(target.Width()), 1.f / float(target.Height()));
}

}

ToneMap::ToneMap(int width, int height) {
    constexpr int kMostHalves = 6, kSmallest = 8; // pixels
    // 64 by 64 gives sides of 32, 16 and 8; 1920 by 1080 stops after six, at 30 by 16.
    for (int i = 0; i < kMostHalves && std::min(width, height) > kSmallest; i++) {
        width /= 2;
        height /= 2;
        halves.push_back(std::make_unique<RenderTarget>(
            width, height, RenderTarget::Options{.light = true, .depth = false}));
    }
}

ToneMap::~ToneMap() = default;

// `halves` may not be empty.
void ToneMap::DrawGlow(RenderTarget& light) {
    const auto& shrink = gl::Shared<Shrink>();
    shrink.program.Use();
    RenderTarget* from = &light;
    for (auto& half : halves) {
        half->Begin();
        from->Picture().Bind();
        SetPixel(shrink.pixel, *from);
        // The halves hold light that is already unfolded, so only `light` may be unfolded here.
        glUniform1f(shrink.first, from == &light ? 1 : 0);
        DrawWholeTarget();
        from = half.get();
    }
    const auto& spread = gl::Shared<Spread>();
    spread.program.Use();
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE);
    // From the smallest up, each is added to what shrinking left in the next larger one, which
    // therefore has to be kept until here. A single half skips this.
    for (std::size_t i = halves.size() - 1; i > 0; i--) {
        halves[i - 1]->Begin();
        halves[i]->Picture().Bind();
        SetPixel(spread.pixel, *halves[i]);
        DrawWholeTarget();
    }
    glDisable(GL_BLEND);
}

void ToneMap::Draw(RenderTarget& light, RenderTarget& screen, const Environment& environment, bool isOver) {
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    const bool glows = !halves.empty();
    if (glows) DrawGlow(light);

    const auto& last = gl::Shared<LastPass>();
    last.program.Use();
    // The first half holds the sum of them all, so this division makes it their mean: a bloom of
    // 0.6 over six halves counts each with 0.1.
    glUniform3f(last.look, environment.exposure, glows ? environment.bloom / float(halves.size()) : 0,
                environment.vignette);
    screen.Begin();
    if (glows) {
        glActiveTexture(GL_TEXTURE1);
        halves[0]->Picture().Bind();
        // Back to unit 0, or the next Bind would replace the glow.
        glActiveTexture(GL_TEXTURE0);
    }
    light.Picture().Bind();
    if (isOver) {
        glEnable(GL_BLEND);
        // The colour is already multiplied by its alpha, so it is added whole: an alpha of 0.25
        // keeps 0.75 of what the screen held.
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    DrawWholeTarget();
    glDisable(GL_BLEND);
}

}
