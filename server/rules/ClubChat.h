// What members of a club say to each other, and what happens there.
#pragma once
#include "common/records/ChatFrames.h"
#include "server/rules/Clubs.h"

namespace game::server {

// Reaches all members who are connected, but `except`, with the next step of the match server.
void Say(Visit& visit, ClubId club, ChatMsg message, PlayerId except = 0);
void TellChallenge(Visit& visit, ClubId club, PlayerId from, PlayerId to);
void TellResult(Visit& visit, const MatchPlan& match, int winner, std::array<int, 2> scores);

struct ChatReply {
    EErrorCode status{};
    std::vector<ChatMsg> messages = {}; // after the one that the player's game holds
};
ChatReply ReadChat(Store& store, PlayerId player, int lastKnown);
ChatReply SendStamp(Store& store, PlayerId player, const SendMessageRequest& request);

struct ClubNews {
    std::vector<PlayerId> members;
    std::vector<ChatMsg> messages;
};
std::vector<ClubNews> TakeClubNews(Store& store); // each once

}
