#include "tools/stage/Motion.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/render/Camera.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/MeshView.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Sight.h"

#include <cmath>
#include <iomanip>

using namespace engine;

namespace {

constexpr float kFaint = 0.05f, kClear = 0.5f; // alpha

float Area(const Rect& place) { return place.width * place.height; }

// What is merely fast has moved as far in the frame before.
template <class Vec> bool IsJump(Vec way, Vec wayBefore, float far) {
    return way.Length() > far && (way - wayBefore).Length() > 0.7f * way.Length();
}

// The square around a mesh, in heights of the screen; none when it is behind the camera.
std::optional<Rect> SquareAround(const MeshItem& item, const Camera& camera) {
    const float height = float(Screen::Height());
    const Vec3 middle = item.place.Point(item.mesh->Center());
    const float size = item.place.Direction(item.mesh->HalfSize()).Length() / std::sqrt(3.f);
    const Vec3 side = middle + camera.Owner().Rotation() * Vec3{size, 0, 0};
    const Vec3 middleSeen = camera.WorldToScreen(middle) / height;
    const Vec3 sideSeen = camera.WorldToScreen(side) / height;
    if (middleSeen.z <= 0) return {};
    const float radius = (sideSeen - middleSeen).XY().Length();
    return Rect{middleSeen.x - radius, middleSeen.y - radius, 2 * radius, 2 * radius};
}

// Nothing for what is no mesh, a reflection, or nowhere in this camera's view.
std::optional<Rect> PlaceOfMesh(Renderer& renderer, const Camera& camera) {
    const bool isOnLayer = (camera.layers >> renderer.Owner().layer & 1) != 0; // that this camera shows
    if (!isOnLayer || !dynamic_cast<MeshView*>(&renderer)) return {};
    std::vector<MeshItem> meshes;
    Batch quads; // stays empty
    renderer.Show(camera.View(), meshes, quads);
    if (meshes.empty() || meshes[0].reflection == Reflection::Copy) return {};
    return SquareAround(meshes[0], camera);
}

}

void Motion::Look(int picture) {
    const std::int64_t frameBefore = frame;
    frame = Clock::FrameCount();
    findings.clear();
    Things now;
    LookAtInterface(now);
    LookAtLane(now);
    FindWhatCameOrJumped(now);
    FindWhatWent(now);
    seen = std::move(now);
    // Where frames have run without a look, things have had time to move.
    if (frame == frameBefore + 1) Write(picture);
}

void Motion::LookAtInterface(Things& things) {
    constexpr float kNearlyAll = 0.9f;
    const float height = Canvas::Main().Owner().rect->Size().y;
    for (const Seen& one : LookAtScreen()) {
        Thing& thing = things[NumberOf(one.graphic->Owner())];
        thing.object = &one.graphic->Owner();
        thing.place = {one.place.x / height, one.place.y / height, one.place.width / height,
                       one.place.height / height};
        thing.alpha = one.alpha * one.light;
        thing.isInFullView = Area(one.Part()) > kNearlyAll * std::min(Area(one.place), Area(one.window));
    }
}

void Motion::LookAtLane(Things& things) {
    const game::RegularBowlingScene* lane = game::RegularBowlingScene::Instance();
    hasViewJumped = false;
    if (!lane || !lane->cameraController) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    FollowView(camera);
    constexpr float kSmallestArea = 1e-4f, kNearlyAll = 0.99f;
    const Rect screen{0, 0, float(Screen::Width()) / float(Screen::Height()), 1};
    for (Renderer* renderer : Renderer::Active()) {
        const std::optional<Rect> place = PlaceOfMesh(*renderer, camera);
        const float areaSeen = place ? Area(Common(*place, screen)) : 0;
        if (areaSeen > kSmallestArea)
            things[NumberOf(renderer->Owner())] = {.object = &renderer->Owner(),
                                                   .place = *place,
                                                   .isInFullView =
                                                       !hasViewJumped && areaSeen > kNearlyAll * Area(*place),
                                                   .isOnLane = true};
    }
}

void Motion::FollowView(const Camera& camera) {
    constexpr float kFar = 0.2f, kTurn = 0.05f; // metres and radians in a frame
    const View before = view;
    view.eye = camera.Owner().Position();
    view.direction = camera.Owner().Forward();
    view.way = view.eye - before.eye;
    view.turn = view.direction - before.direction;
    hasViewJumped = IsJump(view.way, before.way, kFar) || IsJump(view.turn, before.turn, kTurn);
    if (hasViewJumped)
        Note("jumped", {.name = Concat("the view, by ", std::round(view.way.Length() * 10) / 10, " m")});
}

void Motion::FindWhatCameOrJumped(Things& now) {
    for (auto& [number, thing] : now) {
        const auto before = seen.find(number);
        if (before != seen.end()) {
            Compare(before->second, thing);
            continue;
        }
        thing.name = NameOf(*thing.object);
        if (thing.isInFullView && thing.alpha > kClear) Note("came", thing);
    }
}

void Motion::Compare(const Thing& before, Thing& now) {
    constexpr float kFar = 0.03f; // heights of the screen in a frame
    now.name = before.name;
    now.way = now.place.Center() - before.place.Center();
    now.framesBefore = before.framesBefore + 1;
    if (!before.isInFullView || !now.isInFullView) return; // it slides in or out
    if (before.alpha < kFaint && now.alpha > kClear)
        Note("came", now);
    else if (before.alpha > kClear && now.alpha < kFaint)
        Note("went", before);
    else if (IsJump(now.way, before.way, kFar))
        Note("jumped", now);
}

void Motion::FindWhatWent(const Things& now) {
    constexpr int kMoment = 6; // frames
    for (const auto& [number, thing] : seen) {
        if (now.contains(number) || !thing.isInFullView || (thing.isOnLane && hasViewJumped)) continue;
        if (thing.framesBefore < kMoment)
            Note("flashed", thing);
        else if (thing.alpha > kClear)
            Note("went", thing);
    }
}

void Motion::Note(const std::string& what, const Thing& thing) {
    const std::string window = thing.name.substr(0, thing.name.find('/'));
    Finding& finding = findings[{what, window}];
    if (finding.count == 0 || Area(thing.place) > Area(finding.largest.place)) finding.largest = thing;
    finding.count++;
}

void Motion::Write(int picture) {
    for (const auto& [key, finding] : findings) {
        list << std::setfill('0') << std::setw(5) << picture << "  " << key.first << "  "
             << finding.largest.name;
        if (finding.count > 1) list << " and " << finding.count - 1 << " more";
        list << '\n' << std::flush;
    }
}
