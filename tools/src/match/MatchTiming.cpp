/*
 * Sorts the seconds of a match into its parts, with a row for each thrower. After Begin, AddFrame
 * adds each frame to the part that CurrentPart finds, until the window of the result is in front.
 * CountThrow remembers the turn just scored, and CurrentPart then reports a pause until the turn
 * changes. Nothing clears the sums, so a second match adds to them.
 */
#include "tools/src/match/MatchTiming.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

#include <cstdio>
#include <numeric>

using namespace game;

MatchTiming::Turn MatchTiming::CurrentTurn() {
    const NewMatchPlay& match = *NewMatchPlay::Current();
    return {match.currentRound, match.currentThrow, match.IsLocalTurn()};
}

MatchTiming::Part MatchTiming::CurrentPart() const {
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match) return Module<MatchInfoKeeper>::Instance()->opponent ? Meeting : Search;
    if (match->currentThrow == 0) return Intro;
    // A fresh `counted` can't match: its throwIndex is 0, which the line above has ruled out.
    if (counted == CurrentTurn()) return Pause;
    const auto& thrown = match->Thrown();
    const float time = match->TurnTime();
    if (thrown.throwTime == 0 || time < thrown.releaseTime) return Aim;
    if (time < thrown.throwTime) return Swing;
    const float hit = thrown.playbackData ? thrown.playbackData->ballHitPinTime() : 0; // 0: it hits none
    // The record's seconds are divided by the multiplier: thrown at 3 with a hit at 7 and a
    // multiplier of 2, the ball rolls for 2 s, so Fall begins after 5.
    const float rolls = (hit - thrown.throwTime) / Tuning().playbackSpeedMultiplier;
    return hit > 0 && time > thrown.throwTime + rolls ? Fall : Roll;
}

void MatchTiming::AddFrame(double seconds) {
    if (!isRunning) return;
    const WindowBase* front = UIManager::Instance().Front();
    if (front && front->WindowId() == EWindow::MatchResult) {
        isRunning = false;
        counted = {}; // another match may begin with the same turn
        return;
    }
    const Part part = CurrentPart();
    // CurrentTurn needs a match, and CurrentPart gives Aim or later only when there is one.
    const Thrower thrower = part >= Aim ? CurrentTurn().Whose() : Player;
    spent[thrower][part] += seconds;
}

void MatchTiming::CountThrow() {
    if (!isRunning) return;
    counted = CurrentTurn();
    throws[counted.Whose()]++;
}

void MatchTiming::Print(const char* game) const {
    // Looked up by Part, so the order has to follow the enum; the assert checks only the number.
    constexpr const char* kNames[] = {"search", "meeting", "intro", "aim", "swing", "roll", "fall", "pause"};
    static_assert(std::size(kNames) == PartCount);
    const auto sum = [](const Parts& parts) { return std::accumulate(parts.begin(), parts.end(), 0.); };
    const double opponents = sum(spent[Opponent]), all = sum(spent[Player]) + opponents;
    if (all == 0) return;
    std::printf("%s %.0f s from Play to the result, %.0f of them (%.0f %%) the opponent's throws\n  ", game,
                all, opponents, 100 * opponents / all);
    for (int part = Search; part <= Intro; part++) std::printf(" %s %.1f", kNames[part], spent[Player][part]);
    std::printf("\n");
    for (const Thrower thrower : {Player, Opponent}) {
        std::printf("   %d throws of %s:", throws[thrower],
                    thrower == Opponent ? "the opponent" : "the player");
        // Averages: 30 s of aiming in 10 throws print as 3.0. Without a counted throw the divisor
        // is 1, not 0.
        for (int part = Aim; part < PartCount; part++)
            std::printf(" %s %.1f", kNames[part], spent[thrower][part] / std::max(1, throws[thrower]));
        std::printf(" s each\n");
    }
}
