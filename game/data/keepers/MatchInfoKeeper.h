// What is being played, or is about to be: the lane, the rounds, the players and their balls. Whoever
// starts a play first calls one of the functions that set a play up. Each sets all that its kind of play
// reads; the rest may still be that of the play before.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/tables/MatchTables.h"
#include "game/core/service/Module.h"

namespace game {

enum class EPlayer { LocalPlayer, RemotePlayer };
enum class EmojiPlayerType { Local, Remote }; // who has sent it

struct PlayerInfoInMatch {
    PlayerInfo Info;
    std::optional<EquipItem> Ball; // the one that is shown beside the player
    std::optional<EquipItem> Pin;
    std::vector<EquipItem> BallList;
};

class MatchInfoKeeper {
public:
    // ---- any play
    std::string battleSceneName;                // the scene with the lane
    std::optional<SceneConfigData> sceneConfig; // its row
    int totalRound = 0;                         // fun modes, tutorial and challenge know their own
    int pinCount = 10;

    // ---- plays alone
    int singleLevelId = 0; // -1 in all other plays; nobody asks before one was set up
    bool isSingleLevel() const { return singleLevelId >= 0; }
    FunPlayType funPlayType{};

    // ---- matches
    EMatchType matchType = EMatchType::Solo;
    std::string matchUuid;
    int matchId = 0;          // the row in EloData, or in a tournament that in TournamentConfigData
    bool firstThrow = false;  // the player throws first
    std::int64_t betCoin = 0; // what each player has bet
    int sceneId = 0;          // the hall that was chosen in the lobby
    int PinShapeId = 0;       // how the pins stand, a row in PinLayout
    std::optional<PlayerInfoInMatch> selfPlayer, opponent;

    // ---- Set a play up. `balls` are those that the player takes along.
    void InitialzieSingleLevel(int levelId, const std::vector<EquipItem>& balls);
    void InitializeTutorial(int pins, int scene, const std::vector<EquipItem>& balls) {
        SetUpAlone(pins, scene, balls);
    }
    void InitializeTestPlay(const std::vector<EquipItem>& balls);
    void StartFunPlay(FunPlayType type, const std::vector<EquipItem>& balls);
    void StartBowlingChallengeActivity(int pins, int scene, const std::vector<EquipItem>& balls) {
        SetUpAlone(pins, scene, balls);
    }

    // ---- Set a match up: InitializeMatch before the search, SetMatchInfo when it has found an opponent.
    // The latter gives false when something is missing, and throws if the tables don't know the match. Its
    // three forms take what different servers tell; each ends in the first. Only a challenge has its `uuid`
    // before.
    void InitializeMatch(EMatchType type, std::optional<std::string> uuid, std::int64_t bet,
                         const std::vector<EquipItem>& balls);
    bool SetMatchInfo(std::string uuid, int id, PlayerInfoInMatch self, PlayerInfoInMatch other);
    bool SetMatchInfo(const MatchResponse& match); // the player's own side is LocalPlayer()
    bool SetMatchInfo(const MatchSearchResponseData& match);
    bool InitializeFriendChallenge();       // does both for the challenge that was accepted
    static PlayerInfoInMatch LocalPlayer(); // with the equipment of now

    // ---- a match's end
    std::optional<MatchResultResponse> matchResult;
    bool IsActiveLeft = false; // the player has left before the end
    int eloScoreBeforeMatch = 0, leagueBeforeMatch = 0;
    std::int64_t coinBeforeMatch = 0;
    void RecordBeforeMatchResultPlayerInfo();                 // fills these three
    bool StoreMatchResult(const MatchResultResponse& result); // false if this match has its result already

    // ---- The player's balls, in a queue: the first three are offered, and a thrown one goes to the end.
    int curChooseBallIndex = 0; // the chosen ball's place in the queue
    void ResetBallQueue(const std::vector<EquipItem>& balls);
    std::vector<EquipItem> playerUseBallList() const; // the queue
    void SwapBalls(int first, int second) { std::swap(places.at(first), places.at(second)); }
    const EquipItem* curChooseBall() const; // null when there is none
    void ConsumeCurrentChooseBall();        // it was thrown
    // By their places in the list that ResetBallQueue got: the offered balls, and all.
    std::vector<int> GetCurrentBallIndexList() const;
    const std::vector<int>& GetTotalBallIndexList() const { return places; }

    // ---- the opponent's balls
    bool ValidBallItem(const EquipItem& item) const; // whether the opponent has such a ball
    // The ball of this throw, or null. The first throw is 1.
    const EquipItem* GetOpponentCurrentThrowBall(int throwIndex) const;

private:
    void SetUpAlone(int pins, int scene, const std::vector<EquipItem>& balls);
    void ChooseBattleScene();
    void InitScene(int scene);

    std::string resultUuid;            // of the match that `matchResult` belongs to
    std::vector<EquipItem> takenBalls; // as ResetBallQueue got them
    std::vector<int> places;           // the queue: each ball's place in `takenBalls`
};

inline MatchInfoKeeper& Match() { return *Module<MatchInfoKeeper>::Instance(); }

}
