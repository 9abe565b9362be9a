#include "game/data/keepers/MatchInfoKeeper.h"

#include "common/GameConstDefine.h"
#include "common/lane/ThrowRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/LevelConfig.h"
#include "engine/base/Guard.h"
#include "game/data/GameDataHub.h"
#include "game/data/Halls.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

#include <numeric>

namespace game {

namespace {

// A server's tables may name any number, but each round needs a place on the screen.
int BoundedRounds(int rounds) { return std::clamp(rounds, 1, 100); }

bool IsKnown(const EquipItem& item, EquipType type) {
    const auto* row = FindRow<EquipmentData>(item.id);
    return row && row->equipType == type;
}

// Balls and pins that this game doesn't know can't be shown: the player's own take their place.
void ReplaceUnknown(PlayerInfoInMatch& opponent, const PlayerInfoInMatch& own) {
    if (opponent.BallList.empty()) opponent.BallList = own.BallList;
    for (EquipItem& ball : opponent.BallList)
        if (own.Ball && !IsKnown(ball, EquipType::Ball)) ball = *own.Ball;
    if (!opponent.Pin || !IsKnown(*opponent.Pin, EquipType::Pin)) opponent.Pin = own.Pin;
}

}

// ---- setting a match up

void MatchInfoKeeper::InitializeMatch(EMatchType type, std::optional<std::string> uuid, std::int64_t bet,
                                      const std::vector<EquipItem>& balls) {
    const auto& global = RowOf<GlobalConfigData>(0);
    matchType = type;
    singleLevelId = -1;
    totalRound = BoundedRounds(type == EMatchType::Tournament ? global.tournamentRound : global.matchRound);
    betCoin = bet;
    pinCount = kPinCount;
    if (uuid) matchUuid = std::move(*uuid);
    ResetBallQueue(balls);
}

bool MatchInfoKeeper::SetMatchInfo(std::string uuid, int id, PlayerInfoInMatch self,
                                   PlayerInfoInMatch other) {
    matchUuid = std::move(uuid);
    matchId = id;
    singleLevelId = -1;
    selfPlayer = std::move(self);
    opponent = std::move(other);
    ChooseBattleScene();
    return !matchUuid.empty() && opponent->Ball && opponent->Pin && !opponent->Info.userId.empty();
}

PlayerInfoInMatch MatchInfoKeeper::LocalPlayer() {
    const EquipDataKeeper& equipment = Equipment();
    PlayerInfoInMatch player{.Info = Player().GetPlayerInfo(), .BallList = equipment.useEquipBallList};
    if (!player.BallList.empty()) player.Ball = player.BallList[0];
    if (const EquipItem* pin = equipment.currentPin()) player.Pin = *pin;
    return player;
}

bool MatchInfoKeeper::SetMatchInfo(const MatchResponse& match) {
    PlayerInfoInMatch other{
        .Info = match.opponentInfo.value_or(PlayerInfo{}), .Pin = match.pinItem, .BallList = match.ballItem};
    PlayerInfoInMatch self = LocalPlayer();
    ReplaceUnknown(other, self);
    if (!other.BallList.empty()) other.Ball = other.BallList[0];
    PinShapeId = match.pinShape;
    return SetMatchInfo(match.uuid, match.matchConfigId, std::move(self), std::move(other));
}

bool MatchInfoKeeper::SetMatchInfo(const MatchSearchResponseData& match) {
    firstThrow = match.firstThrow;
    betCoin = match.betCoin;
    return SetMatchInfo(static_cast<const MatchResponse&>(match));
}

bool MatchInfoKeeper::InitializeFriendChallenge() {
    const FriendDataKeeper& friends = Friends();
    InitializeMatch(EMatchType::FriendChallenge, friends.challengeMatchUuid, 0, Equipment().useEquipBallList);
    return SetMatchInfo({.uuid = friends.challengeMatchUuid,
                         .matchConfigId = friends.challengeConfigId,
                         .opponentInfo = friends.challengeFriendInfo,
                         .ballItem = friends.friendBallList,
                         .pinItem = friends.friendPin,
                         .pinShape = friends.challengePinShape});
}

void MatchInfoKeeper::ChooseBattleScene() {
    if (matchType == EMatchType::Tournament) {
        const auto& tournament = RowOf<TournamentConfigData>(matchId);
        totalRound = BoundedRounds(tournament.round);
        return InitScene(RowOf<EloData>(tournament.eloId).sceneId);
    }
    const auto& league = RowOf<EloData>(matchId);
    totalRound = BoundedRounds(league.round);
    InitScene(league.sceneId);
}

void MatchInfoKeeper::InitScene(int scene) {
    sceneConfig = RowOf<SceneConfigData>(scene);
    battleSceneName = sceneConfig->scenePath;
}

// ---- its end

void MatchInfoKeeper::RecordBeforeMatchResultPlayerInfo() {
    const UserInfoKeeper& player = Player();
    eloScoreBeforeMatch = player.eloScore;
    leagueBeforeMatch = OwnLeague();
    coinBeforeMatch = player.coin;
}

bool MatchInfoKeeper::StoreMatchResult(const MatchResultResponse& result) {
    if (matchResult && resultUuid == matchUuid) return false;
    resultUuid = matchUuid;
    matchResult = result;
    Player().BigWinTotalReward = result.bigWinTotalReward;
    return true;
}

// ---- setting other plays up

void MatchInfoKeeper::SetUpAlone(int pins, int scene, const std::vector<EquipItem>& balls) {
    singleLevelId = -1;
    pinCount = pins;
    InitScene(scene);
    ResetBallQueue(balls);
}

void MatchInfoKeeper::InitialzieSingleLevel(int levelId, const std::vector<EquipItem>& balls) {
    const GameDataHub& hub = Tables();
    const LevelConfig* level = hub.GetLevelConfig(levelId);
    if (!level) throw engine::Fault(engine::Concat("There is no level ", levelId));
    int nextChapter = 0; // its first level
    for (const SingleGameConfigData& chapter : hub.GetAllData<SingleGameConfigData>()) {
        nextChapter += chapter.levelNum;
        if (levelId >= nextChapter) continue;
        SetUpAlone(kPinCount, chapter.sceneId, balls);
        singleLevelId = levelId;
        totalRound = level->LevelRounds();
        return;
    }
    throw engine::Fault(engine::Concat("No chapter has level ", levelId));
}

void MatchInfoKeeper::InitializeTestPlay(const std::vector<EquipItem>& balls) {
    constexpr int kRounds = 5, kScene = 2; // whose pins have the usual weight
    SetUpAlone(kPinCount, kScene, balls);
    totalRound = kRounds;
    battleSceneName = GameConstDefine::TOTURIAL_SCENE_NAME;
}

static int LaneOf(FunPlayType type) {
    const auto& global = RowOf<GlobalConfigData>(0);
    if (type == FunPlayType::drunkBowling) return global.drunkSceneId;
    if (type == FunPlayType::dominoBowling) return global.dominoSceneId;
    if (type == FunPlayType::strikeMaster) return global.strikeSceneId;
    throw engine::Fault("The daily challenge brings its own lane");
}

void MatchInfoKeeper::StartFunPlay(FunPlayType type, const std::vector<EquipItem>& balls) {
    funPlayType = type;
    SetUpAlone(kPinCount, LaneOf(type), balls);
}

// ---- balls

void MatchInfoKeeper::ResetBallQueue(const std::vector<EquipItem>& balls) {
    takenBalls = balls;
    places.resize(balls.size());
    std::iota(places.begin(), places.end(), 0);
    curChooseBallIndex = 0;
}

std::vector<EquipItem> MatchInfoKeeper::playerUseBallList() const {
    std::vector<EquipItem> queue;
    for (int place : places) queue.push_back(takenBalls[place]);
    return queue;
}

const EquipItem* MatchInfoKeeper::curChooseBall() const {
    const bool exists = curChooseBallIndex >= 0 && curChooseBallIndex < int(places.size());
    return exists ? &takenBalls[places[curChooseBallIndex]] : nullptr;
}

void MatchInfoKeeper::ConsumeCurrentChooseBall() {
    if (!curChooseBall()) return;
    const auto thrown = places.begin() + curChooseBallIndex;
    std::rotate(thrown, thrown + 1, places.end());
}

std::vector<int> MatchInfoKeeper::GetCurrentBallIndexList() const {
    constexpr std::ptrdiff_t kOfferedBalls = 3;
    return {places.begin(), places.begin() + std::min(kOfferedBalls, std::ssize(places))};
}

bool MatchInfoKeeper::ValidBallItem(const EquipItem& item) const {
    return opponent && std::ranges::count(opponent->BallList, item.id, &EquipItem::id) > 0;
}

const EquipItem* MatchInfoKeeper::GetOpponentCurrentThrowBall(int throwIndex) const {
    if (!opponent || throwIndex < 1 || throwIndex > int(opponent->BallList.size())) return nullptr;
    return &opponent->BallList[throwIndex - 1];
}

}
