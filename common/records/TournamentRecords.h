// Tournaments.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class EStage { NotEnter, NotStart, First, Second, Third, Fourth };

struct TournamentInfo {
    int id = 0;
    std::string uuid;
    bool enterFree = false;
    EStage stage{};
    bool win = false, canWatchAd = false;
    std::int64_t freeEnterRemainTime = 0; // seconds until a free entry
    bool isDayOver = false;               // nobody sells an entry before the next

    bool IsFinish() const { return stage >= EStage::First && !win; }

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
