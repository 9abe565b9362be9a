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

using namespace engine;

namespace {

constexpr float kFaint = 0.05f, kClear = 0.5f; // alpha

float Area(const Rect& place) { return place.width * place.height; }

// Not what is merely fast.
template <class Vec> bool IsJump(Vec way, Vec wayBefore, float far) {
    return way.Length() > far && (way - wayBefore).Length() > 0.7f * way.Length();
}

}

void Motion::LookAtInterface(Things& things) {
    const float height = Canvas::Main().Owner().rect->Size().y;
    for (const Seen& one : LookAtScreen()) {
        constexpr float kWhole = 0.9f;
        Thing& thing = things[&one.graphic->Owner()];
        thing.place = {one.place.x / height, one.place.y / height, one.place.width / height,
                       one.place.height / height};
        thing.alpha = one.alpha * one.light;
        thing.isWhole = Area(one.Part()) > kWhole * std::min(Area(one.place), Area(one.window));
    }
}

void Motion::LookAtLane(Things& things) {
    const game::RegularBowlingScene* lane = game::RegularBowlingScene::Instance();
    if (!lane || !lane->cameraController) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    constexpr float kFar = 0.2f, kTurn = 0.05f; // metres and radians in a frame
    const auto moved = [](Vec3& before, Vec3 now) { return now - std::exchange(before, now); };
    const Vec3 way = moved(eye, camera.Owner().Position()), turn = moved(direction, camera.Owner().Forward());
    const bool jumps = IsJump(way, eyeWay, kFar) || IsJump(turn, eyeTurn, kTurn);
    eyeWay = way;
    eyeTurn = turn;
    if (jumps) {
        Tell("jumped", {.name = Concat("the view, by ", std::round(way.Length() * 10) / 10, " m")});
        for (auto& [object, thing] : seen) thing.isWhole &= !thing.isOnLane; // all that has jumped with it
    }
    const float height = float(Screen::Height()), width = float(Screen::Width()) / height;
    std::vector<MeshItem> meshes;
    Batch quads;
    for (Renderer* renderer : Renderer::Active()) {
        const Object& object = renderer->Owner();
        if (!dynamic_cast<MeshView*>(renderer) || !(camera.layers >> object.layer & 1)) continue;
        meshes.clear();
        renderer->Show(camera.View(), meshes, quads);
        if (meshes.empty() || meshes[0].reflection == Reflection::Copy) continue;
        const Vec3 middle = meshes[0].place.Point(meshes[0].mesh->Center());
        const float size = meshes[0].place.Direction(meshes[0].mesh->HalfSize()).Length() / std::sqrt(3.f);
        const Vec3 at = camera.WorldToScreen(middle) / height,
                   end = camera.WorldToScreen(middle + camera.Owner().Rotation() * Vec3{size, 0, 0}) / height;
        const float radius = (end - at).XY().Length();
        const Rect place{at.x - radius, at.y - radius, 2 * radius, 2 * radius};
        constexpr float kSmall = 1e-4f;
        const float part = Area(Common(place, {0, 0, width, 1}));
        if (at.z > 0 && part > kSmall)
            things[&object] = {
                .place = place, .isWhole = !jumps && part > 0.99f * Area(place), .isOnLane = true};
    }
}

void Motion::Compare(const Thing& before, Thing& now) {
    now.name = before.name;
    now.way = now.place.Center() - before.place.Center();
    now.frames = before.frames + 1;
    if (!before.isWhole || !now.isWhole) return; // slides in or out
    if (before.alpha < kFaint && now.alpha > kClear)
        Tell("came", now);
    else if (before.alpha > kClear && now.alpha < kFaint)
        Tell("went", before);
    else if (constexpr float kFar = 0.03f; IsJump(now.way, before.way, kFar))
        Tell("jumped", now);
}

void Motion::Tell(const std::string& what, const Thing& thing) {
    auto& [largest, count] = told[Concat(what, ' ', thing.name.substr(0, thing.name.find('/')))];
    if (count++ == 0 || Area(thing.place) > Area(largest.place)) largest = thing;
}

void Motion::Look(int picture) {
    constexpr int kMoment = 6; // frames
    const bool goesOn = std::exchange(frame, Clock::FrameCount()) + 1 == Clock::FrameCount();
    Things now;
    told.clear();
    LookAtInterface(now);
    LookAtLane(now);
    for (auto& [object, thing] : now) {
        const auto before = seen.find(object);
        if (before != seen.end()) {
            Compare(before->second, thing);
            continue;
        }
        thing.name = NameOf(*object);
        if (thing.isWhole && thing.alpha > kClear) Tell("came", thing);
    }
    for (const auto& [object, thing] : seen) {
        if (now.contains(object) || !thing.isWhole) continue;
        if (thing.frames < kMoment)
            Tell("flashed", thing);
        else if (thing.alpha > kClear)
            Tell("went", thing);
    }
    seen = std::move(now);
    if (!goesOn) return; // somebody else has run frames
    for (const auto& [key, what] : told) {
        const auto& [thing, count] = what;
        list << std::to_string(100000 + picture).substr(1) << "  " << key.substr(0, key.find(' ')) << "  "
             << thing.name;
        if (count > 1) list << " and " << count - 1 << " more";
        list << '\n' << std::flush;
    }
}
