// Routes about matches. Online matches use the match server for most of it (BattleRequests.h). The older
// ones, which are played over HTTP, only use these.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
struct GetOpponentEmojiResponse;
struct RewardItem;
struct RoundThrowRequest;
struct ThrowDataResponse;
}

namespace game::NetworkManager {

// Those that poll ask again and again, and go on until they are aborted.

// ---- before and after a match
IRequest* MatchRequest(Callback<> callback);                      // polls
IRequest* MatchSearchCancel(Callback<bool> callback);             // only false if a match was found already
IRequest* GetMatchResult(bool isActiveLeft, Callback<> callback); // polls; isActiveLeft: left before its end
IRequest* OpenCard(int cardIndex, bool isWatchAd, Callback<std::optional<RewardItem>> callback);
IRequest* MatchLeave(Callback<> callback, const std::string& match = {}); // without a uuid: the current one
IRequest* SendEmoji(int emojiId, Callback<> callback);
IRequest* GetOpponentEmoji(Callback<std::optional<GetOpponentEmojiResponse>> callback); // polls

// ---- turn by turn. `realRound` also counts rounds that were played again.
IRequest* RoundEnter(int round, int throwIndex, int realRound, Callback<bool> callback); // true: wait
IRequest* WaitDelay(int round, Callback<float> callback); // polls for the seconds to wait
// `throwData` is the packed record of the throw. Calls back with true if it has come too late.
IRequest* ThrowRequest(const RoundThrowRequest& result, std::string throwData, Callback<bool> callback);
IRequest* RequestOpponentData(int round, int throwIndex, int realRound,
                              Callback<std::optional<ThrowDataResponse>> callback); // polls

}
