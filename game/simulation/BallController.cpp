#include "game/simulation/BallController.h"

#include "engine/base/Log.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Object;
using engine::RotateMode;
using engine::Tween;
using engine::Vec3;

namespace {

constexpr int kSlots = 3;
constexpr float kSlotGap = 0.3f, kBehindStart = 0.8f; // of the line-up
constexpr float kFieldSlotGap = 0.34f;                // seen from further away, where names need room
constexpr float kOutOfSight = 2.6f;                   // from the line-up back, in every view
constexpr float kOutOfOwnSight = 1.75f;               // the same in the player's turn, seen from nearer
constexpr float kEnterSeconds = 0.75f, kChooseSeconds = 0.3f;

// How a ball lies in its slot. `id`: its row in EquipmentData; a few models are built otherwise.
Vec3 RestingAngles(int id) {
    switch (id) {
    case 54:
        return {-90, 0, 0};
    case 65:
    case 71:
    case 72:
        return {0, 180, 0};
    case 70:
        return {};
    default:
        return Tuning().ballInitRotation;
    }
}

// Whose ball is thrown, for the bonus of their club; null for the player. Who takes turns has an opponent.
const PlayerInfoInMatch* OpponentIn(EPlayer turn, const MatchInfoKeeper& keeper) {
    return turn == EPlayer::RemotePlayer ? &keeper.opponent.value() : nullptr;
}

// `order`: places in the opponent's list, from 0.
std::vector<EquipItem> OpponentsBalls(const MatchInfoKeeper& keeper, const std::vector<int>& order) {
    std::vector<EquipItem> balls;
    for (int place : order) // the keeper counts from 1
        if (const EquipItem* ball = keeper.GetOpponentCurrentThrowBall(place + 1)) balls.push_back(*ball);
    return balls;
}

void SwitchChild(const Object& object, std::string_view path, bool on) {
    if (Object* child = object.Find(path)) child->SetActive(on);
}

}

void BallController::InitBall(const MatchInfoKeeper& keeper) {
    pictures.clear();
    const auto keep = [&](const std::vector<EquipItem>& balls) {
        for (const EquipItem& item : balls)
            if (const auto* config = FindRow<EquipmentData>(item.id))
                pictures.push_back(LoadTexture(*config));
    };
    keep(keeper.playerUseBallList());
    if (keeper.opponent) keep(keeper.opponent->BallList);
    LineUp& lineUp = LineUpOf(EPlayer::LocalPlayer);
    BallSetup(lineUp, keeper.playerUseBallList());
    if (lineUp.empty()) return;
    current = lineUp[0].ball;
    ApplyBallParam(lineUp[0]);
}

// Balls that were there before are used again; the others go.
void BallController::BallSetup(LineUp& lineUp, const std::vector<EquipItem>& balls) {
    LineUp old = std::exchange(lineUp, {});
    for (int i = 0; i < std::min(kSlots, int(balls.size())); i++) {
        const EquipItem& item = balls[i];
        Slot slot{item};
        const auto same = std::ranges::find(old, item.id, [](const Slot& s) { return s.item.id; });
        if (same != old.end()) {
            slot = {item, same->ball, same->trail};
            old.erase(same);
        } else {
            const auto* config = FindRow<EquipmentData>(item.id);
            Object* object = config ? MakeTextured(*config, nullptr) : nullptr;
            if (!object) continue;
            slot.ball = object->Need<BowlingBall>();
            slot.ball->configId = item.id;
        }
        slot.ball->ballIndex = i;
        SetupBallTrail(slot);
        lineUp.push_back(slot);
    }
    for (const Slot& slot : old) {
        Destroy(slot.ball->Owner());
        if (slot.trail) Destroy(slot.trail->Owner());
    }
}

void BallController::SetupBallTrail(Slot& slot) {
    if (slot.trail) Destroy(slot.trail->Owner());
    slot.trail.Reset();
    const auto* config = FindRow<EquipmentData>(slot.item.id);
    const int tier = config ? BallTrailTier(config->equipQuality, slot.item.level) : 0;
    if (tier == 0) return;
    Object* object = engine::Instantiate(engine::Concat("Prefab/Trail/trail_", tier), nullptr, false);
    if (!object) return;
    slot.trail = object->Need<BallTrail>();
    slot.trail->FollowTarget(*slot.ball);
    slot.trail->ApplyColor(GameUtil::GetBallTrailColor(GetBallType(slot.item)));
    slot.trail->ShowRollFx(false);
    slot.ball->ballTrail = slot.trail;
}

void BallController::ApplyBallParam(const Slot& slot, const PlayerInfoInMatch* opponent) {
    const EquipAttributeInfo info = opponent ? GetEquipAttributeInfo(slot.item, opponent->Info.clubInfo)
                                             : GetEquipAttributeInfo(slot.item);
    slot.ball->SetMass(GameUtil::GetBallMass(info.RealWeight()));
    slot.ball->SetScale(GameUtil::GetBallSize(info.RealSize()));
    SwitchChild(slot.ball->Owner(), "effect", EnableEffect(slot.item));
}

bool BallController::OnChooseBallEnter(EPlayer player, const MatchInfoKeeper& keeper,
                                       const std::vector<int>& order,
                                       const std::optional<ChooseBowlingParam>& returned) {
    if (player == EPlayer::RemotePlayer && order.empty()) return false;
    rolling.End();
    LineUp& lineUp = LineUpOf(player);
    const bool isLocal = player == EPlayer::LocalPlayer;
    const auto offered = isLocal ? keeper.playerUseBallList() : OpponentsBalls(keeper, order);
    BallSetup(lineUp, offered);
    const float way = isLocal ? kOutOfOwnSight : kOutOfSight;
    std::vector<EquipItem> items;
    std::vector<BowlingBall*> balls;
    for (const Slot& slot : lineUp) {
        ApplyBallParam(slot, OpponentIn(player, keeper));
        if (slot.trail) slot.trail->Owner().SetActive(false);
        const Vec3 spot = SpotOf(*slot.ball);
        const bool comesBack = returned && returned->id == slot.ball->configId;
        RollIn(slot, comesBack ? returned->pos : spot - scene.Axes().forward * way, spot);
        items.push_back(slot.item);
        balls.push_back(slot.ball.Get());
    }
    if (isLocal) SignalMgr::Raise<EGameEvent::ChooseBallEnter>(items, balls);
    return true;
}

// Where a ball lies in the line-up.
Vec3 BallController::SpotOf(const BowlingBall& ball) const {
    const LaneGeometry& lane = scene.Geometry();
    const float gap = scene.Setup().isLongField ? kFieldSlotGap : kSlotGap;
    return lane.startPoint + lane.axes.right * (float(ball.ballIndex - kSlots / 2) * gap) +
           Vec3::Up() * ball.realRadius() - lane.axes.forward * kBehindStart;
}

void BallController::RollIn(const Slot& slot, Vec3 from, Vec3 to) {
    Object& object = slot.ball->Owner();
    Tween::KillAll(object);
    slot.ball->ResetPosition(from);
    object.SetRotation(engine::Quat::Euler(RestingAngles(slot.item.id)));
    object.SetActive(true);
    Tween::Move(object, to, kEnterSeconds);
    Tween::Rotate(object, scene.Axes().right * -360, kEnterSeconds, RotateMode::AddWorld).SetFrom();
}

void BallController::ChooseBallConfirm(int index, EPlayer player, MatchInfoKeeper& keeper) {
    const bool isLocal = player == EPlayer::LocalPlayer;
    for (const Slot& slot : LineUpOf(player)) {
        Tween::KillAll(slot.ball->Owner());
        if (slot.ball->ballIndex != index) {
            RollAway(slot.ball->Owner());
            continue;
        }
        if (isLocal) {
            keeper.curChooseBallIndex = index;
            GameLog::LogFormat("chose ball {0}, id {1}", index, slot.item.id);
        }
        current = slot.ball;
        ApplyBallParam(slot, OpponentIn(player, keeper));
        RollToStart(*slot.ball, isLocal);
    }
    if (isLocal) SignalMgr::Raise<EGameEvent::ChooseBallConfirm>();
}

void BallController::RollAway(Object& ball) {
    const LaneAxes& lane = scene.Axes();
    const Vec3 away = ball.Position() - lane.forward * kOutOfSight;
    Tween::Rotate(ball, lane.right * -720, kChooseSeconds, RotateMode::AddWorld)
        .SetEase(engine::Ease::InQuad);
    Tween::Move(ball, away, kChooseSeconds).SetEase(engine::Ease::InQuad).OnComplete([&ball] {
        ball.SetActive(false); // the tween ends with the ball
    });
}

void BallController::RollToStart(const BowlingBall& ball, bool isLocal) {
    const LaneGeometry& lane = scene.Geometry();
    rolling.Begin(AudioEnum::ballRollingShort);
    Tween::Rotate(ball.Owner(), lane.axes.right * 360, kChooseSeconds, RotateMode::AddWorld)
        .SetEase(engine::Ease::Linear);
    Tween::Move(ball.Owner(), lane.startPoint + Vec3::Up() * ball.realRadius(), kChooseSeconds)
        .SetEase(engine::Ease::Linear)
        .OnComplete(engine::Guarded(&scene, [this, isLocal] {
            rolling.End();
            if (isLocal) scene.CameraHorizonFollowBall();
            SignalMgr::Raise<EGameEvent::ChooseBallComplete>();
        }));
}

void BallController::HideAllBall() {
    for (const LineUp& lineUp : lineUps)
        for (const Slot& slot : lineUp) slot.ball->Owner().SetActive(false);
}

std::optional<Vec3> BallController::GetCurrentBallPosition() const {
    if (!current) return {};
    return current->Owner().Position();
}

void BallController::ResetBall() {
    if (!current) return;
    current->ResetPosition(scene.Geometry().startPoint + Vec3::Up() * current->realRadius());
    current->Owner().SetActive(true);
}

void BallController::SetBallPullThrowPosition(Vec3 throwPos, float verticalDist, float ballHeight) {
    const LaneGeometry& lane = scene.Geometry();
    const float lift = current->realRadius() - lane.Height(throwPos) + ballHeight;
    current->Owner().SetPosition(throwPos - lane.axes.forward * verticalDist + Vec3::Up() * lift);
}

void BallController::MoveBallToNearestGutter() {
    constexpr float kCloseEnough = 0.04f;
    const LaneGeometry& lane = scene.Geometry();
    const Vec3 position = current->Owner().Position();
    const float across = lane.Across(position);
    const float off = across - std::copysign(lane.gutterOffset, across);
    if (std::abs(off) > kCloseEnough) current->Owner().SetPosition(position - lane.axes.right * off);
}

bool BallController::IsBallTooSlow() const {
    return Dot(current->Body().Velocity(), scene.Axes().forward) < Tuning().stopSpeedThreshold;
}

void BallController::SetTrailVisible() {
    for (const LineUp& lineUp : lineUps)
        for (const Slot& slot : lineUp)
            if (slot.trail) slot.trail->Owner().SetActive(true);
}

void BallController::BallTrailTrigger(bool on) {
    if (current) SwitchChild(current->Owner(), "effect/Trail", on);
}

// The floor mirrors balls that are wholly on it; their shadow goes when their middle leaves it.
void BallController::Update() {
    UpdateTaps();
    const LaneGeometry& lane = scene.Geometry();
    for (const LineUp& lineUp : lineUps)
        for (const Slot& slot : lineUp) {
            const Vec3 position = slot.ball->Owner().Position();
            const float radius = slot.ball->realRadius();
            const bool isUp = lane.BallBeyondLane(position, radius);
            const bool isMirrored = isUp && lane.BallWithinLane(position, radius);
            for (auto* mesh : slot.ball->Owner().AllInChildren<engine::MeshView>()) {
                mesh->reflection = isMirrored ? engine::Reflection::Shown : engine::Reflection::Hidden;
                mesh->castsShadow = isUp && lane.WithinLaneRange(position);
            }
        }
}

void BallController::UpdateTaps() {
    if (!scene.cameraController) return;
    const auto& camera = scene.cameraController->Owner().Need<engine::Camera>();
    const auto ballAt = [&](engine::Vec2 point) -> BowlingBall* {
        const Vec3 from = camera.ScreenToWorld({point.x, point.y, camera.nearPlane});
        const Vec3 to = camera.ScreenToWorld({point.x, point.y, camera.farPlane});
        const Object* hit = engine::Physics::Raycast(from, to);
        return hit ? hit->Get<BowlingBall>() : nullptr;
    };
    for (const engine::Touch& touch : engine::Input::Touches()) {
        if (touch.phase == engine::TouchPhase::Began && !engine::CanvasInput::IsOverInterface(touch.position))
            pressed = ballAt(touch.position);
        if (touch.phase != engine::TouchPhase::Ended || !pressed) continue;
        if (pressed.Get() == ballAt(touch.position)) Tap(*pressed);
        pressed.Reset();
    }
}

void BallController::Tap(const BowlingBall& ball) {
    if (scene.offeredBall.value_or(ball.ballIndex) == ball.ballIndex)
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(ball.ballIndex);
}

}
