// Draws lit meshes into a target: shadow map, mirrored view for reflecting floors, the view itself, bloom and
// tone map.
#pragma once
#include "engine/math/Vectors.h"

#include <memory>
#include <span>

namespace engine {

class Batch;
class GpuMesh;
class Material;
class RenderTarget;
struct Environment;
struct LitProgram;

enum class Reflection {
    Shown,
    Hidden,
    Copy // a mirror copy that its owner keeps in place: seen only in reflecting floors
};
std::span<const char* const> NamesOf(Reflection);

struct MeshItem {
    GpuMesh* mesh = nullptr;
    Material* material = nullptr;
    Matrix place;
    bool castsShadow = true;
    Reflection reflection = Reflection::Shown;
    GpuMesh* coarse = nullptr; // of the same size: for shadows, mirrors and from afar
    GpuMesh* rough = nullptr;  // for shadows and mirrors of plain pictures
};

// Where a picture is taken from.
struct Viewpoint {
    Vec3 position;
    Quat rotation;
    float lens = 60; // vertical angle in degrees
    float nearPlane = 0.05f, farPlane = 60;

    Matrix ToClip(float aspect) const;
};

struct RenderQuality {
    int samples = 4;
    int shadowSize = 2048;
    float mirrorScale = 0.5f; // 0: floors reflect only the hall
    bool bloom = true;
    float coarsePixels = 80; // from the middle of a thing to its end: smaller ones have their coarse mesh
    bool rough = false;      // shadows and mirrors of rough meshes

    static RenderQuality Plain() { return {0, 1024, 0.5f, false, 200, true}; } // for old laptops and phones
    static RenderQuality Least() { return {0, 512, 0, false, 200, true}; }     // where the processor draws
    bool operator==(const RenderQuality&) const = default;
};

class SceneRenderer {
public:
    explicit SceneRenderer(RenderQuality quality = {});
    ~SceneRenderer();

    // Without `hall` the things are drawn over what the target holds. `effects` may have quads in world
    // places.
    void Draw(RenderTarget& target, const Viewpoint& from, const Environment& environment,
              std::span<const MeshItem> items, bool hall = true, Batch* effects = nullptr);

private:
    GpuMesh* SimpleMesh(const MeshItem& item) const;
    struct Frame;
    struct View;
    struct Targets;

    void DrawShadows(Frame& frame);
    void FindOccluders(const Frame& frame);
    void DrawView(Frame& frame, RenderTarget& target, bool mirrored);
    void PutInOrder(const View& view);
    void SetScene(const View& view, const LitProgram& lit);
    void SetMaterial(const LitProgram& lit, const Material& material);
    void DrawHall(const View& view);
    Targets& TargetsFor(int width, int height, bool hall);

    RenderQuality quality;
    struct Resources;
    std::unique_ptr<Resources> resources;
};

}
