// The list of all design tables: the type of their rows, and the name of their file without ".json". Games
// and servers load them in this order.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/MatchTables.h"
#include "common/tables/PinSolution.h"
#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"

#include <tuple>

namespace game {

// Ties each row type to the name of its table at compile time. The row type is a template
// argument, so every entry of the tuple has a type of its own, and a visitor has to be generic: it
// learns the type from `Row` and the file from `name`. VisitTables hands it the entries one by
// one.
template <class T> struct Table {
    using Row = T;
    const char* name;
};

// The name can differ from the row type, as with GrandPrixConfig, Unlock and PinShape. A row type
// should stand here once, since DataHub keeps one table for each type and a second would replace
// the first.
inline constexpr std::tuple kTables{
    Table<EquipmentData>{"Equipment"},
    Table<ShopData>{"Shop"},
    Table<BoxData>{"Box"},
    Table<UpgradeMaterialData>{"UpgradeMaterial"},
    Table<EloData>{"Elo"},
    Table<EloSeasonRewardData>{"EloSeasonReward"},
    Table<QualityData>{"Quality"},
    Table<TournamentConfigData>{"TournamentConfig"},
    Table<FreeRewardData>{"FreeReward"},
    Table<SevenRewardData>{"SevenReward"},
    Table<WheelData>{"Wheel"},
    Table<MatchRewardCostData>{"MatchRewardCost"},
    Table<AvatarIconData>{"AvatarIcon"},
    Table<NationConfigData>{"NationConfig"},
    Table<AchievementData>{"Achievement"},
    Table<LocalizationData>{"Localization"},
    Table<EmojiData>{"Emoji"},
    Table<GlobalConfigData>{"GlobalConfig"},
    Table<ActivityConfigData>{"ActivityConfig"},
    Table<EquipmentUpgradeData>{"EquipmentUpgrade"},
    Table<SceneConfigData>{"SceneConfig"},
    Table<SingleGameConfigData>{"SingleGameConfig"},
    Table<SingleGameRewardData>{"SingleGameReward"},
    Table<IdentifierData>{"Identifier"},
    Table<GiftData>{"Gift"},
    Table<PinLayoutData>{"PinLayout"},
    Table<FragmentData>{"Fragment"},
    Table<PlacardData>{"Placard"},
    Table<LimitedPackData>{"LimitedPack"},
    Table<SubscriptionData>{"Subscription"},
    Table<ClubBuffData>{"ClubBuff"},
    Table<ClubConfigData>{"ClubConfig"},
    Table<UnlockConditionData>{"Unlock"},
    Table<MatchConfigData>{"GrandPrixConfig"},
    Table<LadderRewardData>{"LadderReward"},
    Table<PinSolution>{"PinShape"},
};

// Calls `visit` with each Table of the list.
template <class Visit> void VisitTables(Visit visit) {
    // The comma fold runs from left to right, which keeps the order of the list. What `visit`
    // returns is dropped, so a visitor has to remember errors itself.
    std::apply([&](auto... table) { (visit(table), ...); }, kTables);
}

}
