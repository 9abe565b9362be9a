// What stands on the lane has a shadow, or it would float.
#include "engine/physics/RigidBody.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Scene.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

class LaneShadows final : public Expectation {
    void EachFrame() override {
        constexpr int kEach = 10; // frames
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane || ++frames % kEach != 0) return;
        for (Scene* scene : Scene::All())
            for (auto& root : scene->Roots())
                for (const RigidBody* body : root->AllInChildren<RigidBody>(false))
                    if (Stands(body->Owner(), lane->Geometry())) Look(body->Owner());
    }

    static bool Stands(const Object& object, const LaneGeometry& lane) {
        constexpr float kSunk = 0.01f, kRack = 1; // metres
        const auto* ball = object.Get<BowlingBall>();
        const Vec3 place = object.Position() - Vec3::Up() * (ball ? ball->realRadius() : 0);
        const float along = lane.Along(place);
        return lane.WithinLaneRange(place) && lane.Height(place) > -kSunk && along > 0 &&
               along < lane.Length() + kRack;
    }

    void Look(const Object& object) const {
        const auto meshes = object.AllInChildren<MeshView>(false);
        if (!meshes.empty() && std::ranges::none_of(meshes, &MeshView::castsShadow))
            Tell("stands on the lane without a shadow: ", object.name);
    }

    int frames = 0;
};

}

EXPECTATION(LaneShadows)
