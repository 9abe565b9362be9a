#include "game/play/ToturialPlay.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Settings.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Task.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Need.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Restart.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"

namespace game {

using engine::Object;

namespace {

constexpr int kOfferedSlot = 1; // the ball in the middle
constexpr int kQuest = 11;      // of the questions to players: how the lessons were
// Metres from the middle of its spot, a ring, where the ball may lie: under the finger, and after it.
constexpr float kInPlace = 0.05f, kInRing = 0.135f;

BowlingOperationUI& Gesture() { return *BowlingOperationUI::Current(); } // there as long as the play

// PullStraightState hears it: the stick follows the finger, or stays where it is until that lets go.
void EnableHold(bool enable) { SignalMgr::Raise<EGameEvent::EnableHold>(enable); }

std::string DoneKey() { return PlayerMark() + "Lessons"; }

bool HasTouchEnded() {
    return std::ranges::any_of(engine::Input::Touches(),
                               [](auto& touch) { return touch.phase == engine::TouchPhase::Ended; });
}

}

// ---- its life

ToturialPlay::ToturialPlay() { throwStates.statesRoot = kThrowStates; }

void ToturialPlay::Dispose() {
    throwStates.Dispose();
    RegularPlay::Dispose();
}

void ToturialPlay::OnSceneLoadedSetup() {
    RegularBowlingScene::Build().Owner().name = "SinglePlay Scene Setup";
    arrow = engine::Instantiate("Prefab/Toturial/toturialArrow", nullptr, false);
    spot = engine::Instantiate("Prefab/Toturial/BallPos", nullptr, false);
    arrival = engine::Instantiate("Prefab/Toturial/BallPosEffect", nullptr, false);
    PlayerInfoInMatch player = MatchInfoKeeper::LocalPlayer();
    player.BallList = Match().playerUseBallList();
    Match().selfPlayer = std::move(player);
    Match().opponent.reset();
}

void ToturialPlay::BeginPlay() {
    ballReady =
        SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>(this, &ToturialPlay::OnChooseBallComplete);
    window = static_cast<ToturialWindow*>(UIManager::Instance().GetWindow(EWindow::Toturial));
    Stage1();
    GAHelper::TutorialLog("fte_1"); // the names by which analytics know the tutorial's steps
}

void ToturialPlay::Stage1() {
    stage = EStage::stage1;
    hasDragged = isCurrentThrowEnd = false;
    Gesture().isLesson = true;
    Gesture().sliceOnly = false; // the lessons may begin again then
    spot->SetActive(false);
    arrow->SetActive(false);
    window->GotoStage1();
    ChooseBall(EBallType::Speed);
}

void ToturialPlay::ReplayToturial() {
    Stage1();
    GAHelper::TutorialLog("fte_12");
}

void ToturialPlay::Update() {
    if (!window) return;
    throwStates.Update();
    switch (stage) {
    case EStage::stage1:
        if (!HasTouchEnded()) break;
        stage = EStage::newStage1;
        window->GotoNewStage1(LocalizeKey::toturialStraight());
        break;
    case EStage::newStage2: // hears of the second lesson as long as the window is masked
        if (HasTouchEnded() && window->IsMasked()) window->GotoNewStage1(LocalizeKey::toturialCircle());
        break;
    case EStage::stage5:
        FollowSlide();
        break;
    case EStage::stage6:
        if (!IsOnSpot(kInPlace)) GotoStage5(); // the player has slid the ball away again
        break;
    case EStage::stage7:
        stage = EStage::stageFinish;
        window->HideToturial();
        NoteDone(EDone::Lessons);
        AskQuest();
        break;
    case EStage::stageFinish:
        if (!UIManager::Instance().GetPopupWindow(EWindow::Quest)) FinishToturial();
        break;
    default:
        break;
    }
    if (!isCurrentThrowEnd) return;
    isCurrentThrowEnd = false;
    EndThrow();
}

void ToturialPlay::ResetToturialBallPin() {
    throwStates.PopAllState();
    RunPhysics(false);
    Lane().ResetAll();
    startPins = Lane().Pins().bowlingPins();
    fallenPins = fallenCount = 0;
    Lane().ResetCamera();
}

// ---- choosing a ball

// Only the ball in the middle can be chosen: the player's first one of that type.
void ToturialPlay::ChooseBall(EBallType wanted) {
    ResetToturialBallPin();
    const std::vector<EquipItem>& balls = Match().playerUseBallList();
    const auto found = std::ranges::find(balls, wanted, &GetBallType);
    if (found != balls.end() && std::ssize(balls) > kOfferedSlot)
        Match().SwapBalls(int(found - balls.begin()), kOfferedSlot);
    Lane().offeredBall = kOfferedSlot;
    throwStates.PushState(GetString(EBowlingPlayState::ChooseBall));
    ballChosen = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>(engine::Guarded(this, [this](int) {
        if (stage == EStage::newStage1 || stage == EStage::newStage2) window->ResetGameObject();
    }));
}

void ToturialPlay::OnChooseBallComplete() {
    ballChosen.Reset(); // later taps on the ball choose nothing
    if (stage == EStage::newStage2) return GotoAdvancedStage();
    if (stage != EStage::newStage1) return;
    stage = EStage::stage2;
    window->GotoStage2();
    throwStates.PushState(GetString(EBowlingPlayState::PullStraight));
    GAHelper::TutorialLog("fte_2");
}

// ---- the straight throw

void ToturialPlay::Stage1InvalidRelease() {
    constexpr float kSecondsUntilNextTry = 1;
    Gesture().Disable();
    Gesture().ErrorRelease();
    window->ErrorRelease();
    stage = EStage::errorRelease;
    GAHelper::TutorialLog("fte_4");
    CallAfter(*this, kSecondsUntilNextTry, [this] {
        if (stage != EStage::errorRelease) return; // the lessons have begun again
        EnableHold(true);
        Gesture().Hide();
        Gesture().Enable();
        stage = EStage::stage2;
        window->GotoStage2(true);
    });
}

// ---- the throw that curves

void ToturialPlay::Stage6InvalidRelease() {
    window->ErrorRelease();
    GAHelper::TutorialLog("fte_9");
}

void ToturialPlay::GotoAdvancedStage() {
    constexpr float kSecondsToRead = 2;
    window->GotoStage5();
    throwStates.PopState();
    spot->SetPosition(Lane().GetBallStartPosition() + Lane().Axes().right * kSpot);
    spot->SetActive(true);
    CallAfter(*this, kSecondsToRead, [this] {
        if (stage != EStage::newStage2) return; // the lessons have begun again
        stage = EStage::stage4;
        throwStates.PushState(GetString(EBowlingPlayState::PullStraight));
    });
}

void ToturialPlay::OnStageClick() {
    drawn.reset();
    if (stage != EStage::stage4) return;
    GotoStage5();
    GAHelper::TutorialLog("fte_7");
}

void ToturialPlay::GotoStage5() {
    stage = EStage::stage5;
    across = Lane().GetBallHorizonNormalizePos();
    window->GotoStage5();
    Gesture().sliceOnly = true;
    spot->SetActive(true);
    PlaceArrow();
}

void ToturialPlay::ReplayStage5() {
    ResetToturialBallPin();
    Lane().Balls().ResetBall();
    throwStates.PushState(GetString(EBowlingPlayState::PullStraight));
    GotoStage5();
}

// It points to the spot, also when the player has slid the ball too far.
void ToturialPlay::PlaceArrow() {
    constexpr float kPictureAside = -0.12f; // metres from the arrow's place to its picture
    const bool isPast = across < kSpot;
    const float place = isPast ? 2 * (kSpot - kPictureAside) : 0;
    arrow->SetPosition(Lane().GetBallStartPosition() + Lane().Axes().right * place);
    NeedChild(*arrow, "picture").SetLocalRotation(engine::Quat::Euler({0, isPast ? 180.f : 0.f, 0}));
    arrow->SetActive(true);
}

void ToturialPlay::FollowSlide() {
    const float before = across;
    across = Lane().GetBallHorizonNormalizePos();
    // A quick finger moves the ball past the spot within a frame.
    const bool hasCrossed = (before - kSpot) * (across - kSpot) < 0;
    if (hasCrossed || IsOnSpot(kInPlace)) ReachSpot();
}

bool ToturialPlay::IsOnSpot(float within) const {
    return std::abs(Lane().GetBallHorizonNormalizePos() - kSpot) <= within;
}

void ToturialPlay::ReachSpot() {
    AudioManager::Instance().PlayEffect(AudioEnum::arriveCircle);
    GotoStage6();
    GAHelper::TutorialLog("fte_8");
}

void ToturialPlay::GotoStage6() {
    Lane().SetBallPositionByHorizonPos(kSpot);
    arrival->SetPosition(spot->Position());
    Restart(*arrival);
    Gesture().Disable(); // so that the finger that has slid the ball doesn't draw the stick
    Gesture().sliceOnly = false;
    Gesture().Enable();
    spot->SetActive(false);
    arrow->SetActive(false);
    stage = EStage::stage6;
    window->GotoStage6();
    EnableHold(true);
}

// ---- both throws

void ToturialPlay::OnStageDrag(engine::Vec2 ratio) {
    if (stage != EStage::stage2 && stage != EStage::stage6) return;
    const bool isStraight = stage == EStage::stage2;
    if (isStraight && !hasDragged) {
        hasDragged = true;
        GAHelper::TutorialLog("fte_3");
    }
    if (!drawn) drawn = ratio;
    if (!Gesture().HasMoved()) return; // a tap on the target draws nothing
    const engine::Vec2 before = *drawn;
    drawn = ratio;
    if (!PassesTarget(before, ratio)) return;
    // The stage changes first: moving the stick calls this function again.
    if (isStraight) {
        stage = EStage::stage3;
        SnapTo(window->MiddleTarget());
        window->GotoStage3();
    } else {
        stage = EStage::stage6WithinArea;
        SnapTo(window->AdvancedTarget());
        window->OnStage6EnterCircle();
    }
}

bool ToturialPlay::OnLetGo(bool isCanceled) {
    const bool isOnTarget = stage == EStage::stage3 || stage == EStage::stage6WithinArea;
    const bool isThrown = isOnTarget && !isCanceled;
    if (isThrown)
        ToturialShoot();
    else if (stage == EStage::stage2 || stage == EStage::stage3)
        Stage1InvalidRelease();
    else if (stage == EStage::stage6)
        Stage6InvalidRelease();
    else if (stage == EStage::stage6WithinArea)
        GotoStage6();
    return isThrown;
}

void ToturialPlay::OnMissed() {
    if (stage == EStage::stage2) return window->GotoStage2(true);
    if (stage == EStage::stage6) return Stage6InvalidRelease();
    if (stage != EStage::stage5) return;
    if (IsOnSpot(kInRing)) return ReachSpot();
    window->GotoStage5(true);
    PlaceArrow();
}

// Looks at the whole way, since a quick finger jumps over the target.
bool ToturialPlay::PassesTarget(engine::Vec2 from, engine::Vec2 to) {
    constexpr int kParts = 20;
    for (int part = 0; part <= kParts; part++) {
        const engine::Vec2 place = engine::Lerp(from, to, float(part) / kParts);
        const bool isInside =
            stage == EStage::stage2 ? window->WithinStage1Area(place) : window->WithinStage6Area(place);
        if (isInside) return true;
    }
    return false;
}

void ToturialPlay::SnapTo(engine::Vec2 pixels) {
    AudioManager::Instance().PlayEffect(AudioEnum::arriveCircle);
    Gesture().SetTouchPos(pixels);
    EnableHold(false);
}

std::optional<engine::Vec2> ToturialPlay::ShownDrag() const {
    const bool isDrawing = stage == EStage::stage2 || stage == EStage::stage6;
    return isDrawing ? window->ShownDrag() : std::nullopt;
}

void ToturialPlay::ToturialShoot() {
    const bool isStraight = stage == EStage::stage3;
    GAHelper::TutorialLog(isStraight ? "fte_5" : "fte_10");
    stage = isStraight ? EStage::stage1Throw : EStage::stage6Throw;
    window->HideToturial();
}

std::string ToturialPlay::ScriptedStrike() const {
    return stage == EStage::stage1Throw ? "StraightStrike" : "CurveStrike";
}

void ToturialPlay::CheckThrowResult() {
    RegularPlay::CheckThrowResult();
    Tips().Strike();
}

void ToturialPlay::EndThrow() {
    if (stage == EStage::stage1Throw) {
        stage = EStage::newStage2;
        ChooseBall(EBallType::Weight);
        window->GotoAdvancedStageStart();
        GAHelper::TutorialLog("fte_6");
    } else {
        FinishToturialTip();
    }
}

// ---- the end

void ToturialPlay::FinishToturialTip() {
    GuideManager::guideTutorialStage = GuideManager::GUIDE_TUTORIAL_CLICK_BALL; // goes on in the lobby
    if (fallenCount > 0) {
        stage = EStage::stage7;
        return GAHelper::TutorialLog("fte_11");
    }
    UIManager& ui = UIManager::Instance();
    const auto end = engine::Guarded(this, &ToturialPlay::FinishToturial);
    const auto congratulate = [&ui, end] {
        ui.ShowCommonPopupOK("", LocalizeKey::finishToturialTip(), LocalizeKey::ok(), end, end);
    };
    ui.ShowCommonPopup("", LocalizeKey::routeInvalideTip(), LocalizeKey::again(), LocalizeKey::noNeed(),
                       engine::Guarded(this, &ToturialPlay::ReplayStage5),
                       engine::Guarded(this, congratulate));
}

void ToturialPlay::AskQuest() {
    const UserInfoKeeper& user = Player();
    if (!user.disableQuest() && !user.IsQuestAnswered(kQuest))
        UIManager::Instance().ShowPopupWindow(EWindow::Quest,
                                              ShowOption::Data(QuestWindowData{kQuest, false}));
}

ToturialPlay::EDone ToturialPlay::Done() { return EDone(engine::Settings::GetInt(DoneKey(), 0)); }

void ToturialPlay::NoteDone(EDone done) {
    if (done <= Done()) return;
    engine::Settings::SetInt(DoneKey(), int(done));
    engine::Settings::Save();
}

void ToturialPlay::FinishToturial() {
    if (isFinishing) return;
    isFinishing = true;
    NoteDone(EDone::Lessons);
    GAHelper::TutorialLog("fte_13");
    GAHelper::TutorialLog("fte_14");
    const bool canChoose = !Tables().GetAllData<NationConfigData>().empty();
    if (!canChoose || !UIManager::Instance().ShowPopupWindow(EWindow::ChooseNation))
        GameFramework::FinishTutorial();
}

}
