// Rankings of players and clubs, as the server describes them: those of a league on the ladder, and the lists
// of winners of tournaments and of the best clubs.
#pragma once
#include "common/records/ClubRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class ERankType { Ladder, HitPin, NormalTournament, Club };
enum class EPromotionType { Promote, None, Demote }; // the way into the next season's league

// One place of a ranking.
struct PlayerRankData {
    int rankPos = 0;                      // from 1
    std::optional<PlayerInfo> playerInfo; // whose place it is, unless it is a club's
    std::optional<OtherClubDetail> clubInfo;
    int value = 0;            // by which they are ranked: rating, victories or points
    int promotionType = 0;    // an EPromotionType
    std::int64_t eloCoin = 0; // coins that the place brings at the end of the season
    int lastRankPos = 0;      // where the player was when looking last; 0: unknown
    int level = 0;            // the league
    FIELDS(rankPos, playerInfo, clubInfo, value, promotionType, eloCoin, lastRankPos, level)
};

struct RankData {
    ERankType type{};
    std::int64_t timeRemain = 0; // seconds until the ranking closes
    std::vector<PlayerRankData> rankList;
    std::optional<PlayerRankData> selfData; // the player's own place, or that of the own club
    std::vector<PlayerRankData> lastTopThreeList;
    int awardStatus = 0;     // 1: a reward for the last season can be taken
    bool isRiseAble = false; // there is a higher league
    FIELDS(type, timeRemain, rankList, selfData, lastTopThreeList, awardStatus, isRiseAble)
};

}
