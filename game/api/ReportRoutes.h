// Routes by which players, and the game itself, tell the makers something.
#pragma once
#include "common/records/ReportRecords.h"
#include "game/api/NetworkManager.h"

namespace game::NetworkManager {

IRequest* ContactUs(const std::string& email, const std::string& content, Callback<> callback);
IRequest* Rate(int star, Callback<> callback);
// Answers one of the questions that new players are asked.
IRequest* AnswerQuest(int questId, int answer, Callback<std::optional<RewardItem>> callback);
IRequest* EventLog(LogEventType type, const std::string& detail);
// What happens around videos. `seconds` is how long it took, where the activity is about that. Null without a
// player.
IRequest* VideoEvent(EVideoActivity activity, EVideoChannel channel, float seconds);

}
