// Online matches in the whole game, against a match server that plays by a script.
#pragma once
#include "game/play/match/NewMatchPlay.h"
#include "tests/game/play/PlayTest.h"
#include "tests/game/play/ScriptedMatch.h"

namespace game {

// Counts pins that fall while the result of their throw is told already.
class LateFalls {
public:
    void Look(const NewMatchPlay& play); // once a frame
    int count = 0;

private:
    std::optional<std::pair<EPlayer, MatchTurn>> toldTurn; // whose result is told
    std::vector<engine::Handle<BowlingPin>> standing;      // since then
};

class MatchPlayTest : public PlayTest {
protected:
    static constexpr int kOpponentsPins = 31;

    static NewMatchPlay& Play() { return *Module<NewMatchPlay>::Instance(); }

    // ---- how a match begins. `firstThrow`: it is the player's.
    void PrepareMatch(bool firstThrow, int rounds = 1); // its lane still has to load
    void StartMatch(bool firstThrow, int rounds = 1);   // up to the first turn
    void BeginToAimIn(float left);                      // a first throw, so many seconds before its turn ends

    // ---- how it goes on: the player does what the match asks for
    void PlayFor(int frames);
    void PlayUntil(const std::function<bool()>& isReached, int seconds = 200);
    void PlayToEnd(); // and expects the same score on both sides
    bool IsOver() const { return Player().coin == coins + ScriptedMatch::kPrize; } // won, and paid once
    void PlayWholeMatch(bool firstThrow); // from its first throw, with the same expectation
    void ExpectSameScores();

    // ---- how it ends
    void Leave();
    void BeginAnew(); // forgets the match before, for another one

    ScriptedMatch server = ReplaceServers();
    std::function<void(MatchSearchResponseData&)> spoil; // changes what is told of the opponent
    LateFalls lateFalls;                                 // in whole matches
    std::int64_t coins = Player().coin;                  // before the match

private:
    ScriptedMatch ReplaceServers();
    int matches = 0; // so far
    int Total(const std::map<ScriptedMatch::Key, int>& throws) const;
};

}
