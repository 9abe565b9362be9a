// The balls and pins that a player takes along.
#include "common/records/EquipmentRecords.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"

#include <set>

namespace game::server {

namespace {

EquipItem* FindOwned(Visit& visit, const std::string& uuid, EquipType type) {
    auto& owned = visit.Mine<Equipment>().owned;
    auto item = std::ranges::find(owned, uuid, &EquipItem::uuid);
    if (item == owned.end()) return nullptr;
    const auto* row = visit.tables.Find<EquipmentData>(item->id);
    return row && row->equipType == type ? &*item : nullptr;
}

ServerMsg<EquipItemResponse> InUse(Visit& visit) {
    const Equipment& equipment = visit.Mine<Equipment>();
    return {.data = EquipItemResponse{equipment.ballsInUse, equipment.pinInUse}};
}

ServerMsg<EquipItemResponse> UseBalls(Visit& visit, const EquipBallRequest& request) {
    auto& inUse = visit.Mine<Equipment>().ballsInUse;
    const std::set<std::string> different(request.equipUuid.begin(), request.equipUuid.end());
    if (request.equipUuid.size() != inUse.size() || different.size() != inUse.size())
        return {EErrorCode::EquipNotFound};
    for (const std::string& uuid : request.equipUuid)
        if (!FindOwned(visit, uuid, EquipType::Ball)) return {EErrorCode::EquipNotFound};
    inUse = request.equipUuid;
    return InUse(visit);
}

ServerMsg<EquipItemResponse> UsePins(Visit& visit, const EquipItemRequest& request) {
    if (!FindOwned(visit, request.equipUuid, EquipType::Pin)) return {EErrorCode::EquipNotFound};
    visit.Mine<Equipment>().pinInUse = request.equipUuid;
    return InUse(visit);
}

ServerMsg<LockEquipResponse> Lock(Visit& visit, const LockEquipRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    ball->locked = request.lockEquip;
    return {.data = LockEquipResponse{ball->uuid, ball->locked}};
}

}

Routes EquipmentRoutes() {
    static constexpr Route routes[] = {
        {"EquipmentApplyBall", Kind::Changes, Follow<UseBalls>},
        {"EquipmentApplyPin", Kind::Changes, Follow<UsePins>},
        {"EquipmentLock", Kind::Changes, Follow<Lock>},
    };
    return routes;
}

}
