#include "game/play/battle/ThrowStick.h"

#include "engine/canvas/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Vec2;
using engine::Vec3;

void ThrowStick::OnCreate() {
    tipHome = opTip->Owner().rect->AnchoredPosition();
    Hide();
}

void ThrowStick::OnUpdate() {
    if (pointer->IsActiveSelf()) PlaceAtBall(*pointer);
}

// ---- coming and going

void ThrowStick::ShowStick() {
    HidePointer();
    pull->SetActive(true);
}

void ThrowStick::Hide() {
    HideStick();
    HidePointer();
}

void ThrowStick::ShowDrawn(Vec2 ratio) {
    ShowStick();
    DrawTo(StickCentre() + Vec2{ratio.x * HandWidth(), -ratio.y * AreaHeight()});
}

void ThrowStick::ErrorRelease() {
    constexpr float kWay = 26;        // canvas units to each side
    constexpr float kSeconds = 0.06f; // from one side to the other
    ShowStick();
    const Vec2 place = stick->AnchoredPosition();
    stick->SetAnchoredPosition(place - Vec2{kWay, 0});
    engine::Tween::Anchored(*stick, place + Vec2{kWay, 0}, kSeconds)
        .SetCycles(6, engine::CycleMode::Yoyo)
        .OnComplete(engine::Guarded(this, &ThrowStick::Hide));
}

void ThrowStick::ShowPointer() {
    pointer->SetActive(true);
    PlaceAtBall(*pointer);
}
void ThrowStick::HidePointer() {
    pointer->SetActive(false);
    SetPointerAngle(0);
}
void ThrowStick::SetPointerAngle(float degrees) {
    pointer->SetLocalRotation(engine::Quat::Euler({0, 0, degrees}));
}

void ThrowStick::ShowTip(const std::string& tip) {
    constexpr float kWay = 100, kSeconds = 1;
    engine::Object& object = opTip->Owner();
    engine::Tween::KillAll(object);
    object.SetActive(true);
    object.rect->SetAnchoredPosition(tipHome);
    opTip->SetText(tip);
    opTip->SetAlpha(1);
    engine::Tween::Anchored(*object.rect, tipHome + Vec2{0, kWay}, kSeconds);
    engine::Tween::Fade(*opTip, 0, kSeconds).OnComplete(engine::Guarded(this, [this] {
        opTip->Owner().SetActive(false);
    }));
}

// ---- places

float ThrowStick::HandWidth() { return engine::Canvas::Main().Scale() * engine::Canvas::kDesignSize.x; }
float ThrowStick::Pixels(float units) const { return units * Owner().rect->FindCanvas()->Scale(); }
float ThrowStick::AreaHeight() const { return Owner().rect->AnchorMax().y * float(engine::Screen::Height()); }
Vec2 ThrowStick::StickCentre() const { return {float(engine::Screen::Width()) / 2, AreaHeight()}; }

std::optional<Vec2> ThrowStick::BallOnScreen(float radiiAbove) const {
    auto* lane = RegularBowlingScene::Instance();
    const BowlingBall* ball = lane ? lane->Balls().bowlingBall() : nullptr;
    if (!ball) return {};
    const Vec3 place = ball->Owner().Position() + Vec3::Up() * (ball->realRadius() * radiiAbove);
    return lane->cameraController->Owner().Need<engine::Camera>().WorldToScreen(place).XY();
}

void ThrowStick::PlaceAtBall(engine::Object& object) const {
    if (const auto ball = BallOnScreen(0)) object.SetPosition(object.rect->FindCanvas()->FromScreen(*ball));
}

// ---- the pull

void ThrowStick::DrawTo(Vec2 finger) {
    const Vec2 way = finger - StickCentre();
    const float fullPull = AreaHeight() * BowlingPlayConfig().operationArea;
    const Vec2 seen{way.x, std::clamp(way.y, -fullPull, fullPull)};
    stick->SetAnchoredPosition(seen / stick->FindCanvas()->Scale());
    const float power = std::abs(seen.y) / fullPull;
    const Vec2 speeds = Tuning().lineSpeedRange;
    if (const auto ball = BallOnScreen(0)) { // then there is a lane, too
        ShowGauge(*ball);
        ShowLine(*RegularBowlingScene::Instance(), *ball, StickCentre() + seen - *ball);
        lineFlow->speedX = engine::Lerp(speeds.x, speeds.y, power);
    }
    ShowPower(power);
}

void ThrowStick::ShowGauge(Vec2 ball) {
    constexpr float kBeside = 222; // canvas units from the ball to the number
    PlaceAtBall(*gauge);
    number->SetAnchoredPosition({ball.x > StickCentre().x ? -kBeside : kBeside, 0});
}

// From the ball all the `way` to the stick, in pixels, but only outside the gauge: the ball stays free.
void ThrowStick::ShowLine(const RegularBowlingScene& lane, Vec2 ball, Vec2 way) {
    constexpr float kGauge = 150, kStick = 50; // radii in canvas units
    const GameConfiguration& config = Tuning();
    const float length = way.Length() / gauge->rect->FindCanvas()->Scale();
    const float gap = length - kGauge - kStick; // what is left for the line
    stickLook->alpha = engine::Clamp01(1 + gap / kStick);
    const auto& camera = lane.cameraController->Owner().Need<engine::Camera>();
    line->points.clear();
    for (int i = 0; i <= config.stickConnectLineResolution && gap > 0; i++) {
        const float part = float(i) / float(config.stickConnectLineResolution);
        const Vec2 point = ball + way * ((kGauge + gap * part) / length);
        line->points.push_back(camera.ScreenToWorld({point.x, point.y, config.stickConnectLineZDistance}));
    }
}

void ThrowStick::ShowPower(float power) {
    const EquipItem* ball = Match().curChooseBall();
    if (!ball) return;
    const EquipAttributeInfo info = GetEquipAttributeInfo(*ball);
    const float most = engine::Clamp01(info.RealSpeed() / info.RealTotalSpeed());
    powerMax->fill = most;
    powerNow->fill = power * most;
    powerText->SetText(std::to_string(std::lround(power * float(info.speed))));
    const bool isFull = power >= 1;
    if (isFull && !fullPower->IsActiveSelf()) ShowFullPull();
    fullPower->SetActive(isFull);
}

// The end of the pull is felt: it ticks, and the gauge jumps.
void ThrowStick::ShowFullPull() {
    constexpr float kLarge = 1.14f, kSeconds = 0.2f;
    AudioManager::Instance().PlayEffect(AudioEnum::toggle);
    engine::Tween::KillAll(*gauge);
    gauge->SetLocalScale({kLarge, kLarge, 1});
    engine::Tween::Scale(*gauge, {1, 1, 1}, kSeconds).SetEase(engine::Ease::OutBack);
}

}
