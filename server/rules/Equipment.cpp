// A player's balls and pins: taken along, bettered, made of shards, and bought for a time.
#include "common/records/EquipmentRecords.h"
#include "common/rules/BallAttributes.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"

#include <set>

namespace game::server {

namespace {

EquipItem* FindOwned(Visit& visit, const std::string& uuid, EquipType type) {
    auto& owned = MyEquipment(visit).owned;
    auto item = std::ranges::find(owned, uuid, &EquipItem::uuid);
    if (item == owned.end()) return nullptr;
    const auto* row = visit.tables.Find<EquipmentData>(item->id);
    return row && row->equipType == type ? &*item : nullptr;
}

ServerMsg<EquipItemResponse> InUse(Visit& visit) {
    const Equipment& equipment = MyEquipment(visit);
    return {.data = EquipItemResponse{equipment.ballsInUse, equipment.pinInUse}};
}

ServerMsg<EquipItemResponse> UseBalls(Visit& visit, const EquipBallRequest& request) {
    auto& inUse = MyEquipment(visit).ballsInUse;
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
    MyEquipment(visit).pinInUse = request.equipUuid;
    return InUse(visit);
}

ServerMsg<LockEquipResponse> Lock(Visit& visit, const LockEquipRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    ball->locked = request.lockEquip;
    return {.data = LockEquipResponse{ball->uuid, ball->locked}};
}

template <class Reply> ServerMsg<Reply> WithBalance(Visit& visit, const EquipItem& item) {
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = Reply{item, wallet.coin, wallet.cash}};
}

ServerMsg<EquipLevelupResponse> LevelUp(Visit& visit, const EquipLevelupRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const auto step = NextLevel(*visit.tables.Find<EquipmentData>(ball->id), ball->level);
    if (!step) return {EErrorCode::EquipMaxLevel};
    if (ball->exp < step->exp) return {EErrorCode::LackUpgradeMaterial};
    if (auto missing = Pay(visit, CurrencyType::Coin, step->coin); missing != EErrorCode::None)
        return {missing};
    ball->exp -= step->exp;
    ball->level++;
    visit.Mine<Profile>().equipLevelupCnt++;
    return WithBalance<EquipLevelupResponse>(visit, *ball);
}

const EquipmentUpgradeData* UpgradeOf(Visit& visit, const EquipItem& ball) {
    const auto& rows = visit.tables.GetAllData<EquipmentUpgradeData>();
    const auto row = std::ranges::find(rows, EquipQuality(ball.quality), &EquipmentUpgradeData::quality);
    return row == rows.end() ? nullptr : &*row;
}

// The ball gets a better class and keeps its level.
ServerMsg<EquipUpgradeResponse> Upgrade(Visit& visit, const EquipUpgradeRquest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const auto& row = *visit.tables.Find<EquipmentData>(ball->id);
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    if (!upgrade || ball->quality >= int(row.upgradeQuality)) return {EErrorCode::EquipMaxGrade};
    if (ball->level < row.maxLevel) return {EErrorCode::EquipLevelNotMax};
    auto& materials = MyEquipment(visit).materials;
    const auto material = std::ranges::find(materials, upgrade->materialId, &MaterialItem::id);
    if (material == materials.end() || material->num < upgrade->materialNeed)
        return {EErrorCode::LackUpgradeMaterial};
    if (auto missing = Pay(visit, CurrencyType::Coin, upgrade->upgradeCoin); missing != EErrorCode::None)
        return {missing};
    material->num -= upgrade->materialNeed;
    ball->quality++;
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = EquipUpgradeResponse{*ball, wallet.coin, wallet.cash, materials}};
}

// Another attribute gets the bonus. The first time is free, for the guide leads there.
ServerMsg<ResetEquipAttrResponse> ResetAttribute(Visit& visit, const ResetEquipAttrRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    if (!upgrade || upgrade->attrAdd.empty()) return {EErrorCode::EquipMaxGrade};
    const int price = visit.GrantOnce("free reset") ? 0 : visit.tables.Global().resetAttrCost;
    if (auto missing = Pay(visit, CurrencyType::Cash, price); missing != EErrorCode::None) return {missing};
    constexpr int kAttributes = int(EquipAttribute::Trail) + 1;
    ball->curAttr = EquipAttribute(visit.store.random() % kAttributes);
    const int steps = int(upgrade->attrAdd.size());
    ball->curAttrValue = upgrade->attrAdd[std::size_t(std::clamp(ball->level, 1, steps)) - 1];
    return WithBalance<ResetEquipAttrResponse>(visit, *ball);
}

ServerMsg<BuyPinDurationResponse> BuyPinTime(Visit& visit, const BuyPinDurationRequest& request) {
    const auto* row = visit.tables.Find<EquipmentData>(request.pinId);
    const auto offer = std::size_t(request.buyDurationIndex);
    if (!row || row->equipType != EquipType::Pin || offer >= row->duration.size() ||
        offer >= row->cost.size() || offer >= row->costType.size())
        return {EErrorCode::ProductNotFound};
    auto& owned = MyEquipment(visit).owned;
    auto pin = std::ranges::find(owned, row->id, &EquipItem::id);
    if (pin != owned.end() && pin->remainDuration < 0)
        return {EErrorCode::ProductNotFound}; // theirs for good
    const bool isCash = row->costType[offer] == CostType::Cash;
    const auto missing = Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, row->cost[offer]);
    if (missing != EErrorCode::None) return {missing};
    if (pin == owned.end()) pin = owned.insert(pin, NewItem(*row, 0));
    pin->remainDuration += std::int64_t(row->duration[offer]) * 3600;
    return WithBalance<BuyPinDurationResponse>(visit, *pin);
}

ServerMsg<FragmentCompoundResponse> Compound(Visit& visit, const FragmentCompoundRquest& request) {
    auto& fragments = MyEquipment(visit).fragments;
    const auto fragment = std::ranges::find(fragments, request.fragmentUuid, &FragmentSingleItem::uuid);
    const auto* row = fragment == fragments.end() ? nullptr : visit.tables.Find<FragmentData>(fragment->id);
    if (!row || fragment->exp < row->compoundNum) return {EErrorCode::FragmentNotEnough};
    const auto ball = Give(visit, row->isCommon ? EItemType::Card : EItemType::Equip, row->equipmentId, 1);
    if (!ball) return {EErrorCode::ServerInnerError};
    fragment->exp -= row->compoundNum;
    return {.data = FragmentCompoundResponse{{*ball},
                                             FragmentSingleItem{fragment->uuid, row->id, -row->compoundNum}}};
}

}

Routes EquipmentRoutes() {
    static constexpr Route routes[] = {
        {"EquipmentApplyBall", Kind::Changes, Follow<UseBalls>},
        {"EquipmentApplyPin", Kind::Changes, Follow<UsePins>},
        {"EquipmentLock", Kind::Changes, Follow<Lock>},
        {"EquipmentUpLevel", Kind::Changes, Follow<LevelUp>},
        {"EquipmentUpStage", Kind::Changes, Follow<Upgrade>},
        {"EquipmentResetAttr", Kind::Changes, Follow<ResetAttribute>},
        {"EquipmentAddPinDuration", Kind::Changes, Follow<BuyPinTime>},
        {"FragmentCompoundStage", Kind::Changes, Follow<Compound>},
    };
    return routes;
}

}
