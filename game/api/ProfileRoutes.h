// How players show themselves to others.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

struct ViewPlayerInfoResponse;

namespace NetworkManager {

IRequest* ViewPlayerInfo(const std::string& userId, Callback<std::optional<ViewPlayerInfoResponse>> callback);
IRequest* GetCareerData(Callback<> callback);
IRequest* ChangeAvatarRequest(int avatarId, Callback<> callback);
IRequest* ChangeNationRequest(int nationId, Callback<> callback);

}

}
