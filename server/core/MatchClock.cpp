#include "server/core/MatchClock.h"

namespace game::server {

namespace {

// ---- in seconds

constexpr double kToShow = 10; // games show the last throw for so long, before the next turn
constexpr double kToCount = 2; // of that, the time for its result
constexpr double kToWatch = 2; // a turn waits so long for the game that will watch it
constexpr double kToTell = 4;  // from a throw until its record is here

// ---- by which a player may hold up a match

constexpr double kForWatcher = 10; // until their game watches a turn
constexpr double kForThrower = 15; // until it is at their own
constexpr double kForThrow = 21;
constexpr double kForRecord = 36; // of a throw
constexpr double kInAll = 60;     // in the whole match

const double kPlaybackSpeed = SwingTuning().playbackSpeedMultiplier;

}

void MatchClock::SetRunning(bool runs) {
    if (!runs && !stoppedAt) stoppedAt = now();
    if (runs && stoppedAt) {
        stoppedFor += now() - *stoppedAt;
        stoppedAt.reset();
    }
}

// What is missing: after a throw its record, in a turn the throw, and before it the game of one of the two.
MatchClock::Hold MatchClock::Held() const {
    const Turn& turn = *turns.back();
    const double time = Time();
    const int thrower = turn.step.player, watcher = 1 - thrower;
    if (turn.thrownAt) return {thrower, time - *turn.thrownAt - kToTell, kForRecord};
    if (turn.beganAt) return {thrower, time - *turn.beganAt - kTurnSeconds - kOnTheWaySeconds, kForThrow};
    if (turn.enteredAt)
        return {watcher, time - std::max(*turn.enteredAt, ShownUntil()) - kToWatch, kForWatcher};
    return {thrower, time - ThrowerDueAt(), kForThrower};
}

bool MatchClock::IsTooLong() const {
    const Hold hold = Held();
    return hold.seconds > std::clamp(kInAll - delays[hold.seat], 0., hold.most);
}

bool MatchClock::HasDelaysLeft(int seat) const { return delays[seat] < kInAll; }

double MatchClock::ThrowerDueAt() const { return std::max(turns.back()->preparedAt + kToShow, ShownUntil()); }

// When both games have shown the last throw. The game of its thrower can go on sooner than the other one,
// which shows the throw, or waits for the end of a turn without one.
double MatchClock::ShownUntil() const {
    const double since = turns.back()->preparedAt;
    if (turns.size() == 1) return since;
    const Turn& last = *turns[turns.size() - 2];
    if (!last.result || !last.thrown) return last.beganAt.value_or(since) + kTurnSeconds + kToCount;
    return since + (last.result->finishTime - last.thrown->releaseTime) / kPlaybackSpeed + kToCount;
}

}
