// Routes about the player's mail, which MailDataKeeper keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
struct RewardItem;
}

namespace game::NetworkManager {

// May ask a second time by itself if the mail changes meanwhile.
IRequest* GetMailRequest(Callback<> callback);
IRequest* ReadMailRequest(const std::vector<std::string>& uuids, Callback<> callback);
// The items are added to the player's things already; the callback gets them for display.
IRequest* GetMailRewardRequest(const std::vector<std::string>& uuids,
                               Callback<std::vector<RewardItem>> callback);
IRequest* DeleteMailRequest(const std::vector<std::string>& uuids, Callback<> callback);

}
