// Routes about how players show themselves to others: name, picture, nation and career.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
struct ViewPlayerInfoResponse;
}

namespace game::NetworkManager {

IRequest* ViewPlayerInfo(const std::string& userId, Callback<std::optional<ViewPlayerInfoResponse>> callback);
IRequest* GetCareerData(Callback<> callback); // the player's own
IRequest* ChangeAvatarRequest(int avatarId, Callback<> callback);
IRequest* ChangeNationRequest(int nationId, Callback<> callback);

}
