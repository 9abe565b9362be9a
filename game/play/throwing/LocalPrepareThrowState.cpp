#include "game/play/throwing/LocalPrepareThrowState.h"

#include "common/lane/ThrowChance.h"
#include "engine/base/Clock.h"
#include "engine/scene/Layout.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/data/EquipValues.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void LocalPrepareThrowState::OnEnter() {
    const EquipAttributeInfo ball = GetEquipAttributeInfo(*Match().curChooseBall()); // one was just chosen
    velocityZMax = GameUtil::GetBallSpeed(ball.RealSpeed());
    ballTrailLength = GameUtil::GetBallTrail(ball.RealTrail());
    using Self = LocalPrepareThrowState;
    signals.Add<EGameEvent::MatchChangeEquipShow>(this, &Self::DisableInput);
    signals.Add<EGameEvent::MatchChangeEquipHide>(this, &Self::EnableInput);
    signals.Add<EGameEvent::ResetBowlingBall>(this, &Self::OnResetBowlingBall);
    // A touch hides the button for another ball. It comes back if the touch didn't throw.
    signals.Add<EGameEvent::OnTouchEnd>(this, &Self::ShowChangeButton);
    ShowChangeButton();
    since = engine::Clock::GameTime();
    Play().ShowChangeEquip();
    Lane().CameraHorizonFollowBall();
    EnableInput();
}

void LocalPrepareThrowState::OnUpdate() {
    constexpr double kBannerSeconds = 3; // then there is room for a tip
    if (wanted)
        Lane().HorizonMoveBall(Lane().bowlingBall().Owner().Position(),
                               *wanted - Lane().GetBallHorizonNormalizePos());
    BowlingOperationUI* gesture = BowlingOperationUI::Current();
    if (!gesture) return;
    if (gesture->showing()) return Play().HideChangeEquip();
    Lane().HideBallArcLine();
    Play().ShowChangeEquip();
    const bool hasThrown = Play().currentRound > 1 || Play().currentThrow > 1;
    if (hasThrown && engine::Clock::GameTime() > since + kBannerSeconds) TellOfTakingBack();
}

void LocalPrepareThrowState::OnExit() {
    if (mark) engine::Destroy(*mark);
    Play().HideChangeEquip();
    Lane().Balls().SetTrailVisible();
    DisableInput();
    signals.Clear();
    SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
}

void LocalPrepareThrowState::EnableInput() {
    using Self = LocalPrepareThrowState;
    BowlingOperationUI* gesture = BowlingOperationUI::Current();
    if (!gesture) return;
    gesture->SetupParameter({.onTouch = Guarded(this, &Self::OnTouchStart),
                             .onHorizonSlice = Guarded(this, &Self::OnHorizonSlice),
                             .onDrag = Guarded(this, &Self::OnDrag),
                             .onRelease = Guarded(this, &Self::OnRelease),
                             .onTap = Guarded(this, &Self::OnTap)});
    gesture->Enable();
}

void LocalPrepareThrowState::DisableInput() {
    if (BowlingOperationUI* gesture = BowlingOperationUI::Current()) gesture->Disable();
    Lane().HideBallArcLine();
}

void LocalPrepareThrowState::OnTouchStart() {
    slidFrom = wanted.value_or(Lane().GetBallHorizonNormalizePos());
}

void LocalPrepareThrowState::OnHorizonSlice(float pixels) {
    const float share = pixels / BowlingOperationUI::HandWidth(), range = Tuning().ballHorizonRange;
    wanted = std::clamp(slidFrom + share * RegularBowlingScene::SlideOfScreen(), -range, range);
}

void LocalPrepareThrowState::OnDrag(engine::Vec2 ratio) {
    const BowlingPlayDataConfiguration& config = BowlingPlayConfig();
    constexpr float kFurthestAside = 0.5f; // the edge of an upright screen; a wide one allows no more
    ratio = {std::clamp(ratio.x, -kFurthestAside, kFurthestAside),
             engine::Clamp01(ratio.y / config.operationArea)};
    throwParam = GameUtil::CaculateShootParam(ratio, velocityZMax, ballTrailLength, config);
    Lane().PreviewBallArc(throwParam);
    PlaceMark(ratio.x);
}

void LocalPrepareThrowState::MarkPocket() {
    const PinList& pins = Lane().Pins().bowlingPins();
    const auto stands = [](auto& pin) { return pin->IsOnLane(); };
    if (pins.size() != kPinCount || !std::ranges::all_of(pins, stands)) return;
    mark = engine::Instantiate("Prefab/Toturial/pocketMark", nullptr, true);
    PlaceMark(1); // as for a stick at the right
}

// `stick`: how far it is drawn to the right. Such a ball curves there, and strikes left of the head pin.
void LocalPrepareThrowState::PlaceMark(float stick) {
    constexpr float kBesideHead = 0.07f; // metres
    constexpr float kStraight = 0.025f;  // less is no side: the mark stays where it is
    if (!mark || std::abs(stick) < kStraight) return;
    const auto head = Lane().Pins().SpotOf(0);
    if (!head) return;
    const float side = stick > 0 ? -kBesideHead : kBesideHead;
    mark->SetPosition(*head + Lane().Axes().right * side);
}

void LocalPrepareThrowState::OnRelease(bool) {
    Play().TellSpeed(throwParam.velocityZ, velocityZMax);
    // No hand is quite steady.
    throwParam.velocityXOffset =
        throwParam.velocityZ * HandDrift(NewChance(), Lane().bowlingBall().Body().Mass(), velocityZMax);
    OnValidRelease(); // names the next state, which begins after this
    Lane().CameraFollowBall();
    SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
    Lane().Balls().SetTrailVisible();
}

void LocalPrepareThrowState::OnTap() {
    UIManager& ui = UIManager::Instance();
    Play().Tips().Clear(); // the tip takes the place of banners
    ui.ShowTip(LocalizeKey::Get("tutorial_pull"), true);
    TellOfTakingBack();
}

// Says once, on this device, that a throw can be given up.
void LocalPrepareThrowState::TellOfTakingBack() {
    if (Preferences::knowsTakeBack) return;
    Preferences::knowsTakeBack = true;
    UIManager::Instance().ShowTip(LocalizeKey::Get("throw_take_back"));
}

void LocalPrepareThrowState::OnResetBowlingBall() {
    const BowlingBall& ball = Lane().bowlingBall();
    param = ChooseBowlingParam{ball.configId, ball.Owner().Position()};
}

}
