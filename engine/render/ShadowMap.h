// Where the sun doesn't reach: a picture of how far its light gets, as seen from the sun. SceneRenderer draws
// it anew for each of its pictures, and the lit shader compares with it.
#pragma once
#include "engine/render/GpuMesh.h"

namespace engine {

struct MeshItem;

class ShadowMap {
public:
    struct View {
        Matrix toMap; // from the world
        Vec2 blur;    // of the shadows' edges, as parts of the map
    };
    explicit ShadowMap(int size); // pixels of its sides
    ~ShadowMap();
    ShadowMap(const ShadowMap&) = delete;
    ShadowMap& operator=(const ShadowMap&) = delete;

    // `rough`: see MeshItem. Leaves its own target bound, which whoever draws next has to change.
    View Draw(std::span<const MeshItem> items, Vec3 toSun, bool rough);
    void Bind() const;

private:
    struct Caster { // of a shadow
        GpuMesh* mesh;
        const MeshItem* item;
        auto operator<=>(const Caster&) const = default;
    };
    std::int64_t Bytes() const { return std::int64_t(size) * size * 4; }
    Bounds FindCasters(std::span<const MeshItem> items, const Quat& toLight, bool rough);
    void DrawCasters(const Matrix& toMap);

    int size;
    std::uint32_t texture = 0, frame = 0; // OpenGL's names
    MeshInstances instances;
    std::vector<Caster> casters; // kept, as the next list, so that drawing allocates nothing
    std::vector<MeshInstance> places;
};

}
