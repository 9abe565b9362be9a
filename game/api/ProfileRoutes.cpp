#include "game/api/ProfileRoutes.h"

#include "common/records/ProfileRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* ViewPlayerInfo(const std::string& userId,
                         Callback<std::optional<ViewPlayerInfoResponse>> callback) {
    return SendRequest<ViewPlayerInfoResponse>(Casual("UserGetPlayerInfo"),
                                               ViewPlayerInfoRequest{.playerUserId = userId}, {}, callback);
}

IRequest* GetCareerData(Callback<> callback) {
    return SendRequest<CareerData>(
        Casual("UserCareerInfo"), RequestPlayer{},
        [](const CareerData& reply) { Player().StoreCareerData(reply); }, callback);
}

IRequest* ChangeAvatarRequest(int avatarId, Callback<> callback) {
    return SendRequest<ChangeAvatarResponse>(
        Casual("UserUpdateHeadPic"), game::ChangeAvatarRequest{.avatarId = avatarId},
        [](const ChangeAvatarResponse& reply) {
            Player().ChangeAvatar(reply.avatarId);
            SignalMgr::Raise<EGameEvent::OnChangeAvatar>();
        },
        callback);
}

IRequest* ChangeNationRequest(int nationId, Callback<> callback) {
    return SendRequest<ChangeNationResponse>(
        "UserUpdateNation", game::ChangeNationRequest{.nationId = nationId},
        [](const ChangeNationResponse& reply) {
            Player().ChangeNation(reply.nationId);
            Player().UpdateCurrency(CurrencyType::Cash, reply.cash);
            SignalMgr::Raise<EGameEvent::OnChangeNation>();
        },
        callback);
}

}
