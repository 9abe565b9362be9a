// A computer opponent in one match. It speaks the same protocol as a game, and knows nothing else of the
// match server: it searches or accepts a challenge, shows how it aims, throws in its turns, and leaves.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/sparring/Bowler.h"

namespace game::server {

class SparringPartner {
public:
    struct Outside {
        std::function<double()> now;
        std::function<void(const RequestWrapper&)> send;
        // Runs `job`, which may take long, on another thread, and then `done` on this one.
        std::function<void(std::function<void()> job, std::function<void()> done)> work;
    };

    SparringPartner(const ServerTables& tables, const LoginResponse& account, Bowler bowler, Outside outside);
    SparringPartner(const SparringPartner&) = delete;

    // ---- one of these begins
    void Search(MatchSearchRequestData search);
    void Search(int hall) { Search({.sceneId = hall}); } // of the ladder
    void Accept(const ChallengeResponse& challenge);     // a friend's challenge
    // Resumes a match after a restart. `offered`: the order of the balls, as the opponent has seen it.
    void GoOn(EMatchType type, const MatchSearchResponseData& found, const MatchProgress& progress,
              const std::vector<int>& offered);

    void OnFrame(const ResponseWrapper& frame); // from the match server
    void Step();                                // call it several times a second

    bool HasCome() const { return patienceEnds > 0; }         // has searched, or accepted a challenge
    bool HasBegun() const { return progress.has_value(); }    // its match
    bool HasGone() const { return hasGone; }                  // after the match, or when nobody has come
    const std::string& MatchId() const { return match.uuid; } // empty while it searches
    // Only of a match that has begun:
    const PlayerInfo& Opponent() const { return match.opponentInfo.value(); }
    const MatchProgress& Progress() const { return *progress; }

private:
    template <class T> void Send(EMessageType type, T data, std::optional<std::string> record = {});
    template <class T> void SendTurn(EMessageType type, T data, std::optional<std::string> record = {});
    void After(double seconds, std::function<void()> action); // unless it has gone by then
    void AtTurnTime(float time, std::function<void()> action) {
        After(turnBegan + time - outside.now(), std::move(action));
    }

    void OnFrameBeforeMatch(const ResponseWrapper& frame);
    void OnFrameOfMatch(const ResponseWrapper& frame);
    void OnFound(MatchSearchResponseData found);
    void BeginTurn();
    void Watch(const MatchStep& step);
    void Score(int pins); // goes on after a throw
    bool IsMyTurn() const { return progress->Now().player == seat; }

    // ---- its own turn: PlanThrow plans all that it shows, and the throw. The record follows when it is
    // there, and Score goes on. Times are in seconds since the turn has begun.
    void PlanThrow(float elapsed);
    int TakeBall();
    float ShowAiming(int ball, const Gesture& gesture, float time);
    float ShowMove(BallMoveData move, float time, float duration, engine::Vec2 from, engine::Vec2 to);
    void Show(float time, BallMoveData move);
    void Record(const ThrowToRecord& thrown);
    void UploadIfReady();
    bool IsClose() const;

    const ServerTables& tables; // outlives this
    const LoginResponse account;
    const Outside outside;
    Bowler bowler;
    EMatchType type{};
    MatchSearchResponseData match;
    MatchLane lane;
    std::vector<EquipItem> balls;
    std::vector<int> order; // of the balls: a thrown one goes to the end
    std::optional<MatchProgress> progress;
    int seat = 0;
    struct Recorded {
        UploadThrowDataRequestData data;
        std::string record;
    };
    struct Throw {
        bool hasLeftHand = false;
        std::shared_ptr<Recorded> recorded; // null until it is simulated, and once it is sent
    };
    // Made anew for each: a simulation that takes too long finds its own gone.
    std::shared_ptr<Throw> current;
    int fallen = 0; // by its last throw
    int lastRequest = 0;
    double turnBegan = 0, patienceEnds = 0;            // by `Outside::now`
    std::multimap<double, std::function<void()>> plan; // what it does later, by time; ends with it
    bool hasGone = false;
};

}
