// The chat of a club. Members send stamps: emojis and ready phrases, known by number. All other messages are
// the server's own, and tell what happens in the club. The match server sends them on.
#pragma once
#include "common/records/ChatFrames.h"
#include "common/records/ErrorCode.h"
#include "server/rules/Clubs.h"

namespace game::server {

// ---- messages of the server

// The next step of the match server sends it to all connected members but `except`.
void Say(Visit& visit, ClubId club, ChatMsg message, PlayerId except = 0);
void TellChallenge(Visit& visit, ClubId club, PlayerId from, PlayerId to);
void TellResult(Visit& visit, const MatchPlan& match, int winner, std::array<int, 2> scores);

// ---- what games ask for

struct ChatReply {
    EErrorCode status{};
    std::vector<ChatMsg> messages = {}; // newer than the last one that the game knows
};
ChatReply ReadChat(Store& store, PlayerId player, int lastKnown);
// `number`: of the request, which may arrive twice but is said once; 0: it has none.
ChatReply SendStamp(Store& store, PlayerId player, const SendMessageRequest& request, int number = 0);

// ---- what the match server sends on

struct ClubNews {
    std::vector<PlayerId> members; // who get the messages
    std::vector<ChatMsg> messages;
};
std::vector<ClubNews> TakeClubNews(Store& store); // since the last call

}
