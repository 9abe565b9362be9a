// Requests about tournaments, which players call cups, and the replies. Whoever enters one plays up to four
// matches, until the first that is lost.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EStage { NotEnter, NotStart, First, Second, Third, Fourth }; // the last match that was played

// How far the player is, or what the next cup is while none goes on.
struct TournamentInfo {
    int id = 0;             // of its TournamentConfigData
    std::string uuid;       // of this run; empty while none goes on
    bool enterFree = false; // the next entry costs nothing
    EStage stage{};
    bool win = false;                     // the last match was won
    bool canWatchAd = false;              // after a defeat, a video lets the player try that match again
    std::int64_t freeEnterRemainTime = 0; // seconds until an entry is free
    bool isDayOver = false;               // no entry is sold before the next day

    bool IsFinish() const { return stage >= EStage::First && !win; } // by a defeat, not by the last victory

    FIELDS(id, uuid, enterFree, stage, win, canWatchAd, freeEnterRemainTime, isDayOver)
};

struct TournamentEnterRequest {
    RequestPlayer requestPlayer;
    bool expectsFree = false; // the player has been told that it costs nothing
    FIELDS(requestPlayer, expectsFree)
};

struct TournamentEnterResponse {
    std::int64_t coin = 0, cash = 0;
    std::optional<TournamentInfo> tournamentInfo;
    FIELDS(coin, cash, tournamentInfo)
};

// After a defeat, the player has watched a video to try that match again.
struct RestoreTournamentProgressRequest {
    RequestPlayer requestPlayer;
    std::string tournamentUuid;
    FIELDS(requestPlayer, tournamentUuid)
};

struct RestoreTournamentProgressResponse {
    std::optional<TournamentInfo> tournamentInfo;
    FIELDS(tournamentInfo)
};

}
