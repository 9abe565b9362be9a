// A computer opponent. It speaks the same protocols as a game, and knows nothing else of the servers.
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
    ~SparringPartner();
    SparringPartner(const SparringPartner&) = delete;

    void Search(MatchSearchRequestData search);
    void Search(int hall) { Search({.sceneId = hall}); } // of the ladder
    void Accept(const ChallengeResponse& challenge);     // a friend's challenge
    void GoOn(EMatchType type, const MatchSearchResponseData& found, const MatchProgress& progress,
              const std::vector<int>& offered); // resumes a match after a restart

    void OnFrame(const ResponseWrapper& frame);
    void Step();
    bool HasBegun() const { return progress.has_value(); } // a match
    bool HasGone() const { return hasGone; }
    const std::string& MatchId() const { return match.uuid; } // empty while it searches
    const PlayerInfo& Opponent() const { return match.opponentInfo.value(); }
    const MatchProgress& Progress() const { return *progress; }

private:
    template <class T> void Send(EMessageType type, T data, std::optional<std::string> record = {});
    template <class T> void SendTurn(EMessageType type, T data, std::optional<std::string> record = {});
    void After(double seconds, std::function<void()> action);

    void OnFound(const MatchSearchResponseData& found);
    void BeginTurn();
    void Watch(const MatchStep& step);
    void Prepare(float elapsed); // simulates its own throw
    void Tell(float time, BallMoveData move);
    void Record(const ThrowToRecord& thrown);
    void Upload();
    void Score(int pins);
    bool IsClose() const;
    bool IsMyTurn() const { return progress->Now().player == seat; }

    const ServerTables& tables;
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
        PlaybackData record;
        std::string text;
    };
    std::shared_ptr<Recorded> recorded; // its next throw
    bool hasThrown = false;
    int fallen = 0; // by its last throw
    int lastRequest = 0;
    double turnBegan = 0, patienceEnds = 0;
    std::multimap<double, std::function<void()>> plan;
    std::shared_ptr<bool> isAlive = std::make_shared<bool>(true); // for jobs that end on other threads
    bool hasGone = false;
};

}
