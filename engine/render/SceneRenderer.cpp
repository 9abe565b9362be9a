#include "engine/render/SceneRenderer.h"
#include "engine/render/Batch.h"
#include "engine/render/Environment.h"
#include "engine/render/LitShader.h"
#include "engine/render/Material.h"
#include "engine/render/Occluders.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/ShaderParts.h"
#include "engine/render/ShadowMap.h"
#include "engine/render/Texture.h"
#include "engine/render/ToneMap.h"
#include "engine/render/Window.h"

#include <tuple>

namespace engine {

static constexpr const char* kReflectionNames[] = {"shown", "hidden", "copy"};
static_assert(std::size(kReflectionNames) == std::size_t(Reflection::Copy) + 1);
std::span<const char* const> NamesOf(Reflection) { return kReflectionNames; }

GpuMesh* MeshItem::SimpleMesh(bool isRough) const {
    if (isRough && rough) return rough;
    return coarse ? coarse : mesh;
}

Matrix Viewpoint::ToClip(float aspect) const {
    const float scale = 1 / std::tan(ToRadians(lens) / 2), depth = farPlane - nearPlane;
    const Matrix project{{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, (farPlane + nearPlane) / depth, 1, 0,
                          0, -2 * farPlane * nearPlane / depth, 0}};
    return project * Matrix::Compose(position, rotation, Vec3::One()).Inverse();
}

// ---- geometry

namespace {

bool TurnsInsideOut(const Matrix& place) {
    const Vec3 x{place.m[0], place.m[1], place.m[2]}, y{place.m[4], place.m[5], place.m[6]},
        z{place.m[8], place.m[9], place.m[10]};
    return Dot(Cross(x, y), z) < 0;
}

Matrix MirrorAt(float height) { return {{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 2 * height, 0, 1}}; }

// Moves the near plane of a view from below onto a floor, so that nothing under it is drawn (an oblique near
// plane, after Lengyel): graphics without clip planes can do that too, and no pixel is made in vain.
Matrix CutAt(float height, const Matrix& toClip) {
    const Matrix back = toClip.Inverse();
    const auto along = [&](int axis) { return back.m[axis * 4 + 1] - height * back.m[axis * 4 + 3]; };
    // How high over the floor the view's furthest corner is, which must stay in sight.
    const float far = std::abs(along(0)) + std::abs(along(1)) + along(2) + along(3);
    const float floor[] = {0, 1, 0, -height};
    Matrix cut = toClip;
    for (int i = 0; i < 4; i++) cut.m[i * 4 + 2] = 2 / far * floor[i] - toClip.m[i * 4 + 3];
    return cut;
}

void Set(GLint uniform, Vec3 v) { glUniform3f(uniform, v.x, v.y, v.z); }
void Set(GLint uniform, const Color& c, float strength = 1) {
    glUniform3f(uniform, c.r * strength, c.g * strength, c.b * strength);
}

// False when the whole box lies beyond one of the six sides of what is seen.
bool IsSeen(const Box3& box, const Matrix& toClip) {
    const float* m = toClip.m;
    const Vec4 center = toClip.Project(box.center);
    const float places[] = {center.x, center.y, center.z};
    for (int axis = 0; axis < 3; axis++)
        for (float side : {-1.f, 1.f}) {
            const auto edge = [&](int i) { return m[i * 4 + 3] + side * m[i * 4 + axis]; };
            const float reach = std::abs(edge(0)) * box.half.x + std::abs(edge(1)) * box.half.y +
                                std::abs(edge(2)) * box.half.z;
            if (center.w + side * places[axis] + reach < 0) return false;
        }
    return true;
}

}

struct SceneRenderer::Targets {
    int width, height;
    bool hall;
    std::int64_t lastUse = 0;                    // Resources::uses then
    std::unique_ptr<RenderTarget> light, mirror; // made when they are first needed
    std::unique_ptr<ToneMap> toneMap;            // made with `light`
};

struct SceneRenderer::Resources {
    explicit Resources(const RenderQuality& quality) : shadows(quality.shadowSize) {}
    ShadowMap shadows;
    Texture white{{1, 1, {255, 255, 255, 255}}};
    std::vector<std::unique_ptr<Targets>> targets;
    std::int64_t uses = 0;
    MeshInstances instances;
    Occluders occluders;

    // ---- lists of a view, kept so that drawing allocates nothing
    struct Seen {
        const MeshItem* item;
        GpuMesh* mesh;
        float distance;
        bool isInsideOut;                     // its triangles turn the other way
        bool DrawsWith(const Seen& o) const { // with one call
            return mesh == o.mesh && item->material == o.item->material && isInsideOut == o.isInsideOut;
        }
    };
    std::vector<Seen> order;
    std::vector<MeshInstance> places; // in the same order
};

struct SceneRenderer::Frame {
    const Viewpoint& from;
    const Environment& environment;
    std::span<const MeshItem> items;
    bool hall;
    bool drawsLight;                // into targets of its own, so that bright spots can glow
    RenderTarget* mirror = nullptr; // if a floor mirrors
    ShadowMap::View shadows;
};

// ---- a picture

SceneRenderer::SceneRenderer(RenderQuality quality) : quality(quality) {}
SceneRenderer::~SceneRenderer() = default;

void SceneRenderer::Draw(RenderTarget& target, const Viewpoint& from, const Environment& environment,
                         std::span<const MeshItem> items, bool hall, Batch* effects) {
    if (!HasGraphics()) return;
    if (!resources) resources = std::make_unique<Resources>(quality);
    Frame frame{.from = from,
                .environment = environment,
                .items = items,
                .hall = hall,
                .drawsLight = quality.bloom && gl::CanDrawLight()};
    Targets& targets = TargetsFor(target.Width(), target.Height(), hall);
    frame.shadows = resources->shadows.Draw(items, environment.toSun, quality.rough);
    resources->occluders.Find(items, from.position);
    const bool reflects =
        std::ranges::any_of(items, [](const MeshItem& item) { return item.material->mirrors; });
    if (reflects && quality.mirrorScale > 0) frame.mirror = DrawMirror(frame, targets);

    if (!frame.drawsLight) {
        target.ClearDepth();
        DrawView(frame, target, false);
        if (effects) effects->Draw(target);
        return;
    }
    if (!targets.light) {
        targets.light = std::make_unique<RenderTarget>(
            target.Width(), target.Height(),
            RenderTarget::Options{.samples = quality.samples, .light = true, .opaque = hall});
        targets.toneMap = std::make_unique<ToneMap>(target.Width(), target.Height());
    }
    targets.light->Clear({0, 0, 0, 0});
    DrawView(frame, *targets.light, false);
    if (effects) effects->Draw(*targets.light);
    targets.light->Finish();
    targets.toneMap->Draw(*targets.light, target, environment, !hall);
}

SceneRenderer::Targets& SceneRenderer::TargetsFor(int width, int height, bool hall) {
    constexpr std::size_t kMostSizes = 4; // in use at a time; a window being resized asks for many more
    auto& all = resources->targets;
    auto found = std::ranges::find_if(
        all, [&](auto& t) { return t->width == width && t->height == height && t->hall == hall; });
    if (found == all.end()) {
        const auto lastUseOf = [](auto& t) { return t->lastUse; };
        if (all.size() >= kMostSizes) all.erase(std::ranges::min_element(all, {}, lastUseOf));
        all.push_back(std::make_unique<Targets>(Targets{.width = width, .height = height, .hall = hall}));
        found = std::prev(all.end());
    }
    resources->uses++;
    (*found)->lastUse = resources->uses;
    return **found;
}

// ---- views

// As the viewer sees it, or from below a floor that mirrors.
struct SceneRenderer::View {
    View(const Frame& frame, const RenderTarget& target, bool isMirrored)
        : frame(frame), target(target), isMirrored(isMirrored) {
        toClip = frame.from.ToClip(aspect);
        eye = frame.from.position;
        if (!isMirrored) return;
        toClip = CutAt(frame.environment.center.y, toClip * mirror);
        eye = mirror.Point(eye);
    }
    bool Shows(const MeshItem& item) const {
        if (isMirrored) return item.reflection != Reflection::Hidden && !item.material->mirrors;
        return item.reflection != Reflection::Copy;
    }
    Matrix PlaceOf(const MeshItem& item) const { // where the view mirrors it from
        return item.reflection == Reflection::Copy ? mirror * item.place : item.place;
    }

    const Frame& frame;
    const RenderTarget& target;
    bool isMirrored;
    // These two are made of those above.
    Matrix mirror = MirrorAt(frame.environment.center.y);
    float aspect = float(target.Width()) / float(target.Height());
    Matrix toClip;
    Vec3 eye;
};

RenderTarget* SceneRenderer::DrawMirror(const Frame& frame, Targets& targets) {
    if (!targets.mirror) {
        targets.mirror = std::make_unique<RenderTarget>(
            int(float(targets.width) * quality.mirrorScale), int(float(targets.height) * quality.mirrorScale),
            RenderTarget::Options{.light = frame.drawsLight, .opaque = true, .mipmaps = true});
    }
    targets.mirror->Clear({0, 0, 0, 0});
    DrawView(frame, *targets.mirror, true);
    targets.mirror->Finish();
    return targets.mirror.get();
}

void SceneRenderer::DrawView(const Frame& frame, RenderTarget& target, bool isMirrored) {
    const View view(frame, target, isMirrored);
    PutInOrder(view);
    FillInstances(view);
    const auto blends = [](const auto& seen) { return seen.item->material->Blends(); };
    const auto& order = resources->order;
    const std::size_t firstBlending = std::size_t(std::ranges::find_if(order, blends) - order.begin());

    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    DrawMeshes(view, 0, firstBlending);
    if (frame.hall) DrawHall(view); // behind what blends
    DrawMeshes(view, firstBlending, order.size());
    glFrontFace(GL_CCW); // and the rest: back to what others expect
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
}

void SceneRenderer::DrawMeshes(const View& view, std::size_t first, std::size_t last) {
    const auto& order = resources->order;
    const LitProgram* lit = nullptr; // in use, as is the material
    const Material* material = nullptr;
    while (first < last) {
        std::size_t end = first + 1; // of those that are drawn with the same call
        while (end < last && order[end].DrawsWith(order[first])) end++;
        const Material& needed = *order[first].item->material;
        const LitProgram& neededLit = LitProgram::For(needed);
        if (&neededLit != lit) SetScene(view, neededLit);
        if (&neededLit != lit || &needed != material) SetMaterial(neededLit, needed);
        lit = &neededLit;
        material = &needed;
        glFrontFace(order[first].isInsideOut ? GL_CW : GL_CCW);
        order[first].mesh->Draw(resources->instances, first, end - first);
        first = end;
    }
}

// What blends comes last, the furthest first. Of the others, near ones hide what is behind them.
void SceneRenderer::PutInOrder(const View& view) {
    auto& order = resources->order;
    order.clear();
    const float pixelsAtOneMetre =
        float(view.target.Height()) / 2 / std::tan(ToRadians(view.frame.from.lens) / 2);
    for (const MeshItem& item : view.frame.items) {
        if (!view.Shows(item)) continue;
        const Matrix place = view.PlaceOf(item);
        const Box3 box = item.mesh->BoxAt(place);
        if (!IsSeen(box, view.toClip)) continue;
        const float distance = (box.center - view.eye).Length();
        const bool isSmall = box.half.Length() * pixelsAtOneMetre < quality.coarsePixels * distance;
        GpuMesh* mesh = isSmall && item.coarse ? item.coarse : item.mesh;
        if (view.isMirrored) mesh = item.SimpleMesh(quality.rough);
        order.push_back({&item, mesh, distance, TurnsInsideOut(place) != view.isMirrored});
    }
    std::ranges::sort(order, [&](const auto& a, const auto& b) {
        const Material &first = *a.item->material, &second = *b.item->material;
        if (first.renderQueue != second.renderQueue) return first.renderQueue < second.renderQueue;
        if (first.Blends()) return a.distance > b.distance;
        return std::tie(a.item->material, a.mesh, a.distance) <
               std::tie(b.item->material, b.mesh, b.distance);
    });
}

void SceneRenderer::FillInstances(const View& view) {
    auto& places = resources->places;
    places.clear();
    for (const auto& seen : resources->order) {
        places.push_back(resources->occluders.NearTo(std::size_t(seen.item - view.frame.items.data())));
        places.back().SetPlace(view.PlaceOf(*seen.item));
    }
    resources->instances.Fill(places);
}

void SceneRenderer::SetScene(const View& view, const LitProgram& lit) {
    const Frame& frame = view.frame;
    const Environment& environment = frame.environment;
    lit.program.Use();
    glEnable(GL_CULL_FACE);
    lit.hall.Set(environment);
    gl::Set(lit.toClip, view.toClip);
    gl::Set(lit.toShadow, frame.shadows.toMap);
    glUniform2f(lit.shadowBlur, frame.shadows.blur.x, frame.shadows.blur.y);
    Set(lit.eye, view.eye);
    Set(lit.toSun, environment.toSun.Normalized());
    Set(lit.sun, environment.sun, environment.daylight);
    Set(lit.above, environment.above);
    Set(lit.below, environment.below);
    Set(lit.spots, environment.spots, environment.spotlight);
    glUniform1f(lit.spotGap, environment.spotGap);
    glUniform2f(lit.targetSize, float(view.target.Width()), float(view.target.Height()));
    glUniform1i(lit.screen, !view.target.HoldsLight());
    glUniform1i(lit.hasMirror, frame.mirror != nullptr);
    glActiveTexture(GL_TEXTURE0 + LitProgram::kShadowUnit);
    resources->shadows.Bind();
    glActiveTexture(GL_TEXTURE0 + LitProgram::kMirrorUnit);
    if (frame.mirror)
        frame.mirror->Picture().Bind();
    else
        resources->white.Bind();
    glActiveTexture(GL_TEXTURE0);
}

void SceneRenderer::SetMaterial(const LitProgram& lit, const Material& m) {
    Texture& texture = m.texture ? *m.texture : resources->white;
    texture.Bind();
    glUniform4f(lit.tint, m.tint.r, m.tint.g, m.tint.b, m.tint.a);
    glUniform4f(lit.surface, std::max(1 - m.smoothness, 0.05f), m.metallic, m.dissolve, m.glow);
    glUniform4f(lit.textureArea, m.textureScale.x, m.textureScale.y, m.textureOffset.x, m.textureOffset.y);
    LitProgram::Kind kind = m.mirrors ? LitProgram::Mirroring : LitProgram::Solid;
    if (m.unlit) kind = LitProgram::Unlit;
    glUniform1i(lit.kind, kind);
    glUniform1i(lit.blends, m.Blends());
    gl::Switch(GL_BLEND, m.Blends());
    glDepthMask(!m.Blends());
}

void SceneRenderer::DrawHall(const View& view) {
    const auto& program = gl::Shared<HallProgram>();
    program.program.Use();
    program.hall.Set(view.frame.environment);
    // From the picture's middle up to its edge, a metre away.
    const float reach = std::tan(ToRadians(view.frame.from.lens) / 2);
    const auto way = [&](Vec3 axis) {
        axis = view.frame.from.rotation * axis;
        return view.isMirrored ? view.mirror.Direction(axis) : axis;
    };
    Set(program.eye, view.eye);
    Set(program.right, way({reach * view.aspect, 0, 0}));
    Set(program.up, way({0, reach, 0}));
    Set(program.forward, way({0, 0, 1}));
    glUniform1i(program.screen, !view.target.HoldsLight());
    glDisable(GL_CULL_FACE);
    DrawWholeTarget();
}

}
