/*
 * Draws the depth of all that casts shadows, as the sun sees it, into a square texture that each
 * Draw fits anew to the casters. FindCasters lists them and measures them along the light's axes,
 * Draw makes the matrix from that measure, and DrawCasters draws the same list, so the steps have
 * to keep this order. The texture can be read only with the View that came with it.
 */
#include "engine/render/ShadowMap.h"
#include "engine/render/Cost.h"
#include "engine/render/LitShader.h"
#include "engine/render/SceneRenderer.h"
#include "engine/render/Window.h"

namespace engine {

ShadowMap::ShadowMap(int size) : size(size) {
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size, size, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT,
                 nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    gl::SetSampling(GL_CLAMP_TO_EDGE, GL_LINEAR, GL_LINEAR);
    renderCost.targetBytes += Bytes();
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
    const GLenum none = GL_NONE;
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
}

ShadowMap::~ShadowMap() {
    renderCost.targetBytes -= Bytes();
    if (!HasGraphics()) return;
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &frame);
}

void ShadowMap::Bind() const { glBindTexture(GL_TEXTURE_2D, texture); }

// Lists all that casts shadows, and tells where their boxes lie, as seen from the sun.
Bounds ShadowMap::FindCasters(std::span<const MeshItem> items, const Quat& toLight, bool rough) {
    casters.clear();
    Bounds bounds;
    for (const MeshItem& item : items) {
        if (!item.castsShadow) continue;
        casters.push_back({item.SimpleMesh(rough), &item});
        const Box3 box = item.mesh->BoxAt(item.place);
        // All eight corners are turned, because a box can reach further along the light's axes
        // than along its own: halves of 1 and 1, turned by 45 degrees, reach 1.41.
        for (float x : {-box.half.x, box.half.x})
            for (float y : {-box.half.y, box.half.y})
                for (float z : {-box.half.z, box.half.z}) bounds.Add(toLight * (box.center + Vec3{x, y, z}));
    }
    return bounds;
}

ShadowMap::View ShadowMap::Draw(std::span<const MeshItem> items, Vec3 toSun, bool rough) {
    // The map's second axis follows the lane.
    const Quat toLight = Quat::LookRotation(-toSun.Normalized(), Vec3::Forward()).Inverse();
    const Bounds bounds = FindCasters(items, toLight, rough);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, size, size);
    glClear(GL_DEPTH_BUFFER_BIT);
    if (bounds.IsEmpty()) return {{{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 0, 1}}, {}}; // all outside: lit

    // Steps of a quarter metre keep shadows still while things move.
    constexpr float kStep = 0.25f, kSoftness = 0.012f; // metres
    // Rounds outwards and adds a step: 1.1 becomes 0.75 as a low end and 1.5 as a high one. Even a
    // flat caster gets a span of at least 0.5, so nothing below divides by zero.
    const auto down = [](float v) { return (std::floor(v / kStep) - 1) * kStep; };
    const auto up = [](float v) { return (std::ceil(v / kStep) + 1) * kStep; };
    const Vec3 low{down(bounds.low.x), down(bounds.low.y), down(bounds.low.z)};
    const Vec3 high{up(bounds.high.x), up(bounds.high.y), up(bounds.high.z)};
    const Vec3 span = high - low, sum = high + low;
    // Takes low to -1 and high to 1. From 1 to 3, span is 2 and sum is 4, so 3 becomes 3 - 2 = 1.
    const Matrix fit{{2 / span.x, 0, 0, 0, 0, 2 / span.y, 0, 0, 0, 0, 2 / span.z, 0, -sum.x / span.x,
                      -sum.y / span.y, -sum.z / span.z, 1}};
    // The blur is a length in metres over the span, so edges stay equally soft when the fit
    // changes: 0.012 over 6 metres is 0.002 of the map.
    const View view{fit * Matrix::Compose({}, toLight, Vec3::One()),
                    {kSoftness / span.x, kSoftness / span.y}};
    DrawCasters(view.toMap);
    return view;
}

void ShadowMap::DrawCasters(const Matrix& toMap) {
    const auto& shader = gl::Shared<ShadowProgram>();
    shader.program.Use();
    gl::Set(shader.toClip, toMap);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2.5f, 6);   // so that surfaces don't lie in their own shadow
    std::ranges::sort(casters); // by mesh: all places of one are drawn with one call
    // Place i belongs to caster i, so this has to come after the sort.
    places.resize(casters.size());
    for (std::size_t i = 0; i < casters.size(); i++) places[i].SetPlace(casters[i].item->place);
    instances.Fill(places);
    std::size_t first = 0;
    while (first < casters.size()) {
        GpuMesh* mesh = casters[first].mesh;
        // Finds a run of equal meshes: A, A, B gives a draw of 2 from 0 and one of 1 from 2.
        std::size_t end = first + 1;
        while (end < casters.size() && casters[end].mesh == mesh) end++;
        mesh->Draw(instances, first, end - first);
        first = end;
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

}
