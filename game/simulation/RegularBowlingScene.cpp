#include "game/simulation/RegularBowlingScene.h"

#include "common/GameConstDefine.h"
#include "common/lane/LanePhysics.h"
#include "engine/base/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/render/Library.h"
#include "engine/scene/Layout.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Object;
using engine::Task;
using engine::Vec3;

REGISTER_COMPONENT(RegularBowlingScene)
DEFINE_FIELDS(RegularBowlingScene, startPoint, endPoint, floorEndPoint, removeGutterCollider)

namespace {

constexpr float kIntroSeconds = 3;

Task RunAndTell(Task steps, std::function<void()> onFinish, std::function<void()> onFault) {
    try {
        co_await std::move(steps);
        if (onFinish) onFinish();
        co_return;
    } catch (...) {
        engine::LogCaught("lane");
    }
    if (onFault) onFault();
}

// The item whose pins stand on the lane in a player's turn; null if there is none.
const EquipItem* PinOf(EPlayer player) {
    const auto& info = player == EPlayer::LocalPlayer ? Match().selfPlayer : Match().opponent;
    return info && info->Pin ? &*info->Pin : nullptr;
}

}

// ---- the beginning

RegularBowlingScene& RegularBowlingScene::Build(bool hasSideWalls) {
    Object* ground =
        engine::Instantiate(hasSideWalls ? "SceneSetup/WalledSetup" : GameConstDefine::REGULAR_SCENE_SETUP);
    Object* cameras = engine::Instantiate(GameConstDefine::VIRTUAL_CAMERAS);
    if (!ground || !cameras) throw engine::Fault("The lane has no set-up");
    cameras->name = "Game Cameras";
    auto& lane = ground->Need<RegularBowlingScene>();
    lane.cameraController = cameras->GetInChildren<RegularCameraControl>();
    lane.cameraController->bowlingScene = lane;
    return lane;
}

void RegularBowlingScene::OnAwake() {
    BowlingSceneBase::OnAwake();
    SetLaneContacts(engine::Physics::World());
    centerFollowBall = Object::Create("centerFollowBall");
    PlaceStartPoint();
}

void RegularBowlingScene::PlaceStartPoint() {
    const engine::Quat turn = startPoint->Rotation();
    geometry.axes = {turn * Vec3::Forward(), turn * Vec3::Right()};
    geometry.endPoint = endPoint->Position();
    geometry.startPoint = geometry.endPoint - geometry.axes.forward * BowlingPlayConfig().laneDistance;
    geometry.startPoint += geometry.axes.forward * setup.startOffset;
    startPoint->SetPosition(geometry.startPoint);
    geometry.halfWidth = Tuning().laneHalfWidth;
    geometry.gutterOffset = std::abs(geometry.Across(removeGutterCollider->Children().at(0)->Position()));
}

void RegularBowlingScene::Initialize(const LaneSetup& wanted, std::function<void()> onFinish,
                                     std::function<void()> onFault) {
    setup = wanted;
    PlaceStartPoint();
    StartTask(*this, RunAndTell(OnInitialize(), std::move(onFinish), std::move(onFault)));
}

Task RegularBowlingScene::OnInitialize() {
    const EquipItem* pin = PinOf(EPlayer::LocalPlayer);
    if (!pin) throw engine::Fault("The player has no pins");
    // Until it is reset, pictures are read in the background; the lane is shown once all are there.
    std::optional<engine::ReadAhead> reading(std::in_place);
    pinController.InitPins(pin->id);
    ballController.InitBall(Match());
    if (!ballController.bowlingBall()) throw engine::Fault("The player has no ball");
    co_await pinController.CreateOrModifyPinsAsync(setup.pinCount);
    pinController.SetBouciness();
    aim.Build(setup.hasOpponent);
    ResetAll();
    RoundSetup(EPlayer::LocalPlayer);
    ResetCamera();
    co_await engine::NextFrame();
    co_await engine::Until(engine::ArePicturesHere);
    reading.reset();
}

void RegularBowlingScene::EnterCinematic(std::function<void()> onFinish, std::function<void()> onFault) {
    StartTask(*this, RunAndTell(EnterAnimation(), std::move(onFinish), std::move(onFault)));
}

Task RegularBowlingScene::EnterAnimation() {
    cameraController->Init(*endPoint);
    for (int i = 0; i < 2; i++) co_await engine::NextFrame(); // one of them is drawn for certain
    cameraController->EnterCinematic(*startPoint, *endPoint);
    co_await engine::Seconds(kIntroSeconds);
}

// ---- rounds and throws

void RegularBowlingScene::RoundSetup(EPlayer player) {
    ballController.HideAllBall();
    cameraController->OnNewRack();
    const EquipItem* pin = PinOf(player);
    if (!pin) return;
    pinController.ReplaceBowlingPin(pin->id);
    if (player == EPlayer::LocalPlayer) pinController.ApplyPinParam(*pin);
}

void RegularBowlingScene::ResetAll() {
    pinController.ResetAllPins();
    removeGutterCollider->SetActive(false);
}

void RegularBowlingScene::PlayerChangePin(int newId) {
    const EquipItem* pin = PinOf(EPlayer::LocalPlayer);
    if (newId == pinController.GetCurrentPinId() || !pin) return;
    pinController.ReplaceBowlingPin(pin->id);
    pinController.ApplyPinParam(*pin);
}

BowlingBall& RegularBowlingScene::bowlingBall() const {
    BowlingBall* ball = ballController.bowlingBall();
    if (!ball) throw engine::Fault("No ball is in play");
    return *ball;
}

// ---- where things are

bool RegularBowlingScene::IsDown(const BowlingPin& pin, float upright) const {
    return IsPinDown(pin.Base(), pin.Top(), geometry.endPoint, geometry.axes.right, geometry.halfWidth,
                     upright);
}

bool RegularBowlingScene::CanShowReflect(const BowlingPin& pin) const {
    constexpr float kSunk = -0.05f; // metres
    return geometry.Height(pin.Base()) >= kSunk && geometry.WithinLaneRange(pin.Base()) &&
           geometry.WithinLaneRange(pin.Top());
}

bool RegularBowlingScene::IsBallEnterPinArea() const {
    return geometry.Along(bowlingBall().Owner().Position()) >
           geometry.Length() - Tuning().nearPinDist - setup.pinsBefore;
}

bool RegularBowlingScene::IsBallExceedFloorEnd() const {
    return Dot(bowlingBall().Owner().Position() - floorEndPoint->Position(), geometry.axes.forward) > 0;
}

// ---- the ball before the throw

void RegularBowlingScene::SetBallPositionByHorizonPos(float across) {
    BowlingBall& ball = bowlingBall();
    ball.Owner().SetPosition(geometry.startPoint + Vec3::Up() * ball.realRadius() +
                             geometry.axes.right * across);
}

float RegularBowlingScene::SlideOfScreen() {
    return 2 * Tuning().ballHorizonRange / Tuning().ballThrowHorizonScreenRatio;
}

void RegularBowlingScene::HorizonMoveBall(Vec3 from, float horizonMove) {
    Vec3 target = from + geometry.axes.right * horizonMove;
    const float across = geometry.Across(target), range = Tuning().ballHorizonRange;
    target += geometry.axes.right * (std::clamp(across, -range, range) - across);
    Object& ball = bowlingBall().Owner();
    const Vec3 way = target - ball.Position();
    const float reach = Tuning().ballThrowMoveSpeed * engine::Clock::FrameDelta();
    ball.SetPosition(way.Length() <= reach ? target : ball.Position() + way.Normalized() * reach);
}

void RegularBowlingScene::PreviewBallArc(const ThrowParam& thrown) {
    const BowlingBall& ball = bowlingBall();
    aim.ShowLine(PreviewThrow(geometry, ball.Owner().Position(), ball.realRadius(), thrown,
                              Tuning().ballArcResolution));
}

void RegularBowlingScene::ShowRemoteDragHand(engine::Vec2 ratio) {
    const engine::Vec2 reach = ratio * Tuning().remoteHandDragRange;
    const Vec3 ball = bowlingBall().Owner().Position();
    aim.ShowHand(ball, ball + geometry.axes.right * reach.x - geometry.axes.forward * reach.y);
}

// ---- views

void RegularBowlingScene::BallEnterGutterCinematic() {
    Object& ball = bowlingBall().Owner();
    cameraController->EnterGutter(ball, geometry.Across(ball.Position()) < 0);
}

void RegularBowlingScene::StrikeImpluse() { endPoint->Need<engine::CameraImpulse>().Fire(); }

void RegularBowlingScene::OnLateUpdate() {
    if (const std::optional<Vec3> ball = ballController.GetCurrentBallPosition()) {
        const float along = std::clamp(geometry.Along(*ball), 0.f, geometry.Length());
        centerFollowBall->SetPosition(geometry.startPoint + geometry.axes.forward * along);
    }
    ballController.Update();
    pinController.UpdateReflectPin();
    if (cameraController) aim.TurnHandTo(cameraController->Owner().Position());
}

}
