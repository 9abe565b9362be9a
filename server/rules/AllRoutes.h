// All requests that the game server answers. Each feature lists its own in a table at the end of its .cpp; a
// new table is declared and added here.
//
// When a request ends with an error, returned or thrown, nothing that it has changed is saved, unless
// `visit.keepsAnyway` says so. References to records stay valid until its end, but for Visit::EndMatch.
#pragma once
#include "server/store/Route.h"

#include <algorithm>
#include <array>

namespace game::server {

Routes AccountRoutes(), AchievementRoutes(), BonusRoutes(), ChallengeRoutes(), ClubRoutes(), CupRoutes(),
    DailyChallengeRoutes(), EquipmentRoutes(), FarewellRoutes(), FriendRoutes(), FunPlayRoutes(),
    GiftRoutes(), HttpSearchRoutes(), HttpTurnRoutes(), InvitationRoutes(), LevelRoutes(), MailRoutes(),
    MatchRoutes(), NewsRoutes(), PackageRoutes(), PlayerSearchRoutes(), ProfileRoutes(), PurchaseRoutes(),
    RankingRoutes(), ReportRoutes(), RewardCardRoutes(), SeasonPassRoutes(), SevenDayRoutes(), ShopRoutes(),
    SubscriptionRoutes(), TaskChestRoutes(), TreasureRoutes(), WheelRoutes();

inline auto AllRoutes() {
    return std::array{
        AccountRoutes(),      AchievementRoutes(),  BonusRoutes(),          ChallengeRoutes(),
        ClubRoutes(),         CupRoutes(),          DailyChallengeRoutes(), EquipmentRoutes(),
        FarewellRoutes(),     FriendRoutes(),       FunPlayRoutes(),        GiftRoutes(),
        HttpSearchRoutes(),   HttpTurnRoutes(),     InvitationRoutes(),     LevelRoutes(),
        MailRoutes(),         MatchRoutes(),        NewsRoutes(),           PackageRoutes(),
        PlayerSearchRoutes(), ProfileRoutes(),      PurchaseRoutes(),       RankingRoutes(),
        ReportRoutes(),       RewardCardRoutes(),   SeasonPassRoutes(),     SevenDayRoutes(),
        ShopRoutes(),         SubscriptionRoutes(), TaskChestRoutes(),      TreasureRoutes(),
        WheelRoutes(),
    };
}

// The route that answers requests to this path; null: none does.
inline const Route* FindRoute(std::string_view path) {
    if (!path.starts_with(kRouteFolder)) return nullptr;
    path.remove_prefix(kRouteFolder.size());
    for (Routes part : AllRoutes())
        if (auto route = std::ranges::find(part, path, &Route::key); route != part.end()) return &*route;
    return nullptr;
}

}
