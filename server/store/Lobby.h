// What players are doing at the moment: who is here, who challenges whom, which matches are arranged or just
// over. A restart forgets it, except for matches in progress: KeptMatches.h saves the records with FIELDS.
// Online matches themselves are in server/core/RunningMatches.
#pragma once
#include "common/Find.h"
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

// All that is agreed before a match: who plays, for what, and where. The two players have seats, 0 and 1.
struct MatchPlan {
    std::string id;
    EMatchType type{};
    std::array<PlayerId, 2> players{}; // by seat; the first begins each round
    int configId = 0;                  // the league whose lane it is: an EloData id
    int cup = 0;                       // a TournamentConfigData id; 0: no cup
    int rounds = 0;
    int pinShape = 0;        // where the pins stand: a PinLayoutData id
    std::int64_t fee = 0;    // that each has paid; the winner gets both
    std::int64_t club = 0;   // in which one member has challenged the other; 0: none
    PlayerId partner = 0;    // which of the two is a sparring partner; 0: neither
    bool isOverHttp = false; // else it is an online match

    bool Has(PlayerId player) const { return player == players[0] || player == players[1]; }
    int SeatOf(PlayerId player) const { return player == players[0] ? 0 : 1; } // of one of the two
    PlayerId Opponent(PlayerId player) const { return players[std::size_t(1 - SeatOf(player))]; }
    bool IsAgainstPartner(PlayerId player) const { return partner == Opponent(player); }

    FIELDS(id, type, players[0], players[1], configId, cup, rounds, pinShape, fee, club, partner, isOverHttp)
};

// How a match went, as it is known at its end. By this, OutcomeOf decides what each player wins and loses.
struct MatchCourse {
    struct Player {
        bool hasBeenHere = false; // connected since the server has started
        bool hasCome = false;     // the player's game has sent a request about the match
        bool isAway = false;      // without a connection
        bool hasMissed = false;   // has let the latest turn pass without a throw
        bool hasLetWait = false;  // has let the other one wait for longer than anybody has to bear
    };
    std::optional<int> winner = {}; // the seat of who has more points, or hasn't given up; none: called off
    EMatchEndReason loserBecause{}; // why the other one has lost; None: by points
    int turns = 0;                  // how many have ended, by a throw or because the time was over
    bool hasThrows = false;         // somebody has thrown
    std::array<Player, 2> players = {}; // by seat

    bool IsEarly() const { return !winner || loserBecause != EMatchEndReason::None; }
};

enum class ChallengeState { Open, Refused, Busy, Cancelled, Accepted };

struct Challenge {
    PlayerId from = 0, to = 0;
    ChallengeType type{};
    // From then on, its time runs: for the answer and, once it is accepted, for the challenger to hear of
    // that. It may lie ahead.
    double runsFrom = 0;
    ChallengeState state{};
    MatchPlan match = {}; // once it is accepted
};

// Two players have agreed on a match, which begins once both are ready.
struct Arranged {
    MatchPlan match;
    double since = 0;
};

// After a match, its players can still send each other emojis for a while, and agree on another match.
struct Farewell {
    struct Side {
        std::vector<int> emoji; // that the opponent hasn't seen yet
        bool hasLeft = false, wantsAgain = false;
        double heardAt = 0; // when the player's game has last asked for news; 0: it hasn't yet
    };
    MatchPlan match;
    double since = 0;                    // when one of the games has last asked for news
    std::array<Side, 2> sides = {};      // by seat
    std::optional<MatchPlan> again = {}; // the next match, once both want one
};

struct ClubMessage {
    std::int64_t club = 0, id = 0;
    PlayerId except = 0; // this member has it already
};

// The best players or clubs of a season and the one before, kept for some seconds, since everybody asks.
struct Winners {
    int season = 0;
    double since = 0;
    std::vector<PlayerRankData> now, before;

    bool Serves(int asked, double clock) const {
        constexpr double kKept = 10; // seconds; the clock may be set back
        return season == asked && std::abs(clock - since) <= kKept;
    }
};

// A match over HTTP: both players throw at the same time, and then see each other's throw. See
// server/rules/HttpMatches.
struct HttpMatch {
    struct Throw {
        MatchStep step;
        int pinStatus = 0;                         // a mask of the fallen pins
        bool isTimeout = false, isSkipped = false; // skipped: ended before its time was over
        float finishTime = 0;
        std::string record; // as the game has sent it
        FIELDS(step, pinStatus, isTimeout, isSkipped, finishTime, record)
    };
    struct Side {
        bool hasBegun = false;           // the player's game has sent a request about the match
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
    // Its end: somebody has left, or all is played; then the course is known; then it has paid.
    std::optional<int> loser = {}; // by seat
    EMatchEndReason loserBecause = {};
    std::optional<MatchCourse> course = {};
    std::optional<double> settledAt = {};
};

struct HttpSearch { // a search for an opponent over HTTP
    EMatchType type{};
    int hall = 0; // one of the ladder's
    int cup = 0;
    EStage stage{}; // of the cup
    double lastAsked = 0;
};

constexpr double kOnline = 45; // seconds without a sign of life, of which games send one every 15

enum class Presence { Free, Playing, Away };

// Rules fill these, each for its own. ForgetAbsent (server/core) removes what is old.
struct Lobby {
    // ---- who is here

    std::map<PlayerId, double> lastSeen;       // the last sign of life on any connection
    std::map<PlayerId, double> expected;       // since when players may be on their way back, after a restart
    std::map<PlayerId, std::string> addresses; // of players on other machines
    std::vector<PlayerId> signedIn;            // signed in anew since the match server's last step
    std::set<PlayerId> playing; // in a match, or looking for an opponent; the match server forgets others

    double LastSeen(PlayerId player) const { // 0: not lately
        const double* seen = FindIn(lastSeen, player);
        return seen ? *seen : 0;
    }
    // All that depends on whether a player is here asks this. `silence`: seconds without a sign of life.
    Presence PresenceOf(PlayerId player, double now, double silence = kOnline) const {
        if (playing.contains(player)) return Presence::Playing;
        const double* coming = FindIn(expected, player);
        const double last = coming && !lastSeen.contains(player) ? *coming : LastSeen(player);
        return now < last + silence ? Presence::Free : Presence::Away;
    }
    std::string AddressOf(PlayerId player) const { // empty: this machine
        const std::string* address = FindIn(addresses, player);
        return address ? *address : "";
    }

    // ---- before, during and after matches

    std::map<PlayerId, Challenge> challenges;  // by the player who has asked
    std::map<std::string, Arranged> arranged;  // by the match's id
    std::map<std::string, Farewell> farewells; // by the match's id
    std::map<std::string, HttpMatch> httpMatches;
    std::map<PlayerId, HttpSearch> httpSearches;
    PlayerId httpPaired = 0;       // the last of these searches that was looked at
    Absences absences, desertions; // players who have let people wait, and sparring partners
    // Ends the player's match. `match`: only if it has this id; null: any, since a game that has begun anew
    // can't go on with it. The match server sets this: before, there are no matches.
    std::function<void(PlayerId, const std::string* match)> endMatch = [](auto&&...) {};

    // ---- clubs, rankings, and the rest

    std::vector<ClubMessage> clubNews;                      // not sent to members yet
    std::map<PlayerId, std::vector<double>> stampsSent;     // when each player has last written to the club
    std::map<PlayerId, std::deque<int>> stampsHeard;        // by which requests: they may come again
    std::map<std::size_t, Winners> cupWinners, clubWinners; // by the language of those who read them
    // A whole school may begin, or write to the makers, at once; but nobody can go on like that.
    Allowances newAccounts{1000, 5}, letters{100, 600}, lettersOfOne{5, 600};
    double tidiedAt = 0; // when the match server last forgot old entries here
};

}
