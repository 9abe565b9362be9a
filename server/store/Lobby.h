// What online players are doing: searches, challenges, matches over HTTP. In memory; what a restart mustn't
// lose is in the database, too.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/MatchFrames.h"
#include "common/records/RankRecords.h"
#include "common/records/TournamentRecords.h"
#include "common/rules/MatchProgress.h"
#include "server/store/Absences.h"
#include "server/store/Allowances.h"

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <set>

namespace game::server {

using PlayerId = std::int64_t; // from 1; 0: nobody

// A match between two players that is about to begin.
struct MatchPlan {
    std::string id;
    EMatchType type{};
    std::array<PlayerId, 2> players{}; // the first begins each round
    int configId = 0;                  // an EloData id
    int cup = 0;                       // a TournamentConfigData id
    int rounds = 0;
    int pinShape = 0;
    std::int64_t fee = 0;  // that each has paid; the winner gets both
    std::int64_t club = 0; // in which one member has challenged the other; else 0
    PlayerId partner = 0;  // the sparring partner of the two; 0: neither is one
    bool isOverHttp = false;

    bool Has(PlayerId player) const { return player == players[0] || player == players[1]; }
    int SeatOf(PlayerId player) const { return player == players[0] ? 0 : 1; }
    PlayerId Opponent(PlayerId player) const { return players[std::size_t(1 - SeatOf(player))]; }

    FIELDS(id, type, players[0], players[1], configId, cup, rounds, pinShape, fee, club, partner, isOverHttp)
};

// What is known of a match when it ends.
struct MatchCourse {
    struct Player {
        bool hasBeenHere = false; // since the server began
        bool hasCome = false;     // its game has responded to the match
        bool isAway = false;
        bool hasMissed = false;  // its latest turn
        bool hasLetWait = false; // the other one, for longer than anybody has to bear
    };
    std::optional<int> winner = {}; // by score, or who hasn't given up; none: called off
    EMatchEndReason loserBecause{}; // None: by score
    int turns = 0;                  // of both, that ended with a throw or a time-out
    bool hasThrows = false;         // by anybody
    std::array<Player, 2> players = {};

    bool IsEarly() const { return !winner || loserBecause != EMatchEndReason::None; }
};

enum class ChallengeState { Open, Refused, Busy, Cancelled, Accepted };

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

// After a match, its players can send emojis and agree on a rematch for a while.
struct Farewell {
    struct Side {
        std::vector<int> emoji; // not seen by the opponent yet
        bool hasLeft = false, wantsAgain = false;
        double heardAt = 0; // when its game last asked for news; 0: nobody has asked yet
    };
    MatchPlan match;
    double since = 0; // that somebody asked for it
    std::array<Side, 2> sides = {};
    std::optional<MatchPlan> again = {};
};

struct ClubMessage {
    std::int64_t club = 0, id = 0;
    PlayerId except = 0; // this player isn't sent it
};

struct Winners { // the winners of a season, cached for some seconds
    int season = 0;
    double since = 0;
    std::vector<PlayerRankData> now, before;

    bool Serves(int asked, double clock) const {
        constexpr double kKept = 10; // seconds
        return season == asked && std::abs(clock - since) <= kKept;
    }
};

// A match over HTTP: both players throw at the same time, and then see each other's throw.
struct HttpMatch {
    struct Throw {
        MatchStep step;
        int pinStatus = 0;                         // a mask of the fallen pins
        bool isTimeout = false, isSkipped = false; // skipped: ended before its time was over
        float finishTime = 0;
        std::string record; // encoded
        FIELDS(step, pinStatus, isTimeout, isSkipped, finishTime, record)
    };
    struct Side {
        bool hasBegun = false;           // the client has sent a request about the match
        std::optional<MatchStep> next;   // its turn; none while the opponent has to throw first
        std::optional<double> enteredAt; // when it entered that turn
        std::optional<double> doubtedAt; // when an implausible record was refused
        std::map<int, double> rounds;    // when it reached each round, tie-breaks included
        double readyAt = 0;              // when its next turn became possible
        int missed = 0;                  // consecutive turns without a throw
    };
    MatchPlan plan;
    MatchProgress progress;    // after the rounds that both have thrown
    std::vector<Throw> throws; // of both players
    double begunAt = 0;
    std::array<Side, 2> sides = {};
    std::optional<int> loser = {}; // who has left
    EMatchEndReason loserBecause = {};
    std::optional<MatchCourse> course = {}; // once it has ended
    std::optional<double> settledAt = {};
};

struct HttpSearch { // a search for an opponent over HTTP
    EMatchType type{};
    int hall = 0; // one of the ladder's
    int cup = 0;
    EStage stage{}; // of the cup
    double lastAsked = 0;
};

constexpr double kOnline = 45; // seconds since the last sign of life; games send one every 15

enum class Presence { Free, Playing, Away };

struct Lobby {
    std::map<std::string, HttpMatch> httpMatches;
    std::map<PlayerId, HttpSearch> httpSearches;
    std::map<std::size_t, Winners> cupWinners, clubWinners; // by the language of those who read them
    // A whole school may begin, or write to the makers, at once; but nobody goes on like that.
    Allowances newAccounts{1000, 5}, letters{100, 600}, lettersOfOne{5, 600};
    std::map<PlayerId, double> lastSeen;                // the last sign of life on any connection
    std::map<PlayerId, double> expected;                // since when unseen players may be on the way back
    std::map<PlayerId, std::string> addresses;          // of those on other machines
    std::vector<PlayerId> signedIn;                     // signed in anew since the match server's last step
    std::set<PlayerId> playing;                         // or looking for an opponent
    std::map<PlayerId, Challenge> challenges;           // by challenger
    std::map<std::string, Arranged> arranged;           // by challenge, until both players are ready
    std::map<std::string, Farewell> farewells;          // by match
    std::vector<ClubMessage> clubNews;                  // not sent to members yet
    std::map<PlayerId, std::vector<double>> stampsSent; // when the latest were sent
    std::map<PlayerId, std::deque<int>> stampsHeard;    // the requests' numbers: they may come again
    Absences absences, desertions;                      // from people; from sparring partners
    PlayerId httpPaired = 0;                            // the last HTTP search that was looked at
    double tidiedAt = 0;
    double LastSeen(PlayerId player) const { // 0: not lately
        const auto seen = lastSeen.find(player);
        return seen == lastSeen.end() ? 0 : seen->second;
    }
    // Everything that depends on whether somebody is there asks here.
    Presence PresenceOf(PlayerId player, double now, double silence = kOnline) const {
        if (playing.contains(player)) return Presence::Playing;
        const auto coming = expected.find(player);
        const bool isExpected = !lastSeen.contains(player) && coming != expected.end();
        return now < (isExpected ? coming->second : LastSeen(player)) + silence ? Presence::Free
                                                                                : Presence::Away;
    }
    std::string AddressOf(PlayerId player) const { // of this machine: none
        const auto address = addresses.find(player);
        return address == addresses.end() ? "" : address->second;
    }
    // Ends the match with this id, if the player is in it. Null: the previous client's, which a new one can't
    // resume.
    std::function<void(PlayerId, const std::string* match)> endMatch = [](auto&&...) {};
};

}
