#include "engine/render/Batch.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/LitShader.h"
#include "engine/render/RenderTarget.h"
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
out vec3 vLook;
out float vShine;
flat out uint vKind;
void main() {
    vUv = aUv;
    vColor = aColor;
    vLook = vec3(float(aLook.y) / 255.0, float(int(aLook.z << 24) >> 24) / 127.0, float(aLook.w) / 255.0);
    vShine = aShine;
    vKind = aLook.x;
    gl_Position = uToClip * vec4(aPosition, 1.0);
    gl_Position.y = -gl_Position.y; // pictures start with the top row
})";

constexpr const char* kFragmentShader = R"(
in vec2 vUv;
in vec4 vColor;
in vec3 vLook;
in float vShine;
flat in uint vKind;
uniform sampler2D uPicture, uGlyphs, uSecond;
uniform float uCut, uSharper;
uniform bool uLight;
out vec4 oColor;
void main() {
    vec4 paint = vec4(1.0), color = vColor;
    if (vKind == 1u) {
        paint = texture(uPicture, vUv SHARPER);
    } else if (vKind == 3u) {
        paint = texture(uSecond, vUv SHARPER);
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
        color.rgb *= 1.0 + 2.0 * vLook.z;
    }
    color = vec4(color.rgb * color.a, color.a) * paint;
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), vLook.x);
    color.rgb += 0.7 * color.a * smoothstep(1.0, 0.2, abs(vShine));
    if (color.a < uCut) discard;
    if (uLight) {
        float cover = max(mix(color.a, 1.0, vLook.z), 0.004); // light that is added has no share of the pixel
        color.rgb = Fold(color.rgb / cover) * cover;
    }
    oColor = vec4(color.rgb, color.a * (1.0 - vLook.z));
})";

struct BatchProgram {
    gl::Program program;
    GLint toClip = program["uToClip"], cut = program["uCut"], light = program["uLight"],
          sharper = program["uSharper"];
    GLuint quadIndices = 0;
    std::uint32_t quadCount = 0;

    explicit BatchProgram(const char* sharper = "")
        : program(kVertexShader, Concat("#define SHARPER ", sharper, "\nconst float kGlyphSpread = ",
                                        kGlyphSpread, ".0;\n", kFilmCurve, kFragmentShader)
                                     .c_str()) {
        program.Use();
        glUniform1i(program["uPicture"], 0);
        glUniform1i(program["uGlyphs"], 1);
        glUniform1i(program["uSecond"], 2);
        glGenBuffers(1, &quadIndices);
    }
    ~BatchProgram() { glDeleteBuffers(1, &quadIndices); }

    void BindIndices(std::uint32_t quads) {
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, quadIndices);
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

// Apart, as asking for a smaller copy takes a twentieth of a frame where software draws.
struct SharperBatchProgram : BatchProgram {
    SharperBatchProgram() : BatchProgram(", uSharper") {}
};

void SetScissor(const Rect& pixels) {
    int x = int(std::lround(pixels.x)), y = int(std::lround(pixels.y));
    glScissor(x, y, std::max(0, int(std::lround(pixels.x + pixels.width)) - x),
              std::max(0, int(std::lround(pixels.y + pixels.height)) - y));
}

}

Batch::~Batch() {
    if (!vertexArray || !HasGraphics()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(1, &vertexBuffer);
}

BatchVertex* Batch::Append(Texture* texture, int count, BatchVertex::Kind kind) {
    Texture* Call::* slot = kind == BatchVertex::Glyph ? &Call::glyphs : &Call::picture;
    const auto hasRoom = [&](Texture* Call::* place) {
        return !texture || !(calls.back().*place) || calls.back().*place == texture;
    };
    if (fresh) {
        NextCall();
    } else if (!hasRoom(slot)) {
        if (kind == BatchVertex::Picture && hasRoom(&Call::second)) {
            kind = BatchVertex::Second;
            slot = &Call::second;
        } else {
            NextCall();
        }
    }
    if (texture) calls.back().*slot = texture;
    calls.back().quads += count;
    std::size_t first = vertices.size();
    BatchVertex blank;
    blank.kind = kind;
    vertices.resize(first + std::size_t(count) * 4, blank);
    return vertices.data() + first;
}

BatchVertex* Batch::Quads(int count) { return Append(nullptr, count, BatchVertex::Solid); }

BatchVertex* Batch::Quads(Texture& texture, int count, BatchVertex::Kind kind) {
    return Append(&texture, count, kind);
}

void Batch::Quad(Texture* texture, const Rect& place, const Rect& uv, const Color& color) {
    BatchVertex* corner = texture ? Quads(*texture, 1) : Quads(1);
    const Vec2 turns[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (Vec2 t : turns) {
        Vec2 p = place.Min() + place.Size() * t;
        corner->position = {p.x, p.y, 0};
        corner->uv = uv.Min() + uv.Size() * t;
        corner->color = PackColor(color);
        corner++;
    }
}

void Batch::NextCall() {
    state.firstQuad = std::uint32_t(vertices.size() / 4);
    calls.push_back(state);
    fresh = false;
}

void Batch::SetSpace(const Matrix& toClip, bool depthTest) {
    state.space = std::uint16_t(spaces.size());
    spaces.push_back({toClip, depthTest});
    fresh = true;
}

void Batch::SetClip(const std::optional<Rect>& pixels) {
    if ((state.clip ? clips[state.clip - 1] : std::optional<Rect>()) == pixels) return;
    state.clip = 0;
    if (pixels) {
        clips.push_back(*pixels);
        state.clip = std::uint16_t(clips.size());
    }
    fresh = true;
}

void Batch::BeginMask() {
    masks.push_back({calls.size(), calls.size()});
    state.stencil = Stencil::Raise;
    fresh = true;
}

void Batch::UseMask() {
    masks.back().endCall = calls.size();
    state.stencil = Stencil::Test;
    state.mask++;
    fresh = true;
}

void Batch::EndMask() {
    if (masks.empty() || state.stencil != Stencil::Test) throw Fault("EndMask without UseMask");
    for (std::size_t i = masks.back().firstCall; i < masks.back().endCall; i++) {
        Call undo = calls[i];
        undo.stencil = Stencil::Lower;
        undo.mask++;
        calls.push_back(undo);
    }
    masks.pop_back();
    state.mask--;
    fresh = true;
}

void Batch::Clear() {
    vertices.clear();
    calls.clear();
    spaces.clear();
    clips.clear();
    masks.clear();
    state = {};
    fresh = true;
}

float Batch::SetStencil(Stencil stencil, int mask, bool samples) {
    bool shape = stencil != Stencil::Test;
    (mask || shape ? glEnable : glDisable)(GL_STENCIL_TEST);
    glStencilFunc(GL_EQUAL, mask, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, !shape ? GL_KEEP : stencil == Stencil::Raise ? GL_INCR : GL_DECR);
    glColorMask(!shape, !shape, !shape, !shape);
    // With samples, the shape's edge is smooth: its alpha decides how many of them it covers.
    bool smooth = shape && samples;
    (smooth ? glEnable : glDisable)(GL_SAMPLE_ALPHA_TO_COVERAGE);
    return !shape ? 0.f : smooth ? 0.02f : 0.5f;
}

// Which of a picture's smaller copies to take, against the usual one. Pictures of the canvas are drawn for a
// pixel a unit: where they are shown smaller, the usual one is too soft, but a much larger one would flicker.
float Batch::Sharper(const Space& space, const RenderTarget& target) {
    if (space.depthTest) return 0;
    const float pixels = space.toClip.m[0] * float(target.Width()) / 2; // to a unit
    return std::clamp(std::log2(pixels) / 2, -0.5f, 0.f);
}

void Batch::Upload() {
    if (!vertexArray) {
        glGenVertexArrays(1, &vertexArray);
        glGenBuffers(1, &vertexBuffer);
        glBindVertexArray(vertexArray);
        glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
        auto attribute = [](int index, int size, GLenum type, std::size_t offset) {
            auto start = reinterpret_cast<const void*>(offset);
            glEnableVertexAttribArray(index);
            if (index == 3)
                glVertexAttribIPointer(index, size, type, sizeof(BatchVertex), start);
            else
                glVertexAttribPointer(index, size, type, type == GL_UNSIGNED_BYTE, sizeof(BatchVertex),
                                      start);
        };
        attribute(0, 3, GL_FLOAT, offsetof(BatchVertex, position));
        attribute(1, 2, GL_FLOAT, offsetof(BatchVertex, uv));
        attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(BatchVertex, color));
        attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(BatchVertex, kind));
        attribute(4, 1, GL_FLOAT, offsetof(BatchVertex, shine));
    }
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(BatchVertex), vertices.data(), GL_STREAM_DRAW);
}

void Batch::Draw(RenderTarget& target) {
    if (vertices.empty() || !HasGraphics()) return Clear();
    if (spaces.empty()) throw Fault("a batch needs a space");
    constexpr float kSeen = 0.01f;
    const bool isSharper =
        std::ranges::any_of(spaces, [&](const Space& space) { return Sharper(space, target) < -kSeen; });
    BatchProgram& shared = isSharper ? gl::Shared<SharperBatchProgram>() : gl::Shared<BatchProgram>();
    target.Begin();
    Upload();
    shared.BindIndices(std::uint32_t(vertices.size() / 4));

    shared.program.Use();
    glUniform1i(shared.light, target.HoldsLight());
    glUniform1f(shared.cut, 0);
    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    glPolygonOffset(-2, -8);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    int space = -1, clip = -1, mask = -1;
    Stencil stencil = Stencil::Test;
    for (Call& call : calls) {
        if (call.space != space) {
            space = call.space;
            gl::Set(shared.toClip, spaces[space].toClip);
            glUniform1f(shared.sharper, Sharper(spaces[space], target));
            // What lies on a floor must win against it.
            for (GLenum test : {GL_DEPTH_TEST, GL_POLYGON_OFFSET_FILL})
                (spaces[space].depthTest ? glEnable : glDisable)(test);
        }
        if (call.clip != clip) {
            clip = call.clip;
            (clip ? glEnable : glDisable)(GL_SCISSOR_TEST);
            if (clip) SetScissor(clips[clip - 1]);
        }
        if (call.mask != mask || call.stencil != stencil) {
            mask = call.mask;
            stencil = call.stencil;
            glUniform1f(shared.cut, SetStencil(stencil, mask, target.Samples()));
        }
        const std::pair<GLenum, Texture*> others[] = {{GL_TEXTURE1, call.glyphs}, {GL_TEXTURE2, call.second}};
        for (auto [unit, texture] : others) {
            if (!texture) continue;
            glActiveTexture(unit);
            texture->Bind();
            glActiveTexture(GL_TEXTURE0);
        }
        if (call.picture) call.picture->Bind();
        renderCost.CountDraw(call.quads * 2);
        glDrawElements(
            GL_TRIANGLES, GLsizei(call.quads * 6), GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(std::size_t(call.firstQuad) * 6 * sizeof(std::uint32_t)));
    }
    // It may be what is drawn into next.
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, 0);
    glActiveTexture(GL_TEXTURE0);
    for (GLenum used :
         {GL_BLEND, GL_POLYGON_OFFSET_FILL, GL_SCISSOR_TEST, GL_STENCIL_TEST, GL_SAMPLE_ALPHA_TO_COVERAGE})
        glDisable(used);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    Clear();
}

}
