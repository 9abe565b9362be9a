// Rankings.
#pragma once
#include "common/records/ClubRecords.h"

namespace game {

enum class ERankType { Ladder, HitPin, NormalTournament, Club };
enum class EPromotionType { Promote, None, Demote };

struct PlayerRankData {
    int rankPos = 0;
    std::optional<PlayerInfo> playerInfo;
    std::optional<OtherClubDetail> clubInfo;
    int value = 0, promotionType = 0;
    std::int64_t eloCoin = 0;
    int lastRankPos = 0, level = 0;
    FIELDS(rankPos, playerInfo, clubInfo, value, promotionType, eloCoin, lastRankPos, level)
};

struct RankData {
    ERankType type{};
    std::int64_t timeRemain = 0; // seconds until the ranking closes
    std::vector<PlayerRankData> rankList;
    std::optional<PlayerRankData> selfData;
    std::vector<PlayerRankData> lastTopThreeList;
    int awardStatus = 0;
    bool isRiseAble = false;
    FIELDS(type, timeRemain, rankList, selfData, lastTopThreeList, awardStatus, isRiseAble)
};

}
