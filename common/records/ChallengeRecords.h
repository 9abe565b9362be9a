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

// Who waits for an answer, and for how long. Servers that don't tell wait for half a minute.
struct ChallengerInfo : PlayerInfo {
    float timeLeft = 30; // seconds
    DERIVED_FIELDS(PlayerInfo, timeLeft)
};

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
    float timeLeft = 30; // seconds to answer
    FIELDS(matchUuid, matchConfigId, playerInfo, ballItem, pinItem, pinShape, timeLeft)
};

}
