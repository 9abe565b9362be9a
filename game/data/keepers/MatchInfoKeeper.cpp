#include "game/data/keepers/MatchInfoKeeper.h"

#include "common/GameConstDefine.h"
#include "common/lane/ThrowRecords.h"
#include "engine/base/Guard.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"

#include <numeric>

namespace game {

namespace {

constexpr int kOfferedBalls = 3, kTestRounds = 5;

template <class T> const T& Row(int id) {
    const T* row = FindRow<T>(id);
    if (!row) throw engine::Fault(engine::Concat("The set-up needs row ", id));
    return *row;
}

template <class T> void MoveToBack(std::vector<T>& list, int index) {
    std::rotate(list.begin() + index, list.begin() + index + 1, list.end());
}

}

void MatchInfoKeeper::UseScene(int scene) {
    sceneConfig = Row<SceneConfigData>(scene);
    battleSceneName = sceneConfig->scenePath;
}

void MatchInfoKeeper::InitializeMatch(EMatchType type, std::optional<std::string> uuid, std::int64_t bet,
                                      const std::vector<EquipItem>& balls) {
    const auto& global = Row<GlobalConfigData>(0);
    matchType = type;
    singleLevelId = -1;
    totalRound = type == EMatchType::Tournament ? global.tournamentRound : global.matchRound;
    betCoin = bet;
    pinCount = kPinCount;
    if (uuid) matchUuid = std::move(*uuid);
    ResetBallQueue(balls);
}

bool MatchInfoKeeper::SetMatchInfo(std::string uuid, int id, PlayerInfoInMatch self,
                                   PlayerInfoInMatch other) {
    matchUuid = std::move(uuid);
    matchId = id;
    selfPlayer = std::move(self);
    opponent = std::move(other);
    ChooseBattleScene();
    return !matchUuid.empty() && opponent->Ball && opponent->Pin && !opponent->Info.userId.empty();
}

void MatchInfoKeeper::ChooseBattleScene() {
    if (matchType == EMatchType::Tournament) {
        const auto& tournament = Row<TournamentConfigData>(matchId);
        totalRound = tournament.round;
        return UseScene(Row<EloData>(tournament.eloId).sceneId);
    }
    const auto& band = Row<EloData>(matchId);
    totalRound = band.round;
    UseScene(band.sceneId);
}

void MatchInfoKeeper::InitialzieSingleLevel(int levelId, const std::vector<EquipItem>& balls) {
    const GameDataHub& hub = *Module<GameDataHub>::Instance();
    const LevelConfig* level = hub.GetLevelConfig(levelId);
    if (!level) throw engine::Fault(engine::Concat("There is no level ", levelId));
    singleLevelId = levelId;
    totalRound = level->LevelRounds();
    pinCount = kPinCount;
    ResetBallQueue(balls);
    battleSceneName.clear();
    int levels = 0;
    for (const SingleGameConfigData& chapter : hub.GetAllData<SingleGameConfigData>()) {
        levels += chapter.levelNum;
        if (levelId < levels) return UseScene(chapter.sceneId);
    }
}

void MatchInfoKeeper::InitializeTutorial(int pins, int scene, const std::vector<EquipItem>& balls) {
    pinCount = pins;
    UseScene(scene);
    ResetBallQueue(balls);
}

void MatchInfoKeeper::InitializeTestPlay(const std::vector<EquipItem>& balls) {
    totalRound = kTestRounds;
    battleSceneName = GameConstDefine::TOTURIAL_SCENE_NAME;
    ResetBallQueue(balls);
}

void MatchInfoKeeper::StartFunPlay(FunPlayType type, const std::vector<EquipItem>& balls) {
    const auto& global = Row<GlobalConfigData>(0);
    funPlayType = type;
    pinCount = kPinCount;
    switch (type) {
    case FunPlayType::drunkBowling:
        UseScene(global.drunkSceneId);
        break;
    case FunPlayType::dominoBowling:
        UseScene(global.dominoSceneId);
        break;
    case FunPlayType::strikeMaster:
        UseScene(global.strikeSceneId);
        break;
    default:
        break; // the daily challenge has chosen its own
    }
    ResetBallQueue(balls);
}

void MatchInfoKeeper::StartBowlingChallengeActivity(int pins, int scene,
                                                    const std::vector<EquipItem>& balls) {
    InitializeTutorial(pins, scene, balls);
}

void MatchInfoKeeper::InitScene(int scene) { sceneConfig = Row<SceneConfigData>(scene); }

void MatchInfoKeeper::ResetBallQueue(const std::vector<EquipItem>& balls) {
    queue = balls;
    places.resize(balls.size());
    std::iota(places.begin(), places.end(), 0);
    curChooseBallIndex = 0;
}

void MatchInfoKeeper::SwapBalls(int first, int second) {
    std::swap(queue.at(first), queue.at(second));
    std::swap(places.at(first), places.at(second));
}

const EquipItem* MatchInfoKeeper::curChooseBall() const {
    const bool exists = curChooseBallIndex >= 0 && curChooseBallIndex < int(queue.size());
    return exists ? &queue[curChooseBallIndex] : nullptr;
}

void MatchInfoKeeper::ConsumeCurrentChooseBall() {
    if (!curChooseBall()) return;
    MoveToBack(queue, curChooseBallIndex);
    MoveToBack(places, curChooseBallIndex);
}

std::vector<int> MatchInfoKeeper::GetCurrentBallIndexList() const {
    return {places.begin(), places.begin() + std::min<std::ptrdiff_t>(kOfferedBalls, std::ssize(places))};
}

bool MatchInfoKeeper::ValidBallItem(const EquipItem& item) const {
    return opponent && std::any_of(opponent->BallList.begin(), opponent->BallList.end(),
                                   [&](const EquipItem& ball) { return ball.id == item.id; });
}

const EquipItem* MatchInfoKeeper::GetOpponentCurrentThrowBall(int throwIndex) const {
    if (!opponent || throwIndex < 1 || throwIndex > int(opponent->BallList.size())) return nullptr;
    return &opponent->BallList[throwIndex - 1];
}

}
