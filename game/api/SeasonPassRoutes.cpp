#include "game/api/SeasonPassRoutes.h"

#include "common/records/SeasonPassRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/TokenManager.h"

namespace game::NetworkManager {

IRequest* TokenRefreshRequest(Callback<> callback) {
    return SendRequest<TokenRefreshResponse>(
        Casual("TokenRefresh"), PlayerRequest{},
        [](const TokenRefreshResponse& reply) {
            TokenManager& pass = Pass();
            if (reply.tokenInfo) pass.SetTokenInfo(*reply.tokenInfo);
            pass.IsFirstResponse = true; // there has been one
            pass.TokenAwards = reply.tokenAwards;
            pass.TokenBuy = reply.tokenBuy;
        },
        callback);
}

IRequest* TokenAwardRequest(const std::vector<TokenAwardData>& awards,
                            Callback<std::vector<TokenSingleData>> callback) {
    return SendRequest<TokenAwardResponse>(
        "TokenAward", TokenAwardRquest{.awardIds = awards},
        [awards](const TokenAwardResponse& reply) {
            for (const TokenSingleData& award : reply.tokenAwards) Player().GetRewardItem(award.awards);
            Pass().RefreshData(awards);
        },
        callback, &TokenAwardResponse::tokenAwards);
}

}
