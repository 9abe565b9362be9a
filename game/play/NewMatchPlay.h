// An online match: two players take turns on one lane. What the player throws goes to the match server, what
// the opponent throws comes from there. MatchPlayState makes it on entry, from MatchInfoKeeper.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/rules/ScoreKeeper.h"
#include "game/play/RegularPlay.h"

namespace game {

class IBattleRequest;

class NewMatchPlay : public RegularPlay {
public:
    void Update(); // once a frame
    void Dispose() override;

    // ---- for windows
    enum class EMatchEndType { NormalEnd, LocalDisconnect, LocalLeave, RemoteDisconnect, RemoteLeave };
    EMatchEndType matchEndType{};
    int GetTotalScore(EPlayer player) const;
    // What any reply of a match may say. False for other codes: a fault of the caller's.
    bool CommonStatusCodeHandle(EErrorCode code);
    void MatchPlayError(IBattleRequest* request); // it has timed out: asks whether to send it again
    void TryReconnect();

protected:
    void PrepareData() override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;

private:
    std::array<BowlingScoreKeeper, 2> scores{BowlingScoreKeeper(1), BowlingScoreKeeper(1)}; // by EPlayer
};

}
