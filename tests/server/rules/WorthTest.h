// What things are worth in cash, as docs/economy.md has it.
#pragma once
#include "server/rules/Belongings.h"
#include "server/rules/Matches.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class WorthTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        SignIn(client);
        visit.emplace(servers->store, Caller{servers->store.PlayerOf(client.token), client.token, "", 0});
    }
    void TearDown() override { visit.reset(); }

    const EquipmentData* BallOf(const RewardItem& reward) {
        const auto* row = visit->tables.Find<EquipmentData>(reward.equipItem ? reward.equipItem->id : -1);
        return row && row->equipType == EquipType::Ball ? row : nullptr;
    }

    static double ClassWorth(EquipQuality quality) {
        constexpr double worth[] = {1, 8, 50, 150, 500};
        return worth[std::size_t(quality)];
    }
    double PinsWorth(const EquipmentData& row) {
        if (row.cost.empty()) return 0;
        return 2 * (row.costType.back() == CostType::Cash ? row.cost.back() : row.cost.back() / 200.);
    }
    double MaterialWorth(int id) {
        for (const ShopData& row : visit->tables.GetAllData<ShopData>())
            if (row.shopItemType == ShopItemType::Material && row.itemId == id)
                return row.costType == CostType::Cash ? row.cost : row.cost / 200.;
        return 0;
    }
    double Worth(const RewardItem& reward) {
        switch (reward.type) {
        case ERewardItemType::Coin:
            return reward.num / 200.;
        case ERewardItemType::Cash:
            return reward.num;
        case ERewardItemType::Equip:
            return BallOf(reward) ? reward.num * ClassWorth(BallOf(reward)->equipQuality)
                                  : PinsWorth(*visit->tables.Find<EquipmentData>(reward.itemId));
        case ERewardItemType::Material:
            return reward.num * MaterialWorth(reward.itemId);
        case ERewardItemType::Fragment: {
            const auto& row = *visit->tables.Find<FragmentData>(reward.itemId);
            return reward.num * ClassWorth(row.equipQuality) / row.compoundNum;
        }
        }
        return 0;
    }

    // A match of the ladder against somebody else.
    MatchResultResponseData Win(Client& winner, int hall) {
        SignIn(loser);
        const MatchWish wish{.type = EMatchType::Solo, .hall = hall};
        Store& store = servers->store;
        const PlayerId player = store.PlayerOf(winner.token);
        const MatchPlan plan = EnterMatch(store, player, wish, store.PlayerOf(loser.token), wish);
        const int seat = plan.SeatOf(player);
        lastMatch = plan.id;
        return SettleMatch(store, plan, {.winner = seat}, MatchProgress(plan.rounds))[std::size_t(seat)];
    }

    Client client{"device"}, loser{"loser"};
    std::string lastMatch;
    std::optional<Visit> visit;
};

}
