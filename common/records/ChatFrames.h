// What game and match server tell each other about the chat of a club. Members send each other emojis, and
// the server tells there of matches between members and of gold chests that somebody shares.
#pragma once
#include "common/records/MatchFrames.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EChatMsgType { Emoji, ChallengeStart, ChallengeResule, ShareBox };

struct ClubChallengeUser {
    std::optional<PlayerInfo> playerInfo;
    std::vector<int> ballsList; // the balls in use: EquipmentData ids
    int score = 0;
    bool isWin = false;
    FIELDS(playerInfo, ballsList, score, isWin)
};

struct ChatMsgChallenge {
    std::optional<ClubChallengeUser> promoterUser, receiverUser; // who has challenged, and who was
    FIELDS(promoterUser, receiverUser)
};

struct ChatMsgShareBox {
    int userId = 0;
    std::string name;
    FIELDS(userId, name)
};

struct ChatMsg {
    int chatId = 0;                       // the number of the message
    std::optional<PlayerInfo> playerInfo; // who has sent it
    int createdAt = 0;                    // Unix time in seconds
    // Its type says which of the three below counts.
    EChatMsgType type{};
    int emojiId = 0;
    std::optional<ChatMsgChallenge> challengeMsg; // for ChallengeStart and ChallengeResule
    std::optional<ChatMsgShareBox> shareBoxUser;
    FIELDS(chatId, playerInfo, createdAt, type, emojiId, challengeMsg, shareBoxUser)
};

struct SyncChatListRequest : RequestBase {
    int chatId = 0; // the newest message that the game has; 0: none
    DERIVED_FIELDS(RequestBase, chatId)
};

struct SendMessageRequest : RequestBase {
    int chatId = 0; // the newest message that the game has
    EChatMsgType type{};
    std::string message; // the id of an emoji
    DERIVED_FIELDS(RequestBase, chatId, type, message)
};

struct SyncChatListResponse {
    std::vector<ChatMsg> msgList; // those that the game hasn't got yet, the newest last
    FIELDS(msgList)
};
using SendMessageResponse = SyncChatListResponse;

}
