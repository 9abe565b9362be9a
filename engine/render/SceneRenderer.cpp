#include "engine/render/SceneRenderer.h"
#include "engine/render/Batch.h"
#include "engine/render/Cost.h"
#include "engine/render/Environment.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/LitShader.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Texture.h"
#include "engine/render/ToneMap.h"
#include "engine/render/Window.h"

#include <tuple>

namespace engine {

std::span<const char* const> NamesOf(Reflection) {
    static constexpr const char* kNames[] = {"shown", "hidden", "copy"};
    return kNames;
}

Matrix Viewpoint::ToClip(float aspect) const {
    const float scale = 1 / std::tan(ToRadians(lens) / 2), depth = farPlane - nearPlane;
    const Matrix project{{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, (farPlane + nearPlane) / depth, 1, 0,
                          0, -2 * farPlane * nearPlane / depth, 0}};
    return project * Matrix::Compose(position, rotation, Vec3::One()).Inverse();
}

// ---- geometry

namespace {

struct Box3 {
    Vec3 center, half;
};

Box3 BoxOf(const GpuMesh& mesh, const Matrix& place) {
    const float* m = place.m;
    const Vec3 half = mesh.HalfSize();
    const auto reach = [&](int row) {
        return std::abs(m[row]) * half.x + std::abs(m[row + 4]) * half.y + std::abs(m[row + 8]) * half.z;
    };
    return {place.Point(mesh.Center()), {reach(0), reach(1), reach(2)}};
}

bool TurnsInsideOut(const Matrix& place) {
    const Vec3 x{place.m[0], place.m[1], place.m[2]}, y{place.m[4], place.m[5], place.m[6]},
        z{place.m[8], place.m[9], place.m[10]};
    return Dot(Cross(x, y), z) < 0;
}

Matrix MirrorAt(float height) { return {{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 2 * height, 0, 1}}; }

// Moves the near plane of a view from below onto a floor, so that nothing under it is drawn: graphics without
// clip planes can do that too, and no pixel is made in vain.
Matrix CutAt(float height, const Matrix& toClip) {
    const Matrix back = toClip.Inverse();
    const auto along = [&](int axis) { return back.m[axis * 4 + 1] - height * back.m[axis * 4 + 3]; };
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

// ---- what is kept on the graphics card

class OccluderBlock {
public:
    OccluderBlock() { glGenBuffers(1, &buffer); }
    OccluderBlock(const OccluderBlock&) = delete;
    ~OccluderBlock() {
        if (HasGraphics()) glDeleteBuffers(1, &buffer);
    }
    void Fill(std::vector<Vec4>& occluders) {
        occluders.resize(LitProgram::kOccluders); // the shader's array always has so many
        glBindBufferBase(GL_UNIFORM_BUFFER, LitProgram::kOccluderBlock, buffer);
        glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(occluders.size() * sizeof(Vec4)), occluders.data(),
                     GL_STREAM_DRAW);
    }

private:
    GLuint buffer = 0;
};

class ShadowMap {
public:
    explicit ShadowMap(int size) : size(size) {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, size, size, 0, GL_DEPTH_COMPONENT,
                     GL_UNSIGNED_INT, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        for (GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        renderCost.targetBytes += Bytes();
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    ShadowMap(const ShadowMap&) = delete;
    ~ShadowMap() {
        renderCost.targetBytes -= Bytes();
        if (!HasGraphics()) return;
        glDeleteTextures(1, &texture);
        glDeleteFramebuffers(1, &frame);
    }
    void Begin() {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glViewport(0, 0, size, size);
        glClear(GL_DEPTH_BUFFER_BIT);
    }
    void Bind() { glBindTexture(GL_TEXTURE_2D, texture); }

private:
    std::int64_t Bytes() const { return std::int64_t(size) * size * 4; }
    int size;
    GLuint texture = 0, frame = 0;
};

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
    OccluderBlock block;

    // ---- lists of a frame or view, kept so that drawing allocates nothing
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
    struct Caster { // of a shadow
        GpuMesh* mesh;
        const MeshItem* item;
        auto operator<=>(const Caster&) const = default;
    };
    std::vector<Caster> casters;
    std::vector<Vec4> occluders;          // spheres: place and radius
    std::vector<MeshInstance> nearToItem; // by item: its occluders alone
    std::vector<MeshInstance> places;
};

struct SceneRenderer::Frame {
    const Viewpoint& from;
    const Environment& environment;
    std::span<const MeshItem> items;
    bool hall;
    bool drawsLight;                // into targets of its own, so that bright spots can glow
    RenderTarget* mirror = nullptr; // if a floor mirrors
    Matrix toShadow;                // from the world to the shadow map
    Vec2 shadowBlur;
};

// ---- a picture

SceneRenderer::SceneRenderer(RenderQuality quality) : quality(quality) {}
SceneRenderer::~SceneRenderer() = default;

void SceneRenderer::Draw(RenderTarget& target, const Viewpoint& from, const Environment& environment,
                         std::span<const MeshItem> items, bool hall, Batch* effects) {
    if (!HasGraphics()) return;
    if (!resources) resources = std::make_unique<Resources>(quality);
    Frame frame{from, environment, items, hall, quality.bloom && gl::CanDrawLight()};
    Targets& targets = TargetsFor(target.Width(), target.Height(), hall);
    DrawShadows(frame);
    FindOccluders(frame);
    const bool reflects =
        std::ranges::any_of(items, [](const MeshItem& item) { return item.material->mirrors; });
    if (reflects && quality.mirrorScale > 0) DrawMirror(frame, targets);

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
        all.push_back(std::make_unique<Targets>(Targets{width, height, hall}));
        found = std::prev(all.end());
    }
    resources->uses++;
    (*found)->lastUse = resources->uses;
    return **found;
}

// For shadows and mirrors.
GpuMesh* SceneRenderer::SimpleMesh(const MeshItem& item) const {
    if (quality.rough && item.rough) return item.rough;
    return item.coarse ? item.coarse : item.mesh;
}

// ---- shadows

void SceneRenderer::DrawShadows(Frame& frame) {
    // The map covers the boxes of all that casts shadows, seen from the sun. Its first axis follows the lane.
    const Vec3 ray = -frame.environment.toSun.Normalized();
    const Quat toLight = Quat::LookRotation(ray, Vec3::Forward()).Inverse();
    auto& casters = resources->casters;
    casters.clear();
    Bounds bounds;
    for (const MeshItem& item : frame.items) {
        if (!item.castsShadow) continue;
        casters.push_back({SimpleMesh(item), &item});
        const Box3 box = BoxOf(*item.mesh, item.place);
        for (float x : {-box.half.x, box.half.x})
            for (float y : {-box.half.y, box.half.y})
                for (float z : {-box.half.z, box.half.z}) bounds.Add(toLight * (box.center + Vec3{x, y, z}));
    }
    resources->shadows.Begin();
    if (bounds.IsEmpty()) {
        frame.toShadow = {{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 0, 1}}; // everything outside: lit
        return;
    }
    // Steps of a quarter metre keep shadows still while things move.
    constexpr float kStep = 0.25f, kSoftness = 0.012f; // metres
    const auto down = [](float v) { return (std::floor(v / kStep) - 1) * kStep; };
    const auto up = [](float v) { return (std::ceil(v / kStep) + 1) * kStep; };
    const Vec3 low{down(bounds.low.x), down(bounds.low.y), down(bounds.low.z)};
    const Vec3 high{up(bounds.high.x), up(bounds.high.y), up(bounds.high.z)};
    const Vec3 size = high - low, sum = high + low;
    const Matrix fit{{2 / size.x, 0, 0, 0, 0, 2 / size.y, 0, 0, 0, 0, 2 / size.z, 0, -sum.x / size.x,
                      -sum.y / size.y, -sum.z / size.z, 1}};
    frame.toShadow = fit * Matrix::Compose({}, toLight, Vec3::One());
    frame.shadowBlur = {kSoftness / size.x, kSoftness / size.y};
    DrawCasters(frame);
}

void SceneRenderer::DrawCasters(const Frame& frame) {
    const auto& shader = gl::Shared<ShadowProgram>();
    shader.program.Use();
    gl::Set(shader.toClip, frame.toShadow);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2.5f, 6); // so that surfaces don't lie in their own shadow
    auto& casters = resources->casters;
    std::ranges::sort(casters); // by mesh: all places of one are drawn with one call
    auto& places = resources->places;
    places.resize(casters.size());
    for (std::size_t i = 0; i < casters.size(); i++) places[i].SetPlace(casters[i].item->place);
    resources->instances.Fill(places);
    std::size_t first = 0;
    while (first < casters.size()) {
        GpuMesh* mesh = casters[first].mesh;
        std::size_t end = first + 1;
        while (end < casters.size() && casters[end].mesh == mesh) end++;
        mesh->Draw(resources->instances, first, end - first);
        first = end;
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// ---- occluders: small things darken what is near them, as a sphere at their foot

static constexpr float kSmall = 0.5f; // metres from a thing's middle to its end
static Vec3 PlaceOf(const Vec4& occluder) { return {occluder.x, occluder.y, occluder.z}; }

// Gives the item the numbers of those near to it, the nearest to the viewer first, as long as it has room.
static void AddNearOccluders(MeshInstance& instance, const MeshItem& item, std::span<const Vec4> occluders) {
    const Box3 box = BoxOf(*item.mesh, item.place);
    const bool isSmall = box.half.Length() < kSmall;
    auto free = instance.occluders.begin();
    for (std::size_t number = 1; number < occluders.size() && free != instance.occluders.end(); number++) {
        const Vec3 way = PlaceOf(occluders[number]) - box.center;
        const float radius = occluders[number].w;
        const Vec3 gap{std::max(std::abs(way.x) - box.half.x, 0.f),
                       std::max(std::abs(way.y) - box.half.y, 0.f),
                       std::max(std::abs(way.z) - box.half.z, 0.f)};
        const bool isItself = isSmall && way.Length() < radius * 2;
        const bool isNear = gap.Length() <= radius * 6;
        if (isItself || !isNear) continue;
        *free = std::uint8_t(number);
        ++free;
    }
}

void SceneRenderer::FindOccluders(const Frame& frame) {
    auto& occluders = resources->occluders;
    occluders.clear();
    for (const MeshItem& item : frame.items) {
        if (!item.castsShadow) continue;
        const Box3 box = BoxOf(*item.mesh, item.place);
        const float radius = std::min({box.half.x, box.half.y, box.half.z});
        const float height = std::min(box.half.y, 1.6f * radius); // over its foot
        if (radius > 0.01f && box.half.Length() < kSmall)
            occluders.push_back({box.center.x, box.center.y - box.half.y + height, box.center.z, radius});
    }
    std::ranges::sort(occluders, {},
                      [&](const Vec4& o) { return (PlaceOf(o) - frame.from.position).Length(); });
    occluders.insert(occluders.begin(), Vec4{}); // number 0 is none
    if (occluders.size() > LitProgram::kOccluders) occluders.resize(LitProgram::kOccluders);

    auto& nearToItem = resources->nearToItem;
    nearToItem.assign(frame.items.size(), {});
    for (std::size_t i = 0; i < nearToItem.size(); i++)
        AddNearOccluders(nearToItem[i], frame.items[i], occluders);
    resources->block.Fill(occluders);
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
    Matrix PlaceOf(const MeshItem& item) const {
        return item.reflection == Reflection::Copy ? mirror * item.place : item.place;
    }

    const Frame& frame;
    const RenderTarget& target;
    bool isMirrored;
    Matrix mirror = MirrorAt(frame.environment.center.y);
    float aspect = float(target.Width()) / float(target.Height());
    Matrix toClip;
    Vec3 eye;
};

void SceneRenderer::DrawMirror(Frame& frame, Targets& targets) {
    if (!targets.mirror) {
        targets.mirror = std::make_unique<RenderTarget>(
            int(float(targets.width) * quality.mirrorScale), int(float(targets.height) * quality.mirrorScale),
            RenderTarget::Options{.light = frame.drawsLight, .opaque = true, .mipmaps = true});
    }
    targets.mirror->Clear({0, 0, 0, 0});
    DrawView(frame, *targets.mirror, true);
    targets.mirror->Finish();
    frame.mirror = targets.mirror.get();
}

void SceneRenderer::DrawView(const Frame& frame, RenderTarget& target, bool isMirrored) {
    const View view(frame, target, isMirrored);
    PutInOrder(view);
    const auto& order = resources->order;
    const LitProgram* lit = nullptr; // in use, as is the material
    const Material* material = nullptr;
    bool isHallDue = frame.hall;
    std::size_t first = 0;
    while (first < order.size()) {
        std::size_t end = first + 1; // of those that are drawn with the same call
        while (end < order.size() && order[end].DrawsWith(order[first])) end++;
        const Material& needed = *order[first].item->material;
        if (needed.Blends() && isHallDue) { // behind what blends
            DrawHall(view);
            isHallDue = false;
            lit = nullptr;
        }
        const LitProgram& neededLit = LitProgram::For(needed);
        if (&neededLit != lit) SetScene(view, neededLit);
        if (&neededLit != lit || &needed != material) SetMaterial(neededLit, needed);
        lit = &neededLit;
        material = &needed;
        glFrontFace(order[first].isInsideOut ? GL_CW : GL_CCW);
        order[first].mesh->Draw(resources->instances, first, end - first);
        first = end;
    }
    if (isHallDue) DrawHall(view);
    glFrontFace(GL_CCW);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
}

// What blends comes last, the furthest first. Of the others, near ones hide what is behind them.
void SceneRenderer::PutInOrder(const View& view) {
    auto& order = resources->order;
    order.clear();
    const float pixelsAtOneMetre =
        float(view.target.Height()) / 2 / std::tan(ToRadians(view.frame.from.lens) / 2);
    for (const MeshItem& item : view.frame.items) {
        const bool isInMirror = item.reflection != Reflection::Hidden && !item.material->mirrors;
        const bool isInView = item.reflection != Reflection::Copy;
        const bool isShown = view.isMirrored ? isInMirror : isInView;
        if (!isShown) continue;
        const Matrix place = view.PlaceOf(item);
        const Box3 box = BoxOf(*item.mesh, place);
        if (!IsSeen(box, view.toClip)) continue;
        const float distance = (item.place.Point(item.mesh->Center()) - view.eye).Length();
        const bool isSmall = box.half.Length() * pixelsAtOneMetre < quality.coarsePixels * distance;
        GpuMesh* mesh = isSmall && item.coarse ? item.coarse : item.mesh;
        if (view.isMirrored) mesh = SimpleMesh(item);
        order.push_back({&item, mesh, distance, TurnsInsideOut(place) != view.isMirrored});
    }
    std::ranges::sort(order, [&](const auto& a, const auto& b) {
        const Material &first = *a.item->material, &second = *b.item->material;
        if (first.renderQueue != second.renderQueue) return first.renderQueue < second.renderQueue;
        if (first.Blends()) return a.distance > b.distance;
        return std::tie(a.item->material, a.mesh, a.distance) <
               std::tie(b.item->material, b.mesh, b.distance);
    });
    auto& places = resources->places;
    places.clear();
    for (const auto& seen : order) {
        places.push_back(resources->nearToItem[std::size_t(seen.item - view.frame.items.data())]);
        places.back().SetPlace(view.PlaceOf(*seen.item));
    }
    resources->instances.Fill(places);
}

void SceneRenderer::SetScene(const View& view, const LitProgram& lit) {
    const Frame& frame = view.frame;
    const Environment& environment = frame.environment;
    lit.program.Use();
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glDepthFunc(GL_LEQUAL);
    lit.hall.Set(environment);
    gl::Set(lit.toClip, view.toClip);
    gl::Set(lit.toShadow, frame.toShadow);
    glUniform2f(lit.shadowBlur, frame.shadowBlur.x, frame.shadowBlur.y);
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
    constexpr GLint kSolid = 0, kMirroring = 1, kUnlit = 2; // as the shader has them
    GLint kind = m.mirrors ? kMirroring : kSolid;
    if (m.unlit) kind = kUnlit;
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
