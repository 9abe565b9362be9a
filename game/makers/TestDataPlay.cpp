#include "game/makers/TestDataPlay.h"

#include "common/GameConstDefine.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/makers/TestThrow.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {
const EquipDataKeeper::TestModel& Model() { return Module<EquipDataKeeper>::Instance()->testModel; }
}

void TestDataPlay::PrepareData() {
    SoloPlay::PrepareData();
    usual = BowlingPlayConfig();
    if (TestEdit::numbers) BowlingPlayConfig() = *TestEdit::numbers;
    PinsPosition = InitPinsPos(BowlingPlayConfig().pinGap);
    const auto& layouts = Module<GameDataHub>::Instance()->PinSolutions();
    const int chosen = BowlingPlayConfig().PinSolution;
    if (chosen < 0 || chosen >= int(layouts.size())) return;
    CurPinSolution = layouts[std::size_t(chosen)];
    std::ranges::sort(CurPinSolution->datas, {}, &PinData::id);
}

LaneSetup TestDataPlay::DescribeLane() const {
    const LaneSetup hall = SoloPlay::DescribeLane();
    LaneSetup setup{.pinBounce = hall.pinBounce, .pinWeight = hall.pinWeight, .hasObstacles = true};
    if (Model().PinPos) setup.pinCount = int(Model().PinPos->datas.size());
    return setup;
}

void TestDataPlay::OnSceneLoadedSetup() {
    SoloPlay::OnSceneLoadedSetup();
    if (CurPinSolution)
        RegularBowlingScene::Instance()->parsePinPos = [play = engine::Handle(this)](int pin) {
            return play ? play->ParsePinPos(pin) : std::nullopt;
        };
    Module<MatchInfoKeeper>::Instance()->selfPlayer->Pin = Model().Pin();
}

std::optional<engine::Vec3> TestDataPlay::ParsePinPos(int index) const {
    if (!Model().PinPos) return game::ParsePinPos(PinsPosition, *CurPinSolution, index);
    const auto& pins = Model().PinPos->datas;
    if (index < 0 || index >= int(pins.size())) return {};
    return pins[std::size_t(index)].realPos + kLayoutOrigin;
}

engine::Task TestDataPlay::OnChangePinPos() {
    co_await Lane().Pins().CreateOrModifyPinsAsync(int(Model().PinPos->datas.size()));
    Lane().Pins().ApplyPinParam(Model().Pin());
    ResetTestPins();
}

// Exactly on their spots, so that what is saved stays the same.
void TestDataPlay::ResetTestPins() {
    ResetPins(scores);
    Lane().Pins().SetChance(0);
    Lane().ResetPins(startPins);
}

void TestDataPlay::KeepRecord(const TutorialStrikeData& seen) {
    if (seen.ballMoveData.empty()) return;
    TutorialStrikeData record = seen;
    const auto [start, begin] = seen.ballMoveData.front(); // where it was first seen
    record.ballThrowPos = start;
    record.velocityX = throwParam.velocityX + throwParam.velocityXOffset;
    record.velocityZ = throwParam.velocityZ;
    record.acceleration = throwParam.acceleration;
    record.ballActiveStatus = Lane().bowlingBall().Owner().IsActive();
    record.finishTime -= begin;
    for (auto& sample : record.ballMoveData) sample.t -= begin;
    float hit = record.finishTime;
    for (PinMovement& pin : record.pinMovementData) {
        if (!pin) continue;
        hit = std::min(hit, pin->hitTime -= begin);
        for (auto& sample : pin->positionData) sample.t -= begin;
        for (auto& sample : pin->rotationData) sample.t -= begin;
    }
    if (hit == record.finishTime) return; // it has missed
    // What comes before follows from the throw.
    std::erase_if(record.ballMoveData, [hit](auto& sample) { return sample.t < hit; });
    const auto file = engine::Assets::WritableFolder() / "StrikeData.txt";
    if (!engine::WriteFile(file, GameUtil::GetStrikeData(record)))
        GameLog::LogError("Can't write " + file.string());
}

void TestDataPlay::PreviewRealBallArc() {
    if (!realArc) {
        realArc = engine::Instantiate(GameConstDefine::BALL_ARC_PREFAB_PATH)->Get<engine::LineRenderer>();
        engine::ApplyStyle(realArc->Owner(), "aim-real");
    }
    const BowlingBall& ball = Lane().bowlingBall();
    ThrowParam real = throwParam;
    real.velocityX += real.velocityXOffset;
    realArc->Owner().SetActive(true);
    realArc->points = ThrowCurve(Lane().Geometry(), ball.Owner().Position(), ball.realRadius(), real,
                                 Tuning().ballArcResolution);
}

void TestDataPlay::HideRealBallArc() {
    if (realArc) realArc->Owner().SetActive(false);
}

void TestDataPlay::Dispose() {
    SoloPlay::Dispose();
    if (!usual) return;
    TestEdit::numbers = std::exchange(BowlingPlayConfig(), *usual);
    TestEdit::isFree = false;
}

void TestDataPlay::BeginPlay() {
    Reset();
    NewRound();
}

void TestDataPlay::NewRound() {
    currentRound = 1;
    currentThrow = 0;
    NewThrow();
}

void TestDataPlay::NewThrow() {
    RunPhysics(false);
    currentThrow++;
    ResetTestPins();
    GameLog::LogFormat("New throw [{0}/{1}]", currentRound, currentThrow);
    Lane().Balls().ResetBall();
    Lane().GobackToPrepareCamera(EPlayer::LocalPlayer);
    throwStates.PushState(GetString(EBowlingPlayState::TestPlayDataPrepareThrow));
}

}
