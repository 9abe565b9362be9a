#include "engine/render/Occluders.h"
#include "engine/render/LitShader.h"
#include "engine/render/SceneRenderer.h"
#include "engine/render/Window.h"

namespace engine {

Occluders::Occluders() { glGenBuffers(1, &buffer); }

Occluders::~Occluders() {
    if (HasGraphics()) glDeleteBuffers(1, &buffer);
}

static bool IsSmall(const Box3& box) { return box.half.Length() < 0.5f; } // metres from its middle to its end
static Vec3 CenterOf(const Vec4& sphere) { return {sphere.x, sphere.y, sphere.z}; }

// Gives the instance the numbers of those near to its item, as long as it has room.
static_assert(LitProgram::kOccluders <= 256); // a number is a byte
static void AddNear(MeshInstance& instance, const MeshItem& item, std::span<const Vec4> spheres) {
    constexpr float kReach = 6; // radii; beyond that a sphere darkens by less than a thirtieth
    const Box3 box = item.mesh->BoxAt(item.place);
    auto free = instance.occluders.begin();
    for (std::size_t number = 1; number < spheres.size() && free != instance.occluders.end(); number++) {
        const Vec3 way = CenterOf(spheres[number]) - box.center;
        const float radius = spheres[number].w;
        const Vec3 gap{std::max(std::abs(way.x) - box.half.x, 0.f),
                       std::max(std::abs(way.y) - box.half.y, 0.f),
                       std::max(std::abs(way.z) - box.half.z, 0.f)};
        // A thing may have several meshes, of which none darkens the others.
        const bool isItself = IsSmall(box) && way.Length() < radius * 2;
        const bool isNear = gap.Length() <= radius * kReach;
        if (isItself || !isNear) continue;
        *free = std::uint8_t(number);
        ++free;
    }
}

void Occluders::Collect(std::span<const MeshItem> items, Vec3 viewer) {
    constexpr float kLeastRadius = 0.01f, kMostHeight = 1.6f; // metres; radii over its foot
    spheres.clear();
    for (const MeshItem& item : items) {
        if (!item.castsShadow) continue;
        const Box3 box = item.mesh->BoxAt(item.place);
        const float radius = std::min({box.half.x, box.half.y, box.half.z});
        const float height = std::min(box.half.y, kMostHeight * radius);
        if (radius > kLeastRadius && IsSmall(box))
            spheres.push_back({box.center.x, box.center.y - box.half.y + height, box.center.z, radius});
    }
    std::ranges::sort(spheres, {}, [&](const Vec4& sphere) { return (CenterOf(sphere) - viewer).Length(); });
    spheres.insert(spheres.begin(), Vec4{});
    if (spheres.size() > LitProgram::kOccluders) spheres.resize(LitProgram::kOccluders);
}

void Occluders::Find(std::span<const MeshItem> items, Vec3 viewer) {
    Collect(items, viewer);
    nearToItem.assign(items.size(), {});
    for (std::size_t i = 0; i < items.size(); i++) AddNear(nearToItem[i], items[i], spheres);

    spheres.resize(LitProgram::kOccluders); // the shader's array always has so many
    glBindBufferBase(GL_UNIFORM_BUFFER, LitProgram::kOccluderBlock, buffer);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(spheres.size() * sizeof(Vec4)), spheres.data(),
                 GL_STREAM_DRAW);
}

}
