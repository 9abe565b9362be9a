/*
 * Keeps two rows of seconds, one for the opponent's throws and one for everything else. Look adds
 * a frame to the part that CurrentPart finds, and stops at the window of the result until Begin is
 * called again. CountThrow marks the current turn as scored, which makes its remaining frames a
 * pause, and Print divides by the throws counted there.
 */
#include "tools/src/match/Seconds.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

#include <cstdio>
#include <numeric>

using namespace game;

Seconds::Turn Seconds::Now() {
    const NewMatchPlay& match = *NewMatchPlay::Current();
    return {match.currentRound, match.currentThrow, match.IsLocalTurn()};
}

Seconds::Part Seconds::CurrentPart() const {
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match) return Module<MatchInfoKeeper>::Instance()->opponent ? Meeting : Search;
    if (match->currentThrow == 0) return Intro;
    if (counted == Now()) return Pause;
    const auto& thrown = match->Thrown();
    const float time = match->TurnTime();
    // Without the test for 0, a turn whose times are both still 0 would count as rolling.
    if (thrown.throwTime == 0 || time < thrown.releaseTime) return Aim;
    if (time < thrown.throwTime) return Swing;
    const float hit = thrown.playbackData ? thrown.playbackData->ballHitPinTime() : 0;
    const float rolls = (hit - thrown.throwTime) / Tuning().playbackSpeedMultiplier;
    // Without a hit, `rolls` is negative: thrown at 4 with a multiplier of 2 it is -2, and Fall
    // would begin at once if `hit > 0` weren't asked.
    return hit > 0 && time > thrown.throwTime + rolls ? Fall : Roll;
}

void Seconds::Look(double frame) {
    const WindowBase* front = isRunning ? UIManager::Instance().Front() : nullptr;
    // Having no window in front doesn't stop the count. Once stopped, `front` is null and the flag
    // stays false.
    isRunning &= !front || front->WindowId() != EWindow::MatchResult;
    if (!isRunning) return;
    const Part part = CurrentPart();
    // The first index is 1 only in the opponent's throw. The order of the && matters: Now may be
    // called only when there is a match, which Aim or later implies.
    spent[part >= Aim && !Now().isLocal][part] += frame;
}

void Seconds::CountThrow() {
    if (!isRunning) return;
    counted = Now();
    throws[!counted.isLocal]++;
}

void Seconds::Print(const char* game) const {
    constexpr const char* kNames[] = {"search", "meeting", "intro", "aim", "swing", "roll", "fall", "pause"};
    const auto sum = [](const Parts& parts) { return std::accumulate(parts.begin(), parts.end(), 0.); };
    const double all = sum(spent[0]) + sum(spent[1]), opponents = sum(spent[1]);
    // Nothing was timed, and the share below would divide by zero.
    if (all == 0) return;
    std::printf("%s %.0f s from Play to the result, %.0f of them (%.0f %%) the opponent's throws\n  ", game,
                all, opponents, 100 * opponents / all);
    for (int part = Search; part <= Intro; part++) std::printf(" %s %.1f", kNames[part], spent[0][part]);
    std::printf("\n");
    for (int side : {0, 1}) {
        std::printf("   %d throws of %s:", throws[side], side ? "the opponent" : "the player");
        for (int part = Aim; part < PartCount; part++)
            std::printf(" %s %.1f", kNames[part], spent[side][part] / std::max(1, throws[side]));
        std::printf(" s each\n");
    }
}
