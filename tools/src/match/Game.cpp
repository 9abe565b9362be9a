#include "tools/src/match/Game.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/canvas/Text.h"
#include "engine/scene/World.h"
#include "game/core/settings/Makers.h"
#include "game/core/signal/SignalMgr.h"
#include "game/net/GameRequestManager.h"
#include "game/net/Session.h"
#include "game/play/match/NewMatchPlay.h"
#include "tools/src/Command.h"
#include "tools/src/match/Framing.h"
#include "tools/src/match/Friends.h"
#include "tools/src/match/Results.h"
#include "tools/src/match/Touches.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <cstdio>
#include <thread>

using namespace engine;
using namespace game;
using namespace std::chrono_literals;

namespace {

// ---- what is watched in each frame

// Lets this game wait for the other one, until that ends (RunningGames), and, if it is live, for the clock.
void KeepPace(SharedTable& table, int side, bool isLive) {
    static constexpr double kSecondsAhead = 0.05;
    static constexpr auto kFrame = 1ms; // answers need real time
    using Moment = std::chrono::time_point<std::chrono::steady_clock, std::chrono::duration<double>>;
    // `begun`: when the game would have begun if it had never lagged behind the clock.
    World::AddStep(Phase::End, "pace", [=, &table, begun = Moment()]() mutable {
        const double now = Clock::RealTime();
        const std::chrono::duration<double> played(now);
        // What a busy machine has lost isn't made up for: then a line would seem slower.
        begun = std::max(begun, Moment(std::chrono::steady_clock::now()) - played);
        if (isLive) std::this_thread::sleep_until(begun + played);
        table.games[side].time = now;
        do {
            std::this_thread::sleep_for(kFrame);
        } while (table.games[1 - side].time < now - kSecondsAhead);
    });
}

Framing framing; // of the one game in this process

void WatchFrames(GameSide& mine) {
    World::AddStep(Phase::End, "framing", [&mine] {
        framing.LookAtFrame();
        mine.timing.AddFrame(Clock::FrameDelta());
    });
}

// ---- what is seen of a throw

void WriteDownThrow(GameSide& mine) {
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match || mine.throwCount == int(mine.throws.size())) return;
    const auto& thrown = match->Thrown();
    const MatchTurn turn = match->Turn();
    // A throw that is late fells no pins, whatever its record says.
    const bool isLate = thrown.timeout || (match->IsLocalTurn() && match->IsUploadLate());
    const bool counts = thrown.playbackData && !isLate;
    mine.throws[mine.throwCount] = {
        .isLocal = match->IsLocalTurn(),
        .replay = turn.replayCount,
        .round = turn.roundIndex,
        .throwIndex = turn.throwIndex,
        .pins = counts ? thrown.playbackData->pinStatus : 0,
        .localTotal = match->GetTotalScore(EPlayer::LocalPlayer),
        .remoteTotal = match->GetTotalScore(EPlayer::RemotePlayer),
    };
    mine.throwCount++;
    mine.furthestOutside = std::max(mine.furthestOutside, framing.TakeFurthestOutside());
    mine.timing.CountThrow();
}

bool ShowsLastScore(const GameSide& mine) {
    if (mine.throwCount == 0) return false;
    const SeenThrow& last = mine.throws[mine.throwCount - 1];
    const Object& score = PartOf(EWindow::MatchResult, "matchScore");
    return score.Need<engine::Text>().Shown() == Concat(last.localTotal, " : ", last.remoteTotal);
}

// ---- a match

bool IsOver() { return FrontWindow(EWindow::MatchResult) != nullptr; }

bool IsOpponentAiming() {
    const NewMatchPlay* match = NewMatchPlay::Current();
    return match && match->currentThrow > 0 && !match->IsLocalTurn() && match->TurnTime() > 4;
}

void WatchOpponent(Stage& stage) {
    for (const char* moment : {"they-choose", "they-aim", "they-throw", "they-hit"}) {
        stage.TakePicture(moment);
        stage.Run(1.5f);
    }
}

// The game makes a new one by itself, before the player has to be asked.
bool WaitForNewConnection(Stage& stage) {
    stage.Run(1);
    return MatchConnection().IsConnectOpen() && !FrontWindow(EWindow::CommonPopup);
}

// Until it is the player's turn, or the result is shown. Watches the first throw of the opponent meanwhile.
bool AwaitTurn(Stage& stage, const Bowler& bowler, bool& hasWatched) {
    constexpr float kLongestTurn = 120; // seconds
    const auto goesOn = [&] { return bowler.IsAsked() || IsOver(); };
    const auto isWorthWatching = [&] { return !hasWatched && IsOpponentAiming(); };
    if (!stage.RunUntil([&] { return goesOn() || isWorthWatching(); }, kLongestTurn)) return false;
    if (isWorthWatching()) {
        hasWatched = true;
        WatchOpponent(stage);
    }
    return stage.RunUntil(goesOn, kLongestTurn);
}

// Throws whenever it is the player's turn, until the result is shown.
bool PlayTurns(Stage& stage, Bowler& bowler, const GameOptions& options) {
    bool hasWatched = false;
    for (int turn = 0;; turn++) {
        if (!AwaitTurn(stage, bowler, hasWatched)) return false;
        if (IsOver()) return true;
        if (options.losesConnection && turn == 1) {
            CutConnections();
            if (!WaitForNewConnection(stage)) return false;
        }
        if (options.mayMissTurns) // then the turn, or the match, may end amid the throw
            RunGuarded("throw", [&] { bowler.Throw(); });
        else if (!bowler.Throw() && !stage.RunUntil(IsOver, 20))
            return false;
    }
}

// From when the match is found, or a challenge accepted, to its result.
bool PlayToResult(Stage& stage, GameSide& mine, const GameOptions& options) {
    const Connection counted =
        SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([&mine] { WriteDownThrow(mine); });
    Bowler bowler(stage);
    if (!stage.RunUntil(IsMatchFound, 40)) return false;
    stage.TakePicture("opponent");
    stage.Film(options.filmsThrows);
    if (!PlayTurns(stage, bowler, options)) return false;
    stage.Film(false);
    stage.TakePictureAfter(3, "end");
    return options.mayMissTurns || ShowsLastScore(mine);
}

void Start(SharedTable& table, int side, const GameOptions& options) {
    if (options.breaks) ExpectBreak(*options.breaks, table);
    if (options.mayMissTurns) AlwaysAnswerRetry();
    GameSide& mine = table.games[side];
    StartAsGuest([&table, &mine, side, isLive = options.isLive] {
        std::snprintf(mine.device, sizeof mine.device, "%s", Session::DeviceId().c_str());
        mine.isKnown = true; // so the server can prepare the account before it opens
        while (!table.isOpen) std::this_thread::sleep_for(1ms);
        Session::server = table.address;
        KeepPace(table, side, isLive);
        WatchFrames(mine);
    });
}

bool PlayAll(Stage& stage, SharedTable& table, int side, const GameOptions& options) {
    GameSide& mine = table.games[side];
    const auto play = [&] { return PlayToResult(stage, mine, options); };
    if (!Meet(stage, table, side, options.meeting) || !play()) return false;
    if (!SeeResultOf(stage, side, options.meeting)) return false;
    if (options.meeting == Meeting::PartnerAgain && (!ChallengePartner(stage) || !play())) return false;
    return !options.playsAgain || (MeetAgain(stage, mine, side, options.meeting) && play());
}

}

bool PlayMatch(SharedTable& table, int side, const GameOptions& options) {
    if (options.meeting == Meeting::Older) { // found in the makers' menu
        Makers::areShown = true;             // the interface is looked at before the game has started
        setenv("LANECREST_MAKERS", "1", 1);
    }
    Stage stage(options.folder, options.size);
    if (options.framesAPicture > 0) stage.FilmAll(options.framesAPicture);
    Start(table, side, options);
    if (PlayAll(stage, table, side, options)) return true;
    stage.TakePicture("stuck");
    PrintEndOfLog(Concat("game ", side + 1, ": "));
    return false;
}
