// Requests of players who challenge each other to a match, and their replies.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class ChallengeOperation {
    Challenge,
    ChallengeAccept,
    ChallengeRefuse,
    ChallengeWaiting, // the challenger asks whether there is an answer
    ChallengeCancel,
    ChallengeAgain // after a match, each player can ask for another one
};

enum class ChallengeType { Friend, Club, Solo }; // what the two have in common

// A player who waits for an answer.
struct ChallengerInfo : PlayerInfo {
    float timeLeft = 30; // seconds to answer; servers that don't send it wait for so long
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
    std::string matchUuid;                // of the match, once the challenge is accepted
    int matchConfigId = 0;                // its league: an EloData id
    std::optional<PlayerInfo> playerInfo; // the opponent, whose balls and pins follow
    std::vector<EquipItem> ballItem;
    std::optional<EquipItem> pinItem;
    int pinShape = 0;    // where the pins stand: a PinLayoutData id
    float timeLeft = 30; // seconds to answer
    FIELDS(matchUuid, matchConfigId, playerInfo, ballItem, pinItem, pinShape, timeLeft)
};

}
