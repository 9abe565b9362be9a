// For tests of what keepers make of the server's records: a few rows of the tables that they go by.
#pragma once
#include "common/records/AccountRecords.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

namespace game {

class KeepersTest : public RouteFixture {
protected:
    KeepersTest() {
        Write<EquipmentData>("Equipment", {{.id = 1, .ballType = EBallType::Speed},
                                           {.id = 2},
                                           {.id = 10, .equipType = EquipType::Pin},
                                           {.id = 11, .equipType = EquipType::Pin}});
        Write<EloData>("Elo", {{.id = 1, .scoreMin = 0}, {.id = 2, .scoreMin = 100}});
        Write<GiftData>("Gift", {{.id = 3, .order = 3}, {.id = 5, .order = 5}, {.id = 7, .order = 7}});
        Write<ShopData>("Shop", {{.id = 1, .adCoolDown = 60}, {.id = 2}});
        Write<FreeRewardData>("FreeReward", {{.id = 1}, {.id = 2, .isWatchAd = true}});
        Write<GlobalConfigData>("GlobalConfig", {{.videoTaskTimes = 5}});
        EXPECT_TRUE(hub.LoadGameData(0));
    }
    // From now on, the game can ask for these only.
    static void OfferOnly(std::initializer_list<const char*> routes) {
        Session::routeDict.clear();
        for (const char* route : routes) Session::routeDict[route] = std::string("http://s/") + route;
    }
    std::vector<std::string> TakeRoutes() { // that were asked for since the last call
        std::vector<std::string> routes;
        for (const Received& request : received) routes.push_back(request.route);
        received.clear();
        return routes;
    }
    static const EquipItem& Owned(const std::string& uuid) {
        const EquipItem* item = Equipment().GetEquipItem(uuid);
        if (!item) throw engine::Fault("the player doesn't have " + uuid);
        return *item;
    }
    static RewardItem Reward(ERewardItemType type, int num, int id = 0) { return {type, id, num}; }
};

}
