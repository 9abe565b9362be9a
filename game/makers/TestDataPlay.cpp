#include "game/makers/TestDataPlay.h"

#include "common/GameConstDefine.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Layout.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {

const EquipDataKeeper::TestModel& Model() { return Equipment().testModel; }

// Lets all times of the record count from `begin`.
void CountTimesFrom(float begin, TutorialStrikeData& record) {
    const auto shift = [begin](auto& samples) {
        for (auto& sample : samples) sample.t -= begin;
    };
    record.finishTime -= begin;
    shift(record.ballMoveData);
    for (PinMovement& pin : record.pinMovementData) {
        if (!pin) continue;
        pin->hitTime -= begin;
        shift(pin->positionData);
        shift(pin->rotationData);
    }
}

// When the first pin was hit; nothing when the ball has missed all pins.
std::optional<float> FirstHitOf(const TutorialStrikeData& record) {
    std::optional<float> first;
    for (const PinMovement& pin : record.pinMovementData)
        if (pin) first = std::min(first.value_or(pin->hitTime), pin->hitTime);
    return first;
}

}

// ---- the numbers and the pins

void TestDataPlay::PrepareData() {
    SoloPlay::PrepareData();
    usual = BowlingPlayConfig();
    if (numbers) BowlingPlayConfig() = *numbers;
    PinsPosition = InitPinsPos(BowlingPlayConfig().pinGap);
    const auto& layouts = Tables().PinSolutions();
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
    if (CurPinSolution) // else pins stand as usual, also those of the makers' layouts
        RegularBowlingScene::Instance()->parsePinPos = [play = engine::Handle(this)](int pin) {
            return play ? play->ParsePinPos(pin) : std::nullopt;
        };
    Match().selfPlayer.value().Pin = Model().Pin(); // SoloPlay has just set the player
}

std::optional<engine::Vec3> TestDataPlay::ParsePinPos(int index) const {
    if (Model().PinPos) {
        const auto& pins = Model().PinPos->datas;
        if (index < 0 || index >= int(pins.size())) return {};
        return pins[std::size_t(index)].realPos + kLayoutOrigin;
    }
    if (!CurPinSolution) return {};
    return game::ParsePinPos(PinsPosition, *CurPinSolution, index);
}

engine::Task TestDataPlay::OnChangePinPos() {
    if (!Model().PinPos) co_return;
    co_await Lane().Pins().CreateOrModifyPinsAsync(int(Model().PinPos->datas.size()));
    Lane().Pins().ApplyPinParam(Model().Pin());
    ResetTestPins();
}

// Sets up the pins exactly on their spots, without the usual chance: layouts are saved as they stand.
void TestDataPlay::ResetTestPins() {
    ResetPins(scores);
    Lane().Pins().SetChance(0);
    Lane().ResetPins(startPins);
}

// ---- a throw

void TestDataPlay::KeepRecord(const TutorialStrikeData& seen) {
    if (seen.ballMoveData.empty()) return;
    TutorialStrikeData record = seen;
    const auto [start, begin] = seen.ballMoveData.front(); // where and when the ball was first seen
    record.ballThrowPos = start;
    record.velocityX = throwParam.velocityX + throwParam.velocityXOffset;
    record.velocityZ = throwParam.velocityZ;
    record.acceleration = throwParam.acceleration;
    record.ballActiveStatus = Lane().bowlingBall().Owner().IsActive();
    CountTimesFrom(begin, record);
    const std::optional<float> firstHit = FirstHitOf(record);
    if (!firstHit) return;
    // The game computes the ball's way up to the first pin from the throw.
    std::erase_if(record.ballMoveData, [firstHit](auto& sample) { return sample.t < *firstHit; });
    const auto file = engine::Assets::WritableFolder() / "StrikeData.txt";
    if (!engine::WriteFile(file, GameUtil::GetStrikeData(record)))
        GameLog::LogError("Can't write " + file.string());
}

void TestDataPlay::PreviewRealBallArc() {
    if (!realArc) {
        engine::Object* arc = engine::Instantiate(GameConstDefine::BALL_ARC_PREFAB_PATH);
        if (!arc) return; // Instantiate has logged why
        realArc = arc->Need<engine::LineRenderer>();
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

// ---- its course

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

void TestDataPlay::Dispose() {
    SoloPlay::Dispose();
    if (!usual) return;
    numbers = BowlingPlayConfig();
    BowlingPlayConfig() = *usual;
    usual.reset();
    isFree = false;
}

}
