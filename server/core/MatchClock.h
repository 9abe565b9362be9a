// Measures an online match: how long its turns take, and which player holds it up. A poor line makes all of
// it take longer, so each player may do that for a while.
#pragma once
#include "common/lane/ThrowTuning.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"

namespace game::server {

inline const double kTurnSeconds = SwingTuning().throwMaxTime;
constexpr double kOnTheWaySeconds = 4; // a throw at the end of a turn may take so long to arrive

struct Turn { // all times are by MatchClock::Time
    MatchStep step;
    double preparedAt = 0;
    std::optional<double> enteredAt; // when the thrower's game has come to it
    std::vector<int> balls;          // that the thrower can choose from

    // ---- once it has begun
    std::optional<double> beganAt;
    bool isLastChance = false; // without a throw, the thrower loses the match
    double before = 0;         // seconds that it may have lasted before a restart
    std::vector<BallMoveData> moves;

    // ---- once the throw has arrived
    std::optional<double> thrownAt;
    std::optional<RemoteThrowResponseData> thrown; // also says that there was none
    int doubts = 0;                                // how many records of it were refused
    std::optional<double> doubtedAt;               // when the first one was

    // ---- once it is over: there is a result, or it was a timeout
    std::optional<TransmitThrowDataResponseData> result;
    std::string record;     // of the throw, as the thrower's game has sent it
    bool isTimeout = false; // it has ended without a throw
    bool isSkipped = false; // the thrower's game has said so before the time was over

    bool IsOver() const { return result || isTimeout; }
    // What isn't listed begins anew after a restart, which gives the thrower another chance.
    FIELDS(step, preparedAt, enteredAt, beganAt, thrownAt, doubtedAt, balls, moves, thrown, result, record,
           isTimeout, isSkipped)
};

class MatchClock {
public:
    // `turns`: those of the match that owns this clock. Only Time can be asked before there is one.
    MatchClock(const std::vector<std::unique_ptr<Turn>>& turns, std::function<double()> now)
        : turns(turns), now(std::move(now)) {}
    MatchClock(const MatchClock&) = delete;

    double Time() const { return stoppedAt.value_or(now()) - stoppedFor; }
    double Age() const { return now() - turns.front()->preparedAt; } // in this run of the server, with stops
    // It stands still while neither player is connected: nobody is to blame for what they miss then.
    void SetRunning(bool runs);
    bool HasStoodStillFor(double seconds) const { return stoppedAt && now() > *stoppedAt + seconds; }

    struct Hold { // who has to act next, and how many seconds longer than usual that takes already
        int seat = 0;
        double seconds = 0;
        double most = 0; // that it may take, unless the player has used up all delays
    };
    Hold Held() const;
    bool IsTooLong() const; // whether that is more than the player may cause
    // Called before the current turn's times change, since Held compares with them.
    void CountHold() { delays[Held().seat] += std::max(0., Held().seconds); }
    bool HasDelaysLeft(int seat) const;
    double ThrowerDueAt() const; // when the thrower's game can have come to the current turn

private:
    double ShownUntil() const;

    const std::vector<std::unique_ptr<Turn>>& turns;
    const std::function<double()> now;
    std::optional<double> stoppedAt;
    double stoppedFor = 0;          // seconds, in all earlier stops
    std::array<double, 2> delays{}; // seconds for which each player has held up the match so far
};

}
