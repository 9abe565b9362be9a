// The chat of a club: messages of its members, and notices of what happens there.
#pragma once
#include "common/records/ChatFrames.h"
#include "server/rules/Clubs.h"

namespace game::server {

// The next step of the match server sends it to all connected members but `except`.
void Say(Visit& visit, ClubId club, ChatMsg message, PlayerId except = 0);
void TellChallenge(Visit& visit, ClubId club, PlayerId from, PlayerId to);
void TellResult(Visit& visit, const MatchPlan& match, int winner, std::array<int, 2> scores);

struct ChatReply {
    EErrorCode status{};
    std::vector<ChatMsg> messages = {}; // newer than the last one that the client knows
};
ChatReply ReadChat(Store& store, PlayerId player, int lastKnown);
// What arrives twice with the same number is said once; 0: it has none.
ChatReply SendStamp(Store& store, PlayerId player, const SendMessageRequest& request, int number = 0);

struct ClubNews {
    std::vector<PlayerId> members;
    std::vector<ChatMsg> messages;
};
std::vector<ClubNews> TakeClubNews(Store& store); // messages to be sent; each is returned once

}
