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

Matrix Viewpoint::ToClip(float aspect) const {
    float scale = 1 / std::tan(ToRadians(lens) / 2), depth = farPlane - nearPlane;
    Matrix project{{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, (farPlane + nearPlane) / depth, 1, 0, 0,
                    -2 * farPlane * nearPlane / depth, 0}};
    return project * Matrix::Compose(position, rotation, Vec3::One()).Inverse();
}

namespace {

struct Box3 {
    Vec3 center, half;
};

Box3 BoxOf(const GpuMesh& mesh, const Matrix& place) {
    const float* m = place.m;
    Vec3 h = mesh.HalfSize();
    auto reach = [&](int row) {
        return std::abs(m[row]) * h.x + std::abs(m[row + 4]) * h.y + std::abs(m[row + 8]) * h.z;
    };
    return {place.Point(mesh.Center()), {reach(0), reach(1), reach(2)}};
}

bool IsMirroring(const Matrix& place) {
    Vec3 x{place.m[0], place.m[1], place.m[2]}, y{place.m[4], place.m[5], place.m[6]},
        z{place.m[8], place.m[9], place.m[10]};
    return Dot(Cross(x, y), z) < 0;
}

Matrix MirrorAt(float height) { return {{1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 2 * height, 0, 1}}; }

void Set(GLint uniform, Vec3 v) { glUniform3f(uniform, v.x, v.y, v.z); }
void Set(GLint uniform, const Color& c, float strength = 1) {
    glUniform3f(uniform, c.r * strength, c.g * strength, c.b * strength);
}

// Moves the near plane of a view from below onto a floor, so that nothing under it is drawn: graphics without
// clip planes can do that too, and no pixel is made in vain.
Matrix CutAt(float height, const Matrix& toClip) {
    const Matrix back = toClip.Inverse();
    auto along = [&](int axis) { return back.m[axis * 4 + 1] - height * back.m[axis * 4 + 3]; };
    const float far = std::abs(along(0)) + std::abs(along(1)) + along(2) + along(3);
    const float floor[] = {0, 1, 0, -height};
    Matrix cut = toClip;
    for (int i = 0; i < 4; i++) cut.m[i * 4 + 2] = 2 / far * floor[i] - toClip.m[i * 4 + 3];
    return cut;
}

bool IsSeen(const Box3& box, const Matrix& toClip) {
    const float* m = toClip.m;
    const Vec4 center = toClip.Project(box.center);
    for (int axis = 0; axis < 3; axis++)
        for (float side : {-1.f, 1.f}) {
            auto edge = [&](int i) { return m[i * 4 + 3] + side * m[i * 4 + axis]; };
            const float reach = std::abs(edge(0)) * box.half.x + std::abs(edge(1)) * box.half.y +
                                std::abs(edge(2)) * box.half.z;
            if (center.w + side * (&center.x)[axis] + reach < 0) return false;
        }
    return true;
}

void BeginLit(const LitProgram& lit) {
    lit.program.Use();
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

class OccluderBlock {
public:
    OccluderBlock() { glGenBuffers(1, &buffer); }
    OccluderBlock(const OccluderBlock&) = delete;
    ~OccluderBlock() {
        if (HasGraphics()) glDeleteBuffers(1, &buffer);
    }
    void Fill(std::vector<Vec4>& occluders) {
        occluders.resize(LitProgram::kOccluders);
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
        GLenum none = GL_NONE;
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
    std::int64_t lastUse = 0;
    std::unique_ptr<RenderTarget> light, mirror;
    std::unique_ptr<ToneMap> toneMap;
};

struct SceneRenderer::Resources {
    explicit Resources(const RenderQuality& quality) : shadows(quality.shadowSize) {}
    ShadowMap shadows;
    Texture white{{1, 1, {255, 255, 255, 255}}};
    std::vector<std::unique_ptr<Targets>> targets;
    std::int64_t uses = 0;
    // Kept between frames so that drawing allocates nothing.
    struct Seen {
        const MeshItem* item;
        GpuMesh* mesh;
        float distance;
        bool isMirrored; // its triangles turn the other way
        bool DrawsWith(const Seen& o) const {
            return mesh == o.mesh && item->material == o.item->material && isMirrored == o.isMirrored;
        }
    };
    std::vector<Seen> order;
    std::vector<std::pair<GpuMesh*, const MeshItem*>> casters;
    std::vector<Vec4> occluders;
    std::vector<MeshInstance> near; // by item: what darkens it
    std::vector<MeshInstance> places;
    MeshInstances instances;
    OccluderBlock block;
};

struct SceneRenderer::Frame {
    const Viewpoint& from;
    const Environment& environment;
    std::span<const MeshItem> items;
    bool hall;
    RenderTarget* mirror = nullptr;
    Matrix toShadow;
    Vec2 shadowBlur;
};

SceneRenderer::SceneRenderer(RenderQuality quality) : quality(quality) {}
SceneRenderer::~SceneRenderer() = default;

SceneRenderer::Targets& SceneRenderer::TargetsFor(int width, int height, bool hall) {
    auto& all = resources->targets;
    auto found = std::ranges::find_if(
        all, [&](auto& t) { return t->width == width && t->height == height && t->hall == hall; });
    if (found == all.end()) {
        // A window being resized asks for many sizes; only a few are in use at a time.
        if (all.size() >= 4) all.erase(std::ranges::min_element(all, {}, [](auto& t) { return t->lastUse; }));
        auto targets = std::make_unique<Targets>();
        targets->width = width;
        targets->height = height;
        targets->hall = hall;
        found = all.insert(all.end(), std::move(targets));
    }
    (*found)->lastUse = ++resources->uses;
    return **found;
}

void SceneRenderer::Draw(RenderTarget& target, const Viewpoint& from, const Environment& environment,
                         std::span<const MeshItem> items, bool hall, Batch* effects) {
    if (!HasGraphics()) return;
    if (!resources) resources = std::make_unique<Resources>(quality);
    Frame frame{from, environment, items, hall};
    int width = target.Width(), height = target.Height();
    Targets& targets = TargetsFor(width, height, hall);
    bool light = quality.bloom && gl::CanDrawLight();

    DrawShadows(frame);
    FindOccluders(frame);
    bool reflects = std::ranges::any_of(items, [](const MeshItem& item) { return item.material->mirrors; });
    if (reflects && quality.mirrorScale > 0) {
        if (!targets.mirror)
            targets.mirror = std::make_unique<RenderTarget>(
                int(float(width) * quality.mirrorScale), int(float(height) * quality.mirrorScale),
                RenderTarget::Options{.light = light, .opaque = true, .mipmaps = true});
        targets.mirror->Clear({0, 0, 0, 0});
        DrawView(frame, *targets.mirror, true);
        targets.mirror->Finish();
        frame.mirror = targets.mirror.get();
    }
    if (light && !targets.light) {
        targets.light = std::make_unique<RenderTarget>(
            width, height, RenderTarget::Options{.samples = quality.samples, .light = true, .opaque = hall});
        targets.toneMap = std::make_unique<ToneMap>(width, height, quality.bloom);
    }
    RenderTarget& view = light ? *targets.light : target;
    if (light)
        view.Clear({0, 0, 0, 0});
    else
        view.ClearDepth();
    DrawView(frame, view, false);
    if (effects) effects->Draw(view);
    if (!light) return;
    view.Finish();
    targets.toneMap->Draw(view, target, environment, !hall);
}

// For shadows and mirrors.
GpuMesh* SceneRenderer::SimpleMesh(const MeshItem& item) const {
    if (quality.rough && item.rough) return item.rough;
    return item.coarse ? item.coarse : item.mesh;
}

void SceneRenderer::DrawShadows(Frame& frame) {
    // The map covers the casters' boxes, seen from the sun; its first axis follows the lane.
    Vec3 ray = -frame.environment.toSun.Normalized();
    Quat facing = Quat::LookRotation(ray, Vec3::Forward());
    Quat toLight = facing.Inverse();
    Vec3 low{1e9f, 1e9f, 1e9f}, high = -low;
    auto& occluders = resources->occluders;
    auto& casters = resources->casters;
    occluders.clear();
    casters.clear();
    for (const MeshItem& item : frame.items) {
        if (!item.castsShadow) continue;
        casters.emplace_back(SimpleMesh(item), &item);
        Box3 box = BoxOf(*item.mesh, item.place);
        for (int corner = 0; corner < 8; corner++) {
            Vec3 sign{corner & 1 ? 1.f : -1.f, corner & 2 ? 1.f : -1.f, corner & 4 ? 1.f : -1.f};
            Vec3 p =
                toLight * (box.center + Vec3{sign.x * box.half.x, sign.y * box.half.y, sign.z * box.half.z});
            low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
            high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
        }
        // Small things also darken what they stand on, as a sphere near their foot.
        float radius = std::min({box.half.x, box.half.y, box.half.z});
        if (radius > 0.01f && box.half.Length() < 0.5f)
            occluders.push_back({box.center.x,
                                 box.center.y - box.half.y + std::min(box.half.y, 1.6f * radius),
                                 box.center.z, radius});
    }
    resources->shadows.Begin();
    if (low.x > high.x) {
        frame.toShadow = {{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 2, 0, 1}}; // everything outside: lit
        return;
    }
    // Steps of a quarter metre keep shadows still while things move.
    constexpr float kStep = 0.25f, kSoftness = 0.012f;
    auto down = [](float v) { return (std::floor(v / kStep) - 1) * kStep; };
    auto up = [](float v) { return (std::ceil(v / kStep) + 1) * kStep; };
    low = {down(low.x), down(low.y), down(low.z)};
    high = {up(high.x), up(high.y), up(high.z)};
    Vec3 size = high - low, sum = high + low;
    Matrix fit{{2 / size.x, 0, 0, 0, 0, 2 / size.y, 0, 0, 0, 0, 2 / size.z, 0, -sum.x / size.x,
                -sum.y / size.y, -sum.z / size.z, 1}};
    frame.toShadow = fit * Matrix::Compose({}, toLight, Vec3::One());
    frame.shadowBlur = {kSoftness / size.x, kSoftness / size.y};

    auto& shader = gl::Shared<ShadowProgram>();
    shader.program.Use();
    gl::Set(shader.toClip, frame.toShadow);
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2.5f, 6);
    std::ranges::sort(casters);
    auto& places = resources->places;
    places.resize(casters.size());
    for (std::size_t i = 0; i < casters.size(); i++) places[i].SetPlace(casters[i].second->place);
    resources->instances.Fill(places);
    for (std::size_t first = 0, next; first < casters.size(); first = next) {
        GpuMesh* mesh = casters[first].first;
        for (next = first + 1; next < casters.size() && casters[next].first == mesh;) next++;
        mesh->Draw(resources->instances, first, next - first);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// For each item the nearest to the viewer of those that are near to it.
void SceneRenderer::FindOccluders(const Frame& frame) {
    auto& occluders = resources->occluders;
    std::ranges::sort(occluders, {},
                      [&](const Vec4& o) { return (Vec3{o.x, o.y, o.z} - frame.from.position).Length(); });
    occluders.insert(occluders.begin(), Vec4{});
    const std::size_t count = std::min(occluders.size(), LitProgram::kOccluders);
    auto& near = resources->near;
    near.assign(frame.items.size(), {});
    for (std::size_t i = 0; i < near.size(); i++) {
        const MeshItem& item = frame.items[i];
        const Box3 box = BoxOf(*item.mesh, item.place);
        const bool isSmall = box.half.Length() < 0.5f;
        auto free = near[i].occluders.begin();
        for (std::size_t number = 1; number < count && free != near[i].occluders.end(); number++) {
            const Vec4& o = occluders[number];
            Vec3 way = Vec3{o.x, o.y, o.z} - box.center;
            Vec3 gap{std::max(std::abs(way.x) - box.half.x, 0.f), std::max(std::abs(way.y) - box.half.y, 0.f),
                     std::max(std::abs(way.z) - box.half.z, 0.f)};
            const bool isItself = isSmall && way.Length() < o.w * 2;
            if (!isItself && gap.Length() <= o.w * 6) *free++ = std::uint8_t(number);
        }
    }
    resources->block.Fill(occluders);
}

// One way of looking at a frame: as it is, or into a floor that mirrors.
struct SceneRenderer::View {
    const Frame& frame;
    RenderTarget& target;
    bool mirrored;
    Matrix mirror = MirrorAt(frame.environment.center.y);
    float aspect = float(target.Width()) / float(target.Height());
    Matrix toClip = mirrored ? CutAt(frame.environment.center.y, frame.from.ToClip(aspect) * mirror)
                             : frame.from.ToClip(aspect);
    Vec3 eye = mirrored ? mirror.Point(frame.from.position) : frame.from.position;

    Matrix PlaceOf(const MeshItem& item) const {
        return item.reflection == Reflection::Copy ? mirror * item.place : item.place;
    }
};

void SceneRenderer::DrawView(Frame& frame, RenderTarget& target, bool mirrored) {
    const View view{frame, target, mirrored};
    PutInOrder(view);
    const auto& order = resources->order;
    const LitProgram* lit = nullptr;
    const Material* material = nullptr;
    bool hallDrawn = !frame.hall;
    for (std::size_t first = 0, next; first < order.size(); first = next) {
        for (next = first + 1; next < order.size() && order[next].DrawsWith(order[first]);) next++;
        const MeshItem* item = order[first].item;
        if (item->material->Blends() && !hallDrawn) {
            DrawHall(view);
            lit = nullptr;
            hallDrawn = true;
        }
        const LitProgram& needed = LitProgram::For(*item->material);
        if (&needed != lit) SetScene(view, needed);
        if (&needed != lit || item->material != material) SetMaterial(needed, *item->material);
        lit = &needed;
        material = item->material;
        glFrontFace(order[first].isMirrored ? GL_CW : GL_CCW);
        order[first].mesh->Draw(resources->instances, first, next - first);
    }
    if (!hallDrawn) DrawHall(view);
    glFrontFace(GL_CCW);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
}

// What blends comes last, the furthest first. Of the others, near ones hide what is behind them.
void SceneRenderer::PutInOrder(const View& view) {
    auto& order = resources->order;
    order.clear();
    const float pixelsAtOne = float(view.target.Height()) / 2 / std::tan(ToRadians(view.frame.from.lens) / 2);
    for (const MeshItem& item : view.frame.items) {
        bool floor = item.material->mirrors;
        bool shown = view.mirrored ? item.reflection != Reflection::Hidden && !floor
                                   : item.reflection != Reflection::Copy;
        if (!shown) continue;
        const Matrix place = view.PlaceOf(item);
        const Box3 box = BoxOf(*item.mesh, place);
        if (!IsSeen(box, view.toClip)) continue;
        const float distance = (item.place.Point(item.mesh->Center()) - view.eye).Length();
        const bool isSmall = box.half.Length() * pixelsAtOne < quality.coarsePixels * distance;
        GpuMesh* mesh = view.mirrored ? SimpleMesh(item) : isSmall && item.coarse ? item.coarse : item.mesh;
        order.push_back({&item, mesh, distance, IsMirroring(place) != view.mirrored});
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
        places.push_back(resources->near[std::size_t(seen.item - view.frame.items.data())]);
        places.back().SetPlace(view.PlaceOf(*seen.item));
    }
    resources->instances.Fill(places);
}

void SceneRenderer::SetScene(const View& view, const LitProgram& lit) {
    const Frame& frame = view.frame;
    const Environment& environment = frame.environment;
    BeginLit(lit);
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
    bool blends = m.Blends();
    (m.texture ? *m.texture : resources->white).Bind();
    glUniform4f(lit.tint, m.tint.r, m.tint.g, m.tint.b, m.tint.a);
    glUniform4f(lit.surface, std::max(1 - m.smoothness, 0.05f), m.metallic, m.dissolve, m.glow);
    glUniform4f(lit.textureArea, m.textureScale.x, m.textureScale.y, m.textureOffset.x, m.textureOffset.y);
    glUniform1i(lit.kind, m.unlit ? 2 : m.mirrors);
    glUniform1i(lit.blends, blends);
    (blends ? glEnable : glDisable)(GL_BLEND);
    glDepthMask(!blends);
}

void SceneRenderer::DrawHall(const View& view) {
    auto& program = gl::Shared<HallProgram>();
    program.program.Use();
    program.hall.Set(view.frame.environment);
    float reach = std::tan(ToRadians(view.frame.from.lens) / 2);
    auto way = [&](Vec3 axis) {
        axis = view.frame.from.rotation * axis;
        return view.mirrored ? view.mirror.Direction(axis) : axis;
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
