// What is about to be played, or being played: the lane, the rounds, the players and the balls that they take
// along. Whoever starts a play fills it first; values last until the next play changes them.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/tables/MatchTables.h"
#include "game/core/service/Module.h"

namespace game {

enum class EPlayer { LocalPlayer, RemotePlayer };
enum class EmojiPlayerType { Local, Remote }; // who has sent it

struct PlayerInfoInMatch {
    PlayerInfo Info;
    std::optional<EquipItem> Ball; // shown first
    std::optional<EquipItem> Pin;
    std::vector<EquipItem> BallList;
};

class MatchInfoKeeper {
public:
    std::string battleSceneName;
    int totalRound = 0;
    EMatchType matchType = EMatchType::Solo;
    std::string matchUuid;
    int matchId = 0;       // of an EloData row; in tournaments of a TournamentConfigData row
    int singleLevelId = 0; // -1 in matches
    FunPlayType funPlayType{};
    std::optional<SceneConfigData> sceneConfig;
    bool firstThrow = false;
    std::int64_t betCoin = 0;
    int sceneId = 0; // picked in the lobby
    int pinCount = 10;
    std::optional<PlayerInfoInMatch> selfPlayer, opponent;
    int curChooseBallIndex = 0; // in the queue
    int PinShapeId = 0;

    bool isSingleLevel() const { return singleLevelId >= 0; }

    // ---- set up; `balls` are those that the player takes along
    void InitializeMatch(EMatchType type, std::optional<std::string> uuid, std::int64_t bet,
                         const std::vector<EquipItem>& balls);
    // Both players are known and the match has its lane. False when something is missing; the rest is set.
    bool SetMatchInfo(std::string uuid, int id, PlayerInfoInMatch self, PlayerInfoInMatch other);
    // ---- against another player; the player's own side comes from the keepers
    static PlayerInfoInMatch LocalPlayer();
    bool SetMatchInfo(const MatchResponse& match);
    bool SetMatchInfo(const MatchSearchResponseData& match);
    bool InitializeFriendChallenge(); // the one that is accepted

    // ---- its end
    std::optional<MatchResultResponse> matchResult;
    int eloScoreBeforeMatch = 0, leagueBeforeMatch = 0;
    std::int64_t coinBeforeMatch = 0;
    bool IsActiveLeft = false; // the player left before its end
    void RecordBeforeMatchResultPlayerInfo();
    bool StoreMatchResult(const MatchResultResponse& result); // false: this match has its result already

    void InitialzieSingleLevel(int levelId, const std::vector<EquipItem>& balls);
    void InitializeTutorial(int pins, int scene, const std::vector<EquipItem>& balls);
    void InitializeTestPlay(const std::vector<EquipItem>& balls);
    void StartFunPlay(FunPlayType type, const std::vector<EquipItem>& balls);
    void StartBowlingChallengeActivity(int pins, int scene, const std::vector<EquipItem>& balls);
    void InitScene(int scene);

    // ---- balls: the first three are offered, and the thrown one goes to the end
    void ResetBallQueue(const std::vector<EquipItem>& balls);
    const std::vector<EquipItem>& playerUseBallList() const { return queue; }
    void SwapBalls(int first, int second);
    const EquipItem* curChooseBall() const; // null when there is none
    void ConsumeCurrentChooseBall();
    // Where they stood in the list that the queue was filled from.
    std::vector<int> GetCurrentBallIndexList() const;
    const std::vector<int>& GetTotalBallIndexList() const { return places; }

    bool ValidBallItem(const EquipItem& item) const; // the opponent has such a ball
    const EquipItem* GetOpponentCurrentThrowBall(int throwIndex) const;

private:
    std::string resultUuid; // of the match that `matchResult` belongs to
    void ChooseBattleScene();
    void UseScene(int scene);

    std::vector<EquipItem> queue;
    std::vector<int> places;
};

inline MatchInfoKeeper& Match() { return *Module<MatchInfoKeeper>::Instance(); }

}
