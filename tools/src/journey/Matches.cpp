/*
 * Plays a match by turns: waits until a throw is asked for or the result is in front, throws, and
 * goes back to waiting. The same two conditions steer both loops, so the match may end during a
 * wait as well as after a throw.
 */
#include "tools/src/journey/Matches.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Hands.h"

using namespace game;

bool PlayMatch(Stage& stage) {
    constexpr float kLongestTurn = 90, kSecondsBetweenPictures = 2;
    Bowler bowler(stage);
    const auto isOver = [] { return FrontWindow(EWindow::MatchResult) != nullptr; };
    const auto goesOn = [&] { return bowler.IsAsked() || isOver(); };
    while (!isOver()) {
        // A wait without news adds 2 seconds and a picture. The 47th in a row finds waited at 92,
        // above 90, and gives up; the next turn counts from 0 again.
        for (float waited = 0; !stage.RunUntil(goesOn, kSecondsBetweenPictures);
             waited += kSecondsBetweenPictures) {
            if (waited > kLongestTurn) return Fail(stage, "The match stands still.");
            stage.TakePicture("opponent");
        }
        if (!isOver() && !bowler.Throw()) return Fail(stage, "The throw has no end.");
    }
    stage.TakePictureAfter(4, "MatchResult"); // until the prize has been counted
    return true;
}

bool HasWonMatch() { return Module<MatchInfoKeeper>::Instance()->matchResult->win; }

bool OpenFreeCard(Stage& stage) { return LookAt(stage, {{"card1/card", "card"}}); }
