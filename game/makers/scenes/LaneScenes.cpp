// Test scenes for balls, pins and cameras.
#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowUtil.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Painter.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layout.h"
#include "game/api/FunPlayRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/makers/HttpMatchSearch.h"
#include "game/makers/scenes/TestScene.h"
#include "game/simulation/LobbyBackdrop.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Dropdown.h"

using namespace engine;

namespace game {

// A ball and ten pins that only physics moves. They appear once "reset" is pressed.
class TestSceneControl final : public TestScene {
public:
    void OnCreate() override {
        Object& stage = *view->Show("Test/Rack");
        ball = NeedChild(stage, "ball");
        ballStart = NeedChild(stage, "ballStart");
        rackStart = NeedChild(stage, "rackStart");
        for (int i = 0; i < 10; i++) pins.push_back(Instantiate("Test/RackPin", &stage, false));
        SetLaneContacts(Physics::World());
        wasAutomatic = Physics::IsAutomatic();
        Physics::SetAutomatic(true);
    }
    void OnDestroy() override { Physics::SetAutomatic(wasAutomatic); }

private:
    static void Place(Object& object, Vec3 position) {
        object.SetActive(true);
        object.SetPosition(position);
        object.SetRotation({});
        PhysicsBody& body = object.Need<RigidBody>().Body();
        body.SetVelocity({});
        body.SetAngularVelocity({});
        body.Sleep();
    }
    void ResetAll() {
        Place(*ball, ballStart->Position() + Vec3::Up() * ball->Need<SphereCollider>().Radius());
        constexpr float kGap = 0.2f;
        for (int i = 0; i < int(pins.size()); i++)
            Place(*pins[std::size_t(i)], GameUtil::GetPinPosition(rackStart->Position(), {}, i, kGap));
    }
    void Shoot() {
        PhysicsBody& body = ball->Need<RigidBody>().Body();
        body.Wake();
        body.SetVelocity(ballStart->Forward() * speed);
    }

    static constexpr float speed = 10; // of the ball, in metres a second
    bool wasAutomatic = true;
    Handle<Object> ball, ballStart, rackStart;
    std::vector<Handle<Object>> pins;
    Part<ObjectView> view{this, "view"};
    Part<Button> reset{this, "reset", &TestSceneControl::ResetAll},
        shoot{this, "shoot", &TestSceneControl::Shoot};
};
REGISTER_COMPONENT(TestSceneControl)

// Other looks for the ball and the first pin of the lane that is played on.
class BallPinModifier final : public TestScene {
public:
    void OnCreate() override {
        for (const EquipmentData& row : Tables().GetAllData<EquipmentData>()) {
            auto& rows = row.equipType == EquipType::Pin ? pinRows : ballRows;
            rows.push_back(row);
        }
        balls->SetOptions(Names(ballRows));
        pins->SetOptions(Names(pinRows));
    }

private:
    static std::vector<std::string> Names(const std::vector<EquipmentData>& rows) {
        std::vector<std::string> names;
        for (const EquipmentData& row : rows) names.push_back(row.resource);
        return names;
    }
    void OnBall(int index) {
        if (auto* lane = RegularBowlingScene::Instance())
            ApplyTexture(lane->bowlingBall().Owner(), ballRows[std::size_t(index)]);
    }
    void OnPin(int index) {
        auto* lane = RegularBowlingScene::Instance();
        if (lane && !lane->Pins().bowlingPins().empty())
            ApplyTexture(lane->Pins().bowlingPins()[0]->Owner(), pinRows[std::size_t(index)]);
    }

    std::vector<EquipmentData> ballRows, pinRows;
    Part<Dropdown> balls{this, "balls", &BallPinModifier::OnBall},
        pins{this, "pins", &BallPinModifier::OnPin};
};
REGISTER_COMPONENT(BallPinModifier)

// Shakes the camera on the lane that is played on, as a strike does.
class ImpulseKeyTest final : public TestScene {
    std::string_view Keys() const override { return "k"; }
    void OnKey(char) override {
        if (auto* lane = RegularBowlingScene::Instance()) lane->StrikeImpluse();
    }
};
REGISTER_COMPONENT(ImpulseKeyTest)

// Shows on the canvas what a camera sees.
class CameraPicture final : public Graphic {
public:
    void Draw(Painter& painter) override {
        Texture* picture = camera ? camera->Picture() : nullptr;
        if (picture) painter.Quad(picture, GetRect().LocalRect(), {0, 0, 1, 1}, color);
    }
    Handle<Camera> camera;
};
REGISTER_COMPONENT(CameraPicture)

// The 3D scene behind the lobby. Its button leaves the lobby, and enters it again.
class BackdropTest final : public TestScene {
public:
    void OnStart() override { backdrop.OnEnterMainLobby(); }
    void OnUpdate() override {
        if (view->camera || !backdrop.displayScene) return;
        view->camera = backdrop.displayScene->FindOnRoots<Camera>();
        if (view->camera) view->camera->textureSize = view->GetRect().Size();
    }

private:
    void OnLobby() {
        isInLobby = !isInLobby;
        if (isInLobby)
            backdrop.OnEnterMainLobby();
        else
            backdrop.OnLeaveMainLobby();
        view->Owner().SetActive(isInLobby);
    }
    LobbyBackdrop backdrop; // its scene ends with it
    bool isInLobby = true;
    Part<CameraPicture> view{this, "view"};
    Part<Button> lobby{this, "lobby", &BackdropTest::OnLobby};
};
REGISTER_COMPONENT(BackdropTest)

// Leads straight to a lane: to the first level, to a match over HTTP, or to domino bowling.
class ShowSceneTest final : public TestScene {
    std::string_view Keys() const override { return "smd"; }
    void OnKey(char letter) override {
        UIManager::Instance().CloseAllPopupWindow();
        if (letter == 's') GameFramework::StartSinglePlay(0);
        if (letter == 'm') SearchHttpMatch();
        if (letter == 'd') // also on days when it is closed
            NetworkManager::StartFunPlay(FunPlayType::dominoBowling,
                                         [](auto&&...) { GameFramework::StartDominoBowling(); });
    }
};
REGISTER_COMPONENT(ShowSceneTest)

}
