// How a batch is drawn: its shaders, and a draw call for each Batch::Call.
#include "engine/base/Concat.h"
#include "engine/base/Guard.h"
#include "engine/render/Batch.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/ShaderParts.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/text/GlyphField.h"

#include <cstddef>

namespace engine {

namespace {

constexpr const char* kVertexShader = R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec2 aUv;
layout(location = 2) in vec4 aColor;
layout(location = 3) in uvec4 aLook; // kind, tone, edge, glow
layout(location = 4) in float aShine;
uniform mat4 uToClip;
out vec2 vUv;
out vec4 vColor;
out vec3 vLook; // tone, edge, glow
out float vShine;
flat out uint vKind;
void main() {
    vUv = aUv;
    vColor = aColor;
    float edge = float(int(aLook.z << 24) >> 24); // the byte has a sign
    vLook = vec3(float(aLook.y) / 255.0, edge / 127.0, float(aLook.w) / 255.0);
    vShine = aShine;
    vKind = aLook.x;
    gl_Position = uToClip * vec4(aPosition, 1.0);
    gl_Position.y = -gl_Position.y; // pictures start with the top row
})";

static_assert(BatchVertex::Picture == 1 && BatchVertex::Glyph == 2 && BatchVertex::Second == 3); // as below
constexpr const char* kFragmentShader = R"(
in vec2 vUv;
in vec4 vColor;
in vec3 vLook; // tone, edge, glow
in float vShine;
flat in uint vKind;
uniform sampler2D uPicture, uGlyphs, uSecond;
uniform float uCut;
uniform bool uLight;
out vec4 oColor;
#ifdef SHARPER
uniform float uSharper;
#define PAINT(picture) texture(picture, vUv, uSharper)
#else
#define PAINT(picture) texture(picture, vUv)
#endif
void main() {
    vec4 paint = vec4(1.0), color = vColor;
    if (vKind == 1u) {
        paint = PAINT(uPicture);
    } else if (vKind == 3u) {
        paint = PAINT(uSecond);
    } else if (vKind == 2u) {
        // From the size on the screen: the field hardly changes between strokes that are closer than a pixel.
        vec2 size = vec2(textureSize(uGlyphs, 0));
        float texels = 0.7 * length(vec4(dFdx(vUv) * size, dFdy(vUv) * size)); // to a pixel
        float width = 0.6 * texels / (2.0 * kGlyphSpread);
        float edge = min(vLook.y, 1.0 - 2.0 * width); // fades out before the field ends
        paint = vec4(smoothstep(-width, width, texture(uGlyphs, vUv).r - 0.5 + 0.5 * edge));
    }
    if (uLight) { // the cheap way from screen colours to light, as in the lit shader
        color.rgb *= color.rgb;
        paint.rgb *= paint.rgb / max(paint.a, 0.004);
        color.rgb *= 1.0 + 2.0 * vLook.z; // up to three times as bright
    }
    color = vec4(color.rgb * color.a, color.a) * paint;
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), vLook.x);
    color.rgb += 0.7 * color.a * smoothstep(1.0, 0.2, abs(vShine)); // the band of light
    if (color.a < uCut) discard;
    if (uLight) {
        float cover = max(mix(color.a, 1.0, vLook.z), 0.004); // light that is added has no share of the pixel
        color.rgb = Fold(color.rgb / cover) * cover;
    }
    oColor = vec4(color.rgb, color.a * (1.0 - vLook.z));
})";

struct BatchProgram {
    gl::Program program;
    GLint toClip = program["uToClip"], cut = program["uCut"], light = program["uLight"];
    GLint sharper = program["uSharper"]; // elsewhere than in SharperBatchProgram, setting it does nothing

    explicit BatchProgram(const char* defines = "")
        : program(kVertexShader, Concat(defines, "const float kGlyphSpread = ", kGlyphSpread, ".0;\n",
                                        kFilmCurve, kFragmentShader)
                                     .c_str()) {
        program.Use();
        glUniform1i(program["uPicture"], 0);
        glUniform1i(program["uGlyphs"], 1);
        glUniform1i(program["uSecond"], 2);
    }
};

// Chooses among a picture's smaller copies; see MipmapBias. A program of its own, since that takes a
// twentieth of a frame where the processor draws.
struct SharperBatchProgram : BatchProgram {
    SharperBatchProgram() : BatchProgram("#define SHARPER\n") {}
};

// The two triangles of each quad, the same for all batches.
struct QuadIndices {
    GLuint buffer = 0;
    std::uint32_t quadCount = 0; // that it is for
    QuadIndices() { glGenBuffers(1, &buffer); }
    ~QuadIndices() { glDeleteBuffers(1, &buffer); }

    void BindFor(std::uint32_t quads) { // to the vertex array that is bound
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer);
        if (quads <= quadCount) return;
        quadCount = std::max(quads, quadCount * 2 + 1024);
        std::vector<std::uint32_t> indices;
        indices.reserve(quadCount * 6);
        for (std::uint32_t first = 0; first < quadCount * 4; first += 4)
            for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(std::uint32_t), indices.data(),
                     GL_STATIC_DRAW);
    }
};

// Which of a picture's smaller copies to take, against the usual one. Pictures of the canvas are drawn for a
// pixel a unit: where they are shown smaller, the usual one is too soft, but a much larger one would flicker.
float MipmapBias(const Matrix& toClip, bool isInWorld, const RenderTarget& target) {
    if (isInWorld) return 0;
    const float pixelsPerUnit = toClip.m[0] * float(target.Width()) / 2;
    return std::clamp(std::log2(pixelsPerUnit) / 2, -0.5f, 0.f);
}

void SetScissor(const Rect& pixels) {
    const int x = int(std::lround(pixels.x)), y = int(std::lround(pixels.y));
    glScissor(x, y, std::max(0, int(std::lround(pixels.x + pixels.width)) - x),
              std::max(0, int(std::lround(pixels.y + pixels.height)) - y));
}

}

Batch::~Batch() {
    if (!vertexArray || !HasGraphics()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(1, &vertexBuffer);
}

// Tells the vertex array that is bound where the parts of a vertex are. Numbered as in the vertex shader.
static void DescribeVertices() {
    const auto placeOf = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };
    const auto add = [&](GLuint index, int size, GLenum type, std::size_t offset) { // bytes become 0..1
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, type == GL_UNSIGNED_BYTE, sizeof(BatchVertex),
                              placeOf(offset));
    };
    add(0, 3, GL_FLOAT, offsetof(BatchVertex, position));
    add(1, 2, GL_FLOAT, offsetof(BatchVertex, uv));
    add(2, 4, GL_UNSIGNED_BYTE, offsetof(BatchVertex, color));
    static_assert(offsetof(BatchVertex, glow) == offsetof(BatchVertex, kind) + 3);
    glEnableVertexAttribArray(3); // kind, tone, edge and glow, which stay whole numbers
    glVertexAttribIPointer(3, 4, GL_UNSIGNED_BYTE, sizeof(BatchVertex), placeOf(offsetof(BatchVertex, kind)));
    add(4, 1, GL_FLOAT, offsetof(BatchVertex, shine));
}

void Batch::Upload() {
    const bool isNew = !vertexArray;
    if (isNew) {
        glGenVertexArrays(1, &vertexArray);
        glGenBuffers(1, &vertexBuffer);
    }
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    if (isNew) DescribeVertices();
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(BatchVertex), vertices.data(), GL_STREAM_DRAW);
}

// Makes the draw calls one after another. Each only sets what differs from the one before.
class Batch::Drawing {
public:
    Drawing(const Batch& batch, RenderTarget& target)
        : batch(batch), target(target), program(ProgramFor(batch, target)) {}

    // After Upload, which has bound the vertex array.
    void Begin() {
        gl::Shared<QuadIndices>().BindFor(std::uint32_t(batch.vertices.size() / 4));
        program.program.Use();
        glUniform1i(program.light, target.HoldsLight());
        glUniform1f(program.cut, 0);
        glDisable(GL_CULL_FACE);
        glDepthMask(GL_FALSE);
        glPolygonOffset(-2, -8); // see SetSpace
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }

    void Draw(const Call& call) {
        if (!before || call.space != before->space) SetSpace(batch.spaces[call.space]);
        if (!before || call.clip != before->clip) SetClip(call);
        if (!before || call.mask != before->mask || call.stencil != before->stencil) SetStencil(call);
        before = &call;
        if (call.glyphs) BindTo(GL_TEXTURE1, *call.glyphs);
        if (call.second) BindTo(GL_TEXTURE2, *call.second);
        if (call.picture) call.picture->Bind();
        renderCost.CountDraw(call.quads * 2);
        const std::size_t firstIndex = std::size_t(call.firstQuad) * 6;
        glDrawElements(GL_TRIANGLES, GLsizei(call.quads * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(firstIndex * sizeof(std::uint32_t)));
    }

    // Leaves everything as others expect it, but depth test and culling, which everybody sets.
    static void End() {
        glActiveTexture(GL_TEXTURE2);
        glBindTexture(GL_TEXTURE_2D, 0); // it may be what is drawn into next
        glActiveTexture(GL_TEXTURE0);
        for (GLenum used : {GL_BLEND, GL_POLYGON_OFFSET_FILL, GL_SCISSOR_TEST, GL_STENCIL_TEST,
                            GL_SAMPLE_ALPHA_TO_COVERAGE})
            glDisable(used);
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        glDepthMask(GL_TRUE);
    }

private:
    static BatchProgram& ProgramFor(const Batch& batch, const RenderTarget& target) {
        constexpr float kSeen = 0.01f;
        const bool isSharper = std::ranges::any_of(batch.spaces, [&](const Space& space) {
            return MipmapBias(space.toClip, space.depthTest, target) < -kSeen;
        });
        if (isSharper) return gl::Shared<SharperBatchProgram>();
        return gl::Shared<BatchProgram>();
    }

    void SetSpace(const Space& space) {
        gl::Set(program.toClip, space.toClip);
        glUniform1f(program.sharper, MipmapBias(space.toClip, space.depthTest, target));
        gl::Switch(GL_DEPTH_TEST, space.depthTest);
        gl::Switch(GL_POLYGON_OFFSET_FILL, space.depthTest); // what lies on a floor must win against it
    }

    void SetClip(const Call& call) {
        gl::Switch(GL_SCISSOR_TEST, call.clip != 0);
        if (call.clip) SetScissor(batch.clips[call.clip - 1]);
    }

    void SetStencil(const Call& call) {
        const bool isShape = call.stencil != Stencil::Test;
        GLenum change = GL_KEEP;
        if (call.stencil == Stencil::Raise) change = GL_INCR;
        if (call.stencil == Stencil::Lower) change = GL_DECR;
        gl::Switch(GL_STENCIL_TEST, call.mask > 0 || isShape);
        glStencilFunc(GL_EQUAL, call.mask, 0xff);
        glStencilOp(GL_KEEP, GL_KEEP, change);
        glColorMask(!isShape, !isShape, !isShape, !isShape);
        // With samples, the shape's edge is smooth: its alpha decides how many of them it covers.
        const bool isSmooth = isShape && target.Samples() > 0;
        gl::Switch(GL_SAMPLE_ALPHA_TO_COVERAGE, isSmooth);
        float leastAlpha = 0; // of pixels that are drawn
        if (isShape) leastAlpha = isSmooth ? 0.02f : 0.5f;
        glUniform1f(program.cut, leastAlpha);
    }

    static void BindTo(GLenum unit, Texture& texture) {
        glActiveTexture(unit);
        texture.Bind();
        glActiveTexture(GL_TEXTURE0);
    }

    const Batch& batch;
    RenderTarget& target;
    BatchProgram& program;
    const Call* before = nullptr;
};

void Batch::Draw(RenderTarget& target) {
    if (vertices.empty() || !HasGraphics()) return Clear();
    if (spaces.empty()) throw Fault("a batch needs a space");
    Drawing drawing(*this, target);
    target.Begin();
    Upload();
    drawing.Begin();
    for (const Call& call : calls) drawing.Draw(call); // throws nothing
    drawing.End();
    Clear();
}

}
