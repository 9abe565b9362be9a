// Tells the makers' analytics (ProgressAnalytics) which plays players begin, win and lose, and what they do
// in the tutorial.
#pragma once
#include "game/core/providers/Analytics.h"

#include <string>

namespace game {

class GAHelper {
    using P = EProgression;

public:
    static void DesignEvent(const std::string& eventName);
    static void DesignEvent(const std::string& eventName, float param);
    static void TutorialLog(const std::string& eventString); // tells the server too

    static void StartEloMatch() { EloMatch(P::Start); }
    static void CompleteEloMatch() { EloMatch(P::Complete); }
    static void FailEloMatch() { EloMatch(P::Fail); }
    static void StartBigwinMatch() { Report(P::Start, "BigWin_Match"); }
    static void StartTournament() { Tournament(P::Start); }
    static void CompleteTournament() { Tournament(P::Complete); }
    static void FailTournament() { Tournament(P::Fail); }
    static int GetTournamentStage(); // 1 to 4

    static void StartDrunkBowling() { Report(P::Start, kDrunk); }
    static void CompleteDrunkBowling() { Report(P::Complete, kDrunk); }
    static void FailDrunkBowling() { Report(P::Fail, kDrunk); }
    static void StartDomino() { Report(P::Start, kDomino); }
    static void CompleteDomino() { Report(P::Complete, kDomino); }
    static void FailDomino() { Report(P::Fail, kDomino); }
    static void StartStrikeMaster() { Report(P::Start, kStrikes); }
    static void CompleteStrikeMaster() { Report(P::Complete, kStrikes); }
    static void FailStrikeMaster() { Report(P::Fail, kStrikes); }

    static void TryBowlingChallenge();
    static void StartPlayBowlingChallenge(bool isFree);
    static void CompleteBowlingChallenge() { Report(P::Complete, "challenge_bowling"); }

    static void StartSingleLevel(int levelId) { SingleLevel(P::Start, levelId); }
    static void CompleteSingleLevel(int levelId) { SingleLevel(P::Complete, levelId); }
    static void FailSingleLevel(int levelId) { SingleLevel(P::Fail, levelId); }

private:
    static constexpr const char *kDrunk = "drunk_bowling", *kDomino = "domino_bowling",
                                *kStrikes = "strike_bowling";
    static void Report(P status, const std::string& level) {
        ProgressAnalytics::Instance().Progress(status, level);
    }
    static void EloMatch(P status);
    static void Tournament(P status);
    static void SingleLevel(P status, int levelId) {
        Report(status, "single_game_" + std::to_string(levelId + 1));
    }
};

}
