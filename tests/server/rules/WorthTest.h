// What things are worth in cash, as docs/economy.md has it: for tests of what chests, cards and wheels bring.
#pragma once
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "tests/server/ServerTest.h"

namespace game::server {

class WorthTest : public NewPlayerTest {
protected:
    static constexpr double kCoinsForCash = 200; // that are worth as much

    double Worth(const RewardItem& reward) {
        switch (reward.type) {
        case ERewardItemType::Coin:
            return reward.num / kCoinsForCash;
        case ERewardItemType::Cash:
            return reward.num;
        case ERewardItemType::Equip:
            if (const EquipmentData* ball = BallOf(reward))
                return reward.num * ClassWorth(ball->equipQuality);
            return PinsWorth(RowOf<EquipmentData>(visit.tables, reward.itemId));
        case ERewardItemType::Material:
            return reward.num * MaterialWorth(reward.itemId);
        case ERewardItemType::Fragment: {
            const auto& row = RowOf<FragmentData>(visit.tables, reward.itemId);
            return reward.num * ClassWorth(row.equipQuality) / row.compoundNum;
        }
        }
        return 0;
    }
    const EquipmentData* BallOf(const RewardItem& reward) { // null: it is something else
        const auto* row = visit.tables.Find<EquipmentData>(reward.equipItem ? reward.equipItem->id : -1);
        return row && row->equipType == EquipType::Ball ? row : nullptr;
    }
    static double ClassWorth(EquipQuality quality) {
        constexpr double worth[] = {1, 8, 50, 150, 500}; // from D to S
        return worth[std::size_t(quality)];
    }
    static double PinsWorth(const EquipmentData& row) { // twice their longest rent
        if (row.cost.empty()) return 0;
        return 2 * InCash(row.cost.back(), row.costType.back());
    }
    double MaterialWorth(int id) {
        for (const ShopData& row : visit.tables.GetAllData<ShopData>())
            if (row.shopItemType == ShopItemType::Material && row.itemId == id)
                return InCash(row.cost, row.costType);
        return 0;
    }
    static double InCash(int price, CostType type) {
        return type == CostType::Cash ? price : price / kCoinsForCash;
    }

    // Wins a match of the ladder against somebody else.
    MatchResultResponseData Win(Client& winner, int hall) {
        SignIn(loser);
        const MatchWish wish{.type = EMatchType::Solo, .hall = hall};
        Store& store = servers->store;
        const PlayerId player = IdOf(winner);
        const MatchPlan plan = EnterMatch(store, player, wish, IdOf(loser), wish);
        const int seat = plan.SeatOf(player);
        lastMatch = plan.id;
        return SettleMatch(store, plan, {.winner = seat}, MatchProgress(plan.rounds))[std::size_t(seat)];
    }

    Client loser{"loser"};
    std::string lastMatch;
    Visit visit{servers->store, {IdOf(client)}}; // of the new player; what it changes isn't saved
};

}
