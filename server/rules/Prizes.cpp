#include "server/rules/Prizes.h"

#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/Rows.h"

namespace game::server {

namespace {

// An empty value where the list ends before that.
template <class List> auto At(const List& list, std::size_t place) {
    return place < list.size() ? list[place] : typename List::value_type{};
}

Prize Coins(int num) { return {.type = EItemType::Coin, .num = num}; }
Prize Cash(int num) { return {.type = EItemType::Cash, .num = num}; }
Prize Money(CurrencyType type, int num) { return type == CurrencyType::Cash ? Cash(num) : Coins(num); }

// Balls of a class, or what the tables let this system give in their place.
Prize Ball(ESystemType system, EquipQuality quality, int num, const GlobalConfigData& config) {
    switch (At(config.ballControl, std::size_t(system))) {
    case ESystemItemType::Ball:
        break;
    case ESystemItemType::CommonFragment: {
        const int lowest = int(EquipQuality::C);
        return {.type = EItemType::FragmentCard, .id = std::max(int(quality), lowest), .num = num};
    }
    case ESystemItemType::FixFragment:
        return {.id = int(quality), .num = num, .kind = Prize::Kind::ShardsOfBall};
    }
    return {.type = EItemType::Card, .id = int(quality), .num = num};
}

// For rows with one number beside the type: how much money, or which item.
Prize Single(EItemType type, int numOrId) {
    const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
    return isMoney ? Prize{.type = type, .num = numOrId} : Prize{.type = type, .id = numOrId};
}

Prize PrizeOfTool(const ToolItem& tool) {
    const auto item = [&](EItemType type, Prize::Kind kind = {}) {
        return Prize{type, tool.toolId, tool.toolNum, kind};
    };
    switch (tool.toolType) {
    case EPackageToolType::Equip:
        return item(EItemType::Equip, Prize::Kind::Timed);
    case EPackageToolType::Material:
        return item(EItemType::Material);
    case EPackageToolType::Chest:
        return Prize::Chest(tool.toolId, tool.toolNum);
    case EPackageToolType::Fragments:
        return item(EItemType::Fragment);
    case EPackageToolType::Coin:
        return Coins(tool.toolNum);
    case EPackageToolType::Cash:
        return Cash(tool.toolNum);
    }
    return {.num = 0}; // a kind that this version doesn't know
}

// The id of the shards of a random ball; 0: there are none of this class.
int DrawShards(Visit& visit, int quality) {
    const auto* drawn = DrawRow<FragmentData>(visit, [&](const FragmentData& row) {
        const auto* ball = row.isCommon ? nullptr : visit.tables.Find<EquipmentData>(row.equipmentId);
        return ball && !ball->isPackageBall && int(row.equipQuality) == quality;
    });
    return drawn ? drawn->id : 0;
}

void GiveItem(Visit& visit, const Prize& prize, std::vector<RewardItem>& items) {
    if (prize.kind == Prize::Kind::ShardsOfBall)
        return Give(visit, {DrawShards(visit, prize.id), EItemType::Fragment, prize.num}, items);
    if (prize.kind == Prize::Kind::Timed && prize.type == EItemType::Equip && prize.num > 0) {
        std::optional<RewardItem> pins = LendPins(visit, prize.id, prize.num);
        if (pins) return items.push_back(*std::move(pins)); // else it is a ball
    }
    if (prize.type != EItemType::Card) return Give(visit, {prize.id, prize.type, prize.num}, items);
    for (int i = 0; i < prize.num; i++) // five cards may be five different balls
        Give(visit, {prize.id, prize.type, 1}, items);
}

}

Prizes PrizesOf(const FreeRewardData& row) {
    static_assert(int(EBonusRewardType::Cash) == int(EItemType::Cash) &&
                  int(EBonusRewardType::Card) == int(EItemType::Card));
    return {Single(EItemType(row.rewardType), row.rewardNum)};
}
Prizes PrizesOf(const SevenRewardData& row) { return {Single(row.rewardType, row.numOrId)}; }
Prizes PrizesOf(const AchievementData& row) { return {Single(row.rewardType, row.rewardNum)}; }
Prizes PrizesOf(const SingleGameRewardData& row) { return {Money(row.rewardType, row.rewardNum)}; }

Prizes PrizesOf(const WheelData& row) {
    if (row.rewardType == EItemType::Fragment || row.rewardType == EItemType::FragmentCard)
        return {{.type = row.rewardType, .id = row.PiecesQuality, .num = row.numOrId}}; // a row, or a class
    return {Single(row.rewardType, row.numOrId)};
}

Prizes PrizesOf(const LimitedPackData& row) {
    const auto shards = [](EquipQuality quality, int num) {
        return Prize{.type = EItemType::FragmentCard, .id = int(quality), .num = num};
    };
    return {Cash(row.packCash), Coins(row.packCoins), shards(EquipQuality::A, row.piecesA),
            shards(EquipQuality::S, row.piecesS),
            Prize::Chest(row.packBoxId, row.packBoxId ? row.packBoxNum : 0)};
}

Prizes PrizesOf(const GiftData& row) {
    Prizes prizes{Coins(row.coin), Cash(row.cash)};
    if (row.packageType == EPackageType::ToolPackage)
        for (const ToolItem& tool : row.GetAllItems()) prizes.push_back(PrizeOfTool(tool));
    return prizes;
}

Prizes PrizesOf(const PlacardData& row, bool isPaid) {
    const ETokenItemType type = isPaid ? row.payRewardType : row.freeRewardType;
    const int id = isPaid ? row.payRewardId : row.freeRewardId;
    const int num = isPaid ? row.payRewardNum : row.freeRewardNum;
    if (type == ETokenItemType::Box) return {Prize::Chest(id, num)};
    static_assert(int(ETokenItemType::Fragment) == int(EItemType::Fragment)); // and so have those before it
    return {{EItemType(type), id, num, Prize::Kind::Timed}};
}

Prizes PrizesOf(const EloSeasonRewardData& row, const GlobalConfigData& config) {
    Prizes prizes{Coins(row.seasonRewardCoin)};
    for (std::size_t i = 0; i < row.rewardQuality.size(); i++)
        prizes.push_back(Ball(ESystemType::Season, row.rewardQuality[i], At(row.rewardNum, i), config));
    return prizes;
}

Prizes PrizesOf(const LadderRewardData& row) {
    Prizes prizes;
    for (std::size_t i = 0; i < row.reward_type.size(); i++)
        prizes.push_back(
            {.type = row.reward_type[i], .id = At(row.reward_id, i), .num = At(row.reward_count, i)});
    return prizes;
}

Prizes PrizesOf(const TournamentConfigData& row, int stage, const GlobalConfigData& config) {
    const auto at = std::size_t(stage);
    return {Money(At(row.winCurrencyType, at), At(row.winCurrencyNum, at)),
            Ball(ESystemType::Tournament, At(row.rewardQuality, at), At(row.rewardEquipNum, at), config)};
}

Prizes PrizesOf(const std::vector<Item>& items) {
    Prizes prizes;
    for (const Item& item : items) prizes.push_back({item.type, item.id, item.num});
    return prizes;
}

Given Give(Visit& visit, const Prizes& prizes, int times) {
    Given given;
    for (Prize prize : prizes) {
        if (prize.num == 0) continue;
        prize.num *= times;
        if (prize.kind != Prize::Kind::Chest)
            GiveItem(visit, prize, given.items);
        else
            given.chests.push_back({prize.id, OpenChest(visit, prize.id, prize.num)});
    }
    return given;
}

}
