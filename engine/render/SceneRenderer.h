// Draws lit meshes into a target, in these steps: their shadows, as the sun sees them; for floors that
// mirror, the view from below; the view itself; and then its light becomes screen colours.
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

// What is seen of a mesh in floors that mirror.
enum class Reflection {
    Shown,
    Hidden,
    Copy // only there, and as it is: its owner puts it under the floor, as the mirror image of another one
};
std::span<const char* const> NamesOf(Reflection);

struct MeshItem {
    GpuMesh* mesh = nullptr;
    Material* material = nullptr;
    Matrix place; // from the mesh's own units to the world
    bool castsShadow = true;
    Reflection reflection = Reflection::Shown;
    // Simpler meshes of the same size, if there are any, for shadows and mirrors.
    GpuMesh* coarse = nullptr; // also for what is seen from afar
    GpuMesh* rough = nullptr;  // at low quality
    GpuMesh* SimpleMesh(bool isRough) const;
};

// Where a picture is taken from.
struct Viewpoint {
    Vec3 position;
    Quat rotation;
    float lens = 60; // vertical angle in degrees
    float nearPlane = 0.05f, farPlane = 60;

    Matrix ToClip(float aspect) const; // from the world to what OpenGL draws; `aspect`: width by height
};

struct RenderQuality {
    int samples = 4;          // for each pixel, for smooth edges
    int shadowSize = 2048;    // pixels of the shadow map's sides
    float mirrorScale = 0.5f; // of mirrored pictures; 0: floors reflect only the hall
    bool bloom = true;        // bright spots glow
    float coarsePixels = 80;  // things that reach less far from their middle are drawn by their coarse mesh
    bool rough = false;       // shadows and mirrors have rough meshes

    static RenderQuality Plain() { // for old laptops and phones
        return {.samples = 0, .shadowSize = 1024, .bloom = false, .coarsePixels = 200, .rough = true};
    }
    static RenderQuality Least() { // where the processor draws
        RenderQuality least = Plain();
        least.shadowSize = 512;
        least.mirrorScale = 0;
        return least;
    }
    bool operator==(const RenderQuality&) const = default;
};

class SceneRenderer {
public:
    explicit SceneRenderer(RenderQuality quality = {});
    ~SceneRenderer();

    // Without `hall`, all is drawn over what the target holds. `effects`: quads in places of the world.
    void Draw(RenderTarget& target, const Viewpoint& from, const Environment& environment,
              std::span<const MeshItem> items, bool hall = true, Batch* effects = nullptr);

private:
    struct Frame;   // one call of Draw
    struct View;    // one way of looking at it
    struct Targets; // for pictures of one size

    RenderTarget* DrawMirror(const Frame& frame, Targets& targets);
    void DrawView(const Frame& frame, RenderTarget& target, bool isMirrored);
    void PutInOrder(const View& view);
    void FillInstances(const View& view);
    void DrawMeshes(const View& view, std::size_t first, std::size_t last);
    void SetScene(const View& view, const LitProgram& lit);
    void SetMaterial(const LitProgram& lit, const Material& material);
    void DrawHall(const View& view);
    Targets& TargetsFor(int width, int height, bool hall);

    RenderQuality quality;
    struct Resources;
    std::unique_ptr<Resources> resources; // made by the first Draw
};

}
