// What players are up to at this moment. Nobody misses it after a restart.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/MatchFrames.h"
#include "common/records/RankRecords.h"
#include "common/records/TournamentRecords.h"
#include "common/rules/MatchProgress.h"

#include <array>
#include <functional>
#include <map>
#include <set>

namespace game::server {

using PlayerId = std::int64_t; // from 1; 0: nobody

// Two who are going to play.
struct MatchPlan {
    std::string id;
    EMatchType type{};
    std::array<PlayerId, 2> players{}; // the first begins each round
    int configId = 0;                  // an EloData id
    int cup = 0;                       // a TournamentConfigData id
    int rounds = 0;
    int pinShape = 0;
    std::int64_t fee = 0;  // that each has paid; the winner gets both
    std::int64_t club = 0; // whose members have challenged each other
    PlayerId partner = 0;  // who only spars; 0: neither
    bool isOverHttp = false;

    bool Has(PlayerId player) const { return player == players[0] || player == players[1]; }
    int SeatOf(PlayerId player) const { return player == players[0] ? 0 : 1; }
    PlayerId Opponent(PlayerId player) const { return players[std::size_t(1 - SeatOf(player))]; }

    FIELDS(id, type, players[0], players[1], configId, cup, rounds, pinShape, fee, club, partner, isOverHttp)
};

enum class ChallengeState { Open, Refused, Cancelled, Accepted };

struct Challenge {
    PlayerId from = 0, to = 0;
    ChallengeType type{};
    double since = 0;
    ChallengeState state{};
    MatchPlan match = {}; // once it is accepted
};

struct Arranged {
    MatchPlan match;
    double since = 0;
};

// Players stay together for a while after their match.
struct Farewell {
    struct Side {
        std::vector<int> emoji; // that the other one hasn't seen
        bool hasLeft = false, wantsAgain = false;
    };
    MatchPlan match;
    double since = 0;
    std::array<Side, 2> sides = {};
    std::optional<MatchPlan> again = {};
};

// New accounts that an address may still begin.
struct Allowance {
    double left = 0, since = 0;
};

struct ClubMessage {
    std::int64_t club = 0, id = 0;
    PlayerId except = 0; // who knows it already
};

struct Winners { // of a season, for all who ask in the same seconds
    int season = 0;
    double since = 0;
    std::vector<PlayerRankData> now, before;

    bool Serves(int asked, double clock) const {
        constexpr double kKept = 10; // seconds
        return season == asked && std::abs(clock - since) <= kKept;
    }
};

// A match in which both throw at once, and then see what the other one has thrown.
struct HttpMatch {
    struct Throw {
        MatchStep step;
        int pinStatus = 0;                         // fallen, a mask
        bool isTimeout = false, isSkipped = false; // before its time was over
        float finishTime = 0;
        std::string record; // as it travels
        FIELDS(step, pinStatus, isTimeout, isSkipped, finishTime, record)
    };
    struct Side {
        bool hasBegun = false;           // its game has asked something of the match
        std::optional<MatchStep> next;   // its turn; none while the other one is to throw first
        std::optional<double> enteredAt; // since when it has that
        std::optional<double> doubtedAt; // a record that can't be
        std::map<int, double> rounds;    // when it came to each, ties counted
        double readyAt = 0;              // since when it could come to its next turn
        int missed = 0;                  // turns, one after another
    };
    MatchPlan plan;
    MatchProgress progress;    // of the rounds that both have thrown, and what follows in its order
    std::vector<Throw> throws; // of both
    double begunAt = 0;
    std::array<Side, 2> sides = {};
    std::optional<int> loser = {}; // who has left
    EMatchEndReason loserBecause = {};
    std::optional<double> settledAt = {};
};

struct HttpSearch { // over HTTP too
    EMatchType type{};
    int hall = 0; // of the ladder
    int cup = 0;
    EStage stage{}; // of the cup
    double lastAsked = 0;
};

constexpr double kOnline = 45; // seconds since the last sign of life; games send one every 15

struct Lobby {
    std::map<std::string, HttpMatch> httpMatches;
    std::map<PlayerId, HttpSearch> httpSearches;
    Winners cupWinners, clubWinners;
    std::map<std::string, Allowance, std::less<>> newAccounts; // by address
    std::map<PlayerId, double> lastSeen;
    std::vector<PlayerId> signedIn;                     // anew, since the match server's last step
    std::set<PlayerId> playing;                         // or looking for an opponent
    std::map<PlayerId, Challenge> challenges;           // by challenger
    std::map<std::string, Arranged> arranged;           // by challenges, until both players are ready
    std::map<std::string, Farewell> farewells;          // by match
    std::vector<ClubMessage> clubNews;                  // that members haven't been told
    std::map<PlayerId, std::vector<double>> stampsSent; // lately
    PlayerId httpPaired = 0;                            // of the searches over HTTP, the last one looked at
    double tidiedAt = 0;
    // Ends what a player's former game was in the middle of, since a new one can't go on with it.
    std::function<void(PlayerId)> endMatch = [](PlayerId) {};
};

}
