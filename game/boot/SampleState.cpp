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
    // The halls, each with the rating that opens it, and whether it is open.
    user.eloSceneList = {{0, 600, true}, {1, 1000, true}, {2, 1400, true}, {3, 1480, true}};
    Module<TokenManager>::Instance()->Info.tokenVitality = 2300;
    user.seasonUpdateRemain = Countdown(double(12 * kDay + 4 * 3600));
}

// The ids below are rows of EquipmentData and FragmentData; the items have them as uuids, too.

// Besides, there are a new player's balls, of which the first one is taken along.
void FillBalls(EquipDataKeeper& equipment) {
    constexpr std::size_t kNewBallsTakenAlong = 5;
    constexpr const char* kFirstBall = "42";
    const struct {
        int id, level, exp;
    } balls[] = {{20, 3, 2}, {19, 2, 4}, {18, 4, 8}, {11, 2, 5},
                 {9, 5, 18}, {5, 3, 12}, {3, 2, 4},  {4, 1, 3}};
    std::vector<std::string> takenAlong;
    for (const auto& [id, level, exp] : balls) {
        EquipItem ball = NewSampleItem(id);
        ball.level = level;
        ball.exp = exp;
        equipment.UpdateItem(ball);
        if (takenAlong.size() < kNewBallsTakenAlong) takenAlong.push_back(ball.uuid);
    }
    takenAlong.push_back(kFirstBall);
    equipment.SetEquipBallUuid(takenAlong);
    equipment.curSelectBallId = 11;
    for (const EquipItem& ball : equipment.GetOwnedBallList()) equipment.MarkEquipViewed(ball.uuid);
}

// Pins for a time. The player hasn't looked at one of them yet.
void FillPins(EquipDataKeeper& equipment) {
    const struct {
        int id, hours;
    } allPins[] = {{35, 123}, {34, 30}, {32, 18}};
    for (const auto& [id, hours] : allPins)
        equipment.UpdateItem(EquipItem{
            .uuid = std::to_string(id), .id = id, .remainDuration = std::int64_t(hours) * 3600 + 1800});
    equipment.SetEquipPinUuid("35");
    for (const char* seen : {"35", "32"}) equipment.MarkEquipViewed(seen);
}

void FillFragments(FragmentManager& manager) {
    const struct {
        int id, count;
    } counts[] = {{201, 12}, {202, 7}, {203, 9}, {2, 4}, {3, 14},
                  {5, 31},   {6, 22},  {42, 7},  {7, 3}, {12, 40}};
    std::vector<FragmentSingleItem> fragments;
    for (const auto& [id, count] : counts) fragments.push_back({std::to_string(id), id, count});
    manager.InitData(fragments);
}

}

EquipItem NewSampleItem(int id) {
    const auto& row = RowOf<EquipmentData>(id);
    return {.uuid = std::to_string(id),
            .id = id,
            .level = row.baseLevel,
            .remainDuration = -1,
            .quality = int(row.equipQuality)};
}

void FillSampleState() {
    FillPlayer();
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    FillBalls(equipment);
    FillPins(equipment);
    FillFragments(*Module<FragmentManager>::Instance());
    Module<UserInfoKeeper>::Instance()->UpdateMaterials({{1, 12}, {2, 5}, {3, 1}}); // ids and counts
}

}
