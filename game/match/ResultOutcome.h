// The upper part of a match's result (MatchResultWindow.cpp): who has won, the score, both players with their
// ratings, and the coins that they had put in.
#pragma once
#include "engine/canvas/Text.h"
#include "engine/scene/Task.h"
#include "game/match/ResultGains.h"
#include "game/match/ResultPlayer.h"
#include "game/ui/cells/NumberChange.h"

namespace game {

class NewMatchPlay;
struct MatchResultResponse;

struct FinalScore {
    static constexpr const char* kNone = "-"; // of a player who has left, or was lost, before the end
    std::string local, remote;

    static FinalScore Of(const NewMatchPlay& match);
};

class ResultOutcome final : public View {
public:
    static bool HasWon(const MatchResultResponse& result); // a match that counts
    void ShowScore(const FinalScore& score) { matchScore->SetText(score.local + " : " + score.remote); }
    void Show(const MatchResultResponse& result); // with the players as they were before the match
    void CountRatings();                          // to what they are after it
    engine::Task FlyCoins();                      // to the winner
    void HidePot() { pot->SetActive(false); }

private:
    void ShowPlayers(const MatchResultResponse& result);

    Part<> won{this, "won"}, lost{this, "lost"}, pot{this, "pot"};
    Part<engine::Text> title{this, "title"}, matchScore{this, "matchScore"};
    Part<NumberChange> potCoins{this, "potCoins"};
    Part<ResultPlayer> local{this, "localPlayer"}, remote{this, "remotePlayer"};
    Part<ResultGains> gains{this, "."};
};

}
