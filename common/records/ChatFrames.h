// The chat of a club, on the socket of the match server.
#pragma once
#include "common/records/MatchFrames.h"

namespace game {

enum class EChatMsgType { Emoji, ChallengeStart, ChallengeResule, ShareBox };

struct ClubChallengeUser {
    std::optional<PlayerInfo> playerInfo;
    std::vector<int> ballsList;
    int score = 0;
    bool isWin = false;
    FIELDS(playerInfo, ballsList, score, isWin)
};

struct ChatMsgChallenge {
    std::optional<ClubChallengeUser> promoterUser, receiverUser;
    FIELDS(promoterUser, receiverUser)
};

struct ChatMsgShareBox {
    int userId = 0;
    std::string name;
    FIELDS(userId, name)
};

struct ChatMsg {
    int chatId = 0;
    std::optional<PlayerInfo> playerInfo;
    int createdAt = 0;
    EChatMsgType type{};
    int emojiId = 0;
    std::optional<ChatMsgChallenge> challengeMsg; // of both kinds
    std::optional<ChatMsgShareBox> shareBoxUser;
    FIELDS(chatId, playerInfo, createdAt, type, emojiId, challengeMsg, shareBoxUser)
};

// `chatId` is the newest message that the game holds, 0 without any.
struct SyncChatListRequest : RequestBase {
    int chatId = 0;
    DERIVED_FIELDS(RequestBase, chatId)
};

struct SendMessageRequest : RequestBase {
    int chatId = 0;
    EChatMsgType type{};
    std::string message; // the number of an emoji
    DERIVED_FIELDS(RequestBase, chatId, type, message)
};

struct SyncChatListResponse {
    std::vector<ChatMsg> msgList; // the newest last
    FIELDS(msgList)
};
using SendMessageResponse = SyncChatListResponse;

}
