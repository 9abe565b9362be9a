#include "game/boot/SampleState.h"

#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/TokenManager.h"

namespace game {

namespace {

constexpr std::int64_t kDay = 24 * 3600;

void FillPlayer() {
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    user.userId = "204118";
    user.guestName = "Marlow";
    user.avatarId = 1;
    user.nationId = 71;
    user.UpdateCurrencies(48250, 1320);
    user.SetEloScore(1480);
    user.userEloLevel = 4;
    user.eloSeason = 7;
    user.eloSceneList = {{0, 600, true}, {1, 1000, true}, {2, 1400, true}, {3, 1480, true}};
    Module<TokenManager>::Instance()->Info.tokenVitality = 2300;
    user.seasonUpdateRemain = Countdown(double(12 * kDay + 4 * 3600));
}

// What weeks of play have brought: on top of a new player's balls.
void FillEquipment() {
    const struct {
        int id, level, exp;
    } balls[] = {{20, 3, 2}, {19, 2, 4}, {18, 4, 8}, {11, 2, 5},
                 {9, 5, 18}, {5, 3, 12}, {3, 2, 4},  {4, 1, 3}};
    auto& equipment = *Module<EquipDataKeeper>::Instance();
    std::vector<std::string> loadout;
    for (const auto& [id, level, exp] : balls) {
        const auto* row = FindRow<EquipmentData>(id);
        equipment.UpdateItem(EquipItem{.uuid = std::to_string(id),
                                       .id = id,
                                       .level = level,
                                       .exp = exp,
                                       .remainDuration = -1,
                                       .quality = int(row->equipQuality)});
        if (loadout.size() < 5) loadout.push_back(std::to_string(id));
    }
    loadout.push_back("42");
    equipment.SetEquipBallUuid(loadout);
    for (auto [id, hours] : {std::pair(35, 123), {34, 30}, {32, 18}})
        equipment.UpdateItem(EquipItem{
            .uuid = std::to_string(id), .id = id, .remainDuration = std::int64_t(hours) * 3600 + 1800});
    equipment.SetEquipPinUuid("35");
    equipment.curSelectBallId = 11;
    for (const EquipItem& item : equipment.GetOwnedBallList()) equipment.MarkEquipViewed(item.uuid);
    for (int pins : {35, 32}) equipment.MarkEquipViewed(std::to_string(pins));

    std::vector<FragmentSingleItem> fragments;
    for (auto [id, count] : {std::pair(201, 12),
                             {202, 7},
                             {203, 9},
                             {2, 4},
                             {3, 14},
                             {5, 31},
                             {6, 22},
                             {42, 7},
                             {7, 3},
                             {12, 40}})
        fragments.push_back({std::to_string(id), id, count});
    Module<FragmentManager>::Instance()->InitData(fragments);
    Module<UserInfoKeeper>::Instance()->UpdateMaterials({{1, 12}, {2, 5}, {3, 1}});
}

}

void FillSampleState() {
    FillPlayer();
    FillEquipment();
}

}
