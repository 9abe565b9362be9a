// A player's balls and pins: taken along, bettered, made of shards, and bought for a time.
#include "common/records/AccountRecords.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/ShopRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/rules/ItemList.h"
#include "common/rules/OfferedExperience.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"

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
    for (const std::string& uuid : request.equipUuid) {
        const EquipItem* ball = FindOwned(visit, uuid, EquipType::Ball);
        if (!ball || visit.tables.Find<EquipmentData>(ball->id)->expBall) return {EErrorCode::EquipNotFound};
    }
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

const EquipmentUpgradeData* UpgradeOf(Visit& visit, const EquipItem& ball) {
    const auto& rows = visit.tables.GetAllData<EquipmentUpgradeData>();
    const auto row = std::ranges::find(rows, EquipQuality(ball.quality), &EquipmentUpgradeData::quality);
    return row == rows.end() ? nullptr : &*row;
}

// What a step up gives besides: the points that were promised to one of the ball's attributes.
void TakeBonus(EquipItem& ball) {
    int* const attributes[] = {&ball.volume, &ball.weight, &ball.speed, &ball.aim, &ball.trail};
    *attributes[std::size_t(ball.curAttr)] += std::exchange(ball.curAttrValue, 0);
}

struct Used {
    int experience = 0;
    std::vector<std::string> gone;
    std::vector<EquipItem> left; // experience balls
};
// Takes the balls away. None when one of them can't be spared; then nothing must be kept.
std::optional<Used> UseUp(Visit& visit, const std::vector<std::string>& uuids, const EquipItem& into) {
    Equipment& equipment = MyEquipment(visit);
    if (std::set(uuids.begin(), uuids.end()).size() != uuids.size()) return {};
    std::vector<Fodder> fodder;
    for (const std::string& uuid : uuids) {
        const EquipItem* ball = FindOwned(visit, uuid, EquipType::Ball);
        if (!ball || ball->locked || uuid == into.uuid || std::ranges::count(equipment.ballsInUse, uuid))
            return {};
        fodder.push_back({*ball, visit.tables.Find<EquipmentData>(ball->id), UpgradeOf(visit, *ball)});
    }
    const int lacking = LackingExperience(into, *visit.tables.Find<EquipmentData>(into.id));
    Used used{.experience = game::UseUp(fodder, lacking)};
    for (const Fodder& each : fodder) {
        const auto ball = std::ranges::find(equipment.owned, each.ball.uuid, &EquipItem::uuid);
        if (each.left == 0) {
            used.gone.push_back(each.ball.uuid);
            equipment.owned.erase(ball);
        } else {
            ball->exp = each.left - 1;
            used.left.push_back(*ball);
        }
    }
    return used;
}

ServerMsg<EquipLevelupResponse> LevelUp(Visit& visit, const EquipLevelupRequest& request) {
    const EquipItem* into = FindOwned(visit, request.equipUuid, EquipType::Ball);
    std::optional<Used> used;
    if (into) used = UseUp(visit, request.materialEquipList, EquipItem(*into));
    if (!used) return {EErrorCode::EquipNotFound};
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball); // it may have moved
    const auto step = NextLevel(*visit.tables.Find<EquipmentData>(ball->id), ball->level);
    if (!step) return {EErrorCode::EquipMaxLevel};
    ball->exp += used->experience;
    if (ball->exp >= step->exp) {
        if (auto missing = Pay(visit, CurrencyType::Coin, step->coin); missing != EErrorCode::None)
            return {missing};
        ball->exp -= step->exp;
        ball->level++;
        TakeBonus(*ball);
        Did(visit, visit.me, Deed::LevelUp);
    } else if (request.materialEquipList.empty()) {
        return {EErrorCode::LackUpgradeMaterial};
    }
    auto reply = WithBalance<EquipLevelupResponse>(visit, *ball);
    reply.data->usedEquipList = std::move(used->gone);
    reply.data->leftEquipList = std::move(used->left);
    return reply;
}

// The ball gets a better class and keeps its level.
ServerMsg<EquipUpgradeResponse> Upgrade(Visit& visit, const EquipUpgradeRquest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const auto& row = *visit.tables.Find<EquipmentData>(ball->id);
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    if (!upgrade || ball->quality >= int(row.upgradeQuality)) return {EErrorCode::EquipMaxGrade};
    if (NextLevel(row, ball->level)) return {EErrorCode::EquipLevelNotMax};
    auto& materials = MyEquipment(visit).materials;
    const auto material = std::ranges::find(materials, upgrade->materialId, &MaterialItem::id);
    if (material == materials.end() || material->num < upgrade->materialNeed)
        return {EErrorCode::LackUpgradeMaterial};
    if (auto missing = Pay(visit, CurrencyType::Coin, upgrade->upgradeCoin); missing != EErrorCode::None)
        return {missing};
    material->num -= upgrade->materialNeed;
    ball->quality++;
    TakeBonus(*ball);
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = EquipUpgradeResponse{*ball, wallet.coin, wallet.cash, materials}};
}

// The next step up gives more to one attribute. The first time is free, and the guide to it is over.
ServerMsg<ResetEquipAttrResponse> ResetAttribute(Visit& visit, const ResetEquipAttrRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    const auto& row = *visit.tables.Find<EquipmentData>(ball->id);
    const bool canRise = NextLevel(row, ball->level) || ball->quality < int(row.upgradeQuality);
    if (!canRise || !upgrade || upgrade->attrAdd.empty()) return {EErrorCode::EquipMaxGrade};
    auto& tutorials = visit.Mine<Profile>().tutorials;
    const bool isFree = !HasFinished(visit.Mine<Profile>(), ETutorialType::EquipLevelup);
    const int price = isFree ? 0 : visit.tables.Global().resetAttrCost;
    if (auto missing = Pay(visit, CurrencyType::Cash, price); missing != EErrorCode::None) return {missing};
    if (isFree) tutorials.push_back(int(ETutorialType::EquipLevelup));
    // Precision is the same for all balls of a class.
    std::vector<EquipAttribute> attributes{EquipAttribute::Volume, EquipAttribute::Weight,
                                           EquipAttribute::Speed, EquipAttribute::Trail};
    if (ball->curAttrValue > 0) std::erase(attributes, ball->curAttr); // another one is paid for
    ball->curAttr = attributes[visit.store.random() % attributes.size()];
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
    const auto& owned = MyEquipment(visit).owned;
    const auto pin = std::ranges::find(owned, row->id, &EquipItem::id);
    if (pin != owned.end() && pin->remainDuration < 0)
        return {EErrorCode::ProductNotFound}; // theirs for good
    const bool isCash = row->costType[offer] == CostType::Cash;
    const auto missing = Pay(visit, isCash ? CurrencyType::Cash : CurrencyType::Coin, row->cost[offer]);
    if (missing != EErrorCode::None) return {missing};
    LendPins(visit, row->id, row->duration[offer]);
    // With all of its time: it takes the place of what the client has.
    return WithBalance<BuyPinDurationResponse>(visit, *std::ranges::find(owned, row->id, &EquipItem::id));
}

ServerMsg<BuyShopMaterialResponse> BuyMaterial(Visit& visit, const BuyShopMaterialRequest& request) {
    const auto* row = visit.tables.Find<ShopData>(request.shopConfigId);
    if (!row || row->shopItemType != ShopItemType::Material || row->costType == CostType::CP ||
        request.num < 1)
        return {EErrorCode::ProductNotFound};
    const auto currency = row->costType == CostType::Cash ? CurrencyType::Cash : CurrencyType::Coin;
    const auto missing = Pay(visit, currency, std::int64_t(row->cost) * request.num);
    if (missing != EErrorCode::None) return {missing};
    const auto material = Give(visit, EItemType::Material, row->itemId, request.num);
    if (!material) return {EErrorCode::ServerInnerError};
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = BuyShopMaterialResponse{material, wallet.coin, wallet.cash}};
}

// As many balls as the shards make.
ServerMsg<FragmentCompoundResponse> Compound(Visit& visit, const FragmentCompoundRquest& request) {
    auto& fragments = MyEquipment(visit).fragments;
    const auto fragment = std::ranges::find(fragments, request.fragmentUuid, &FragmentSingleItem::uuid);
    const auto* row = fragment == fragments.end() ? nullptr : visit.tables.Find<FragmentData>(fragment->id);
    const int count = row && row->compoundNum > 0 ? fragment->exp / row->compoundNum : 0;
    if (count < 1) return {EErrorCode::FragmentNotEnough};
    std::vector<Item> balls;
    for (int i = 0; i < count; i++) {
        const auto* ball = row->isCommon ? DrawBall(visit, row->equipmentId)
                                         : visit.tables.Find<EquipmentData>(row->equipmentId);
        if (!ball) return {EErrorCode::ServerInnerError};
        AddTo(balls, {ball->id, EItemType::Equip, 1});
    }
    FragmentCompoundResponse reply{
        .fragment = FragmentSingleItem{fragment->uuid, row->id, -count * row->compoundNum}};
    fragment->exp += reply.fragment->exp;
    for (const Item& ball : balls) Give(visit, ball, reply.balls);
    return {.data = std::move(reply)};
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
        {"ShopBuyMaterial", Kind::Changes, Follow<BuyMaterial>},
    };
    return routes;
}

}
