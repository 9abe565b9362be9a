// What stands on the lane has a shadow, or it would float.
#include "engine/physics/RigidBody.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Scene.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class LaneShadows final : public Expectation {
    void EachFrame() override {
        constexpr int kFramesBetweenLooks = 10; // it takes long
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane) return;
        framesOnLane++;
        if (framesOnLane % kFramesBetweenLooks != 0) return;
        for (Scene* scene : Scene::All())
            for (auto& root : scene->Roots())
                for (const RigidBody* body : root->AllInChildren<RigidBody>(false))
                    if (StandsOnLane(body->Owner(), lane->Geometry())) CheckShadow(body->Owner());
    }

    static bool StandsOnLane(const Object& object, const LaneGeometry& lane) {
        constexpr float kSunk = 0.01f; // metres below the floor, from where on it falls
        constexpr float kRack = 1;     // metres from the rack's middle to the lane's end
        const auto* ball = object.Get<BowlingBall>();
        const Vec3 place = object.Position() - Vec3::Up() * (ball ? ball->realRadius() : 0);
        const float along = lane.Along(place);
        return lane.WithinLaneRange(place) && lane.Height(place) > -kSunk && along > 0 &&
               along < lane.Length() + kRack;
    }

    void CheckShadow(const Object& object) const {
        const auto meshes = object.AllInChildren<MeshView>(false);
        if (!meshes.empty() && std::ranges::none_of(meshes, &MeshView::castsShadow))
            Tell("stands on the lane without a shadow: ", object.name);
    }

    int framesOnLane = 0;
};

EXPECTATION(LaneShadows)
