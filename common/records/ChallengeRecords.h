// Players who challenge each other.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class ChallengeOperation {
    Challenge,
    ChallengeAccept,
    ChallengeRefuse,
    ChallengeWaiting,
    ChallengeCancel,
    ChallengeAgain
};

enum class ChallengeType { Friend, Club, Solo };

struct ChallengeRequest {
    RequestPlayer requestPlayer;
    ChallengeOperation operation{};
    std::string opponentId, matchUuid;
    ChallengeType challengeType{};
    FIELDS(requestPlayer, operation, opponentId, matchUuid, challengeType)
};

struct ChallengeResponse {
    std::string matchUuid;
    int matchConfigId = 0;
    std::optional<PlayerInfo> playerInfo;
    std::vector<EquipItem> ballItem;
    std::optional<EquipItem> pinItem;
    int pinShape = 0;
    FIELDS(matchUuid, matchConfigId, playerInfo, ballItem, pinItem, pinShape)
};

}
