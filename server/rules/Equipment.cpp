// What players do with their balls and pins: choose which to play with, lock, improve, make and buy them.
//
// A ball rises in two ways: experience and coins bring it to the next level and, at the top level, material
// and coins to the next class. Each step also adds the bonus points that are waiting in the ball
// (`curAttrValue`) to one of its attributes (`curAttr`). Of what comes in numbers, `exp` is how many there
// are: of experience balls after the first, and of shards.
//
// An error undoes all that its request has changed, also which balls were used up.
#include "common/records/AccountRecords.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/ShopRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/rules/ItemList.h"
#include "common/rules/OfferedExperience.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Rows.h"

#include <set>

namespace game::server {

namespace {

// Null if the caller has no such item, or it is of another type.
EquipItem* FindOwned(Visit& visit, const std::string& uuid, EquipType type) {
    EquipItem* item = FindBy(MyEquipment(visit).owned, uuid, &EquipItem::uuid);
    const auto* row = item ? visit.tables.Find<EquipmentData>(item->id) : nullptr;
    return row && row->equipType == type ? item : nullptr;
}

// Only for items that FindOwned has found: those have a row.
const EquipmentData& RowOfItem(const Visit& visit, const EquipItem& owned) {
    return RowOf<EquipmentData>(visit.tables, owned.id);
}

template <class Reply, class Item, class... Rest>
ServerMsg<Reply> WithBalance(Visit& visit, const Item& item, Rest... rest) {
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = Reply{item, wallet.coin, wallet.cash, std::move(rest)...}};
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
        if (!ball || RowOfItem(visit, *ball).expBall) return {EErrorCode::EquipNotFound};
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

// ---- improving a ball

// Null if the table has nothing for the ball's class.
const EquipmentUpgradeData* UpgradeOf(Visit& visit, const EquipItem& ball) {
    return FindBy(visit.tables.GetAllData<EquipmentUpgradeData>(), EquipQuality(ball.quality),
                  &EquipmentUpgradeData::quality);
}

int& PointsOf(EquipItem& ball, EquipAttribute attribute) {
    if (attribute == EquipAttribute::Weight) return ball.weight;
    if (attribute == EquipAttribute::Speed) return ball.speed;
    if (attribute == EquipAttribute::Aim) return ball.aim;
    return attribute == EquipAttribute::Trail ? ball.trail : ball.volume;
}
void TakeBonus(EquipItem& ball) {
    PointsOf(ball, ball.curAttr) += ball.curAttrValue;
    ball.curAttrValue = 0;
}

// The balls that are to be used up for another one. Nothing if one of them can't be: it isn't there, is
// locked, in use, named twice, or is the other one itself.
std::optional<std::vector<Fodder>> FindFodder(Visit& visit, const std::vector<std::string>& uuids,
                                              const EquipItem& into) {
    const std::set<std::string> different(uuids.begin(), uuids.end());
    if (different.size() != uuids.size()) return {};
    const std::vector<std::string>& inUse = MyEquipment(visit).ballsInUse;
    std::vector<Fodder> fodder;
    for (const std::string& uuid : uuids) {
        const EquipItem* ball = FindOwned(visit, uuid, EquipType::Ball);
        if (!ball || ball->locked || uuid == into.uuid || std::ranges::count(inUse, uuid)) return {};
        fodder.push_back({*ball, &RowOfItem(visit, *ball), UpgradeOf(visit, *ball)});
    }
    return fodder;
}

struct Used {
    int experience = 0;            // that they give
    std::vector<std::string> gone; // the balls that were taken away
    std::vector<EquipItem> left;   // experience balls, of which only some were needed
};
Used TakeFodder(Visit& visit, std::vector<Fodder> fodder, int lackingExperience) {
    Used used{.experience = UseUp(fodder, lackingExperience)};
    std::vector<EquipItem>& owned = MyEquipment(visit).owned;
    for (const Fodder& each : fodder) {
        // It is there: FindFodder has found it, and none is named twice.
        const auto ball = std::ranges::find(owned, each.ball.uuid, &EquipItem::uuid);
        if (each.left == 0) {
            used.gone.push_back(each.ball.uuid);
            owned.erase(ball);
        } else {
            ball->exp = each.left - 1; // which counts those after the first
            used.left.push_back(*ball);
        }
    }
    return used;
}

// Gives a ball the experience of others and, if that suffices, its next level.
ServerMsg<EquipLevelupResponse> LevelUp(Visit& visit, const EquipLevelupRequest& request) {
    const EquipItem* found = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!found) return {EErrorCode::EquipNotFound};
    const EquipItem before = *found;
    auto fodder = FindFodder(visit, request.materialEquipList, before);
    if (!fodder) return {EErrorCode::EquipNotFound};
    const EquipmentData& row = RowOfItem(visit, before);
    const auto step = NextLevel(row, before.level);
    if (!step) return {EErrorCode::EquipMaxLevel};
    Used used = TakeFodder(visit, std::move(*fodder), LackingExperience(before, row));
    // That may have moved the ball, but hasn't taken it away: it is no fodder for itself.
    EquipItem& ball = *FindOwned(visit, request.equipUuid, EquipType::Ball);
    ball.exp += used.experience;
    if (ball.exp >= step->exp) {
        if (auto missing = Pay(visit, CurrencyType::Coin, step->coin); missing != EErrorCode::None)
            return {missing};
        ball.exp -= step->exp;
        ball.level++;
        TakeBonus(ball);
        Did(visit, visit.me, Deed::LevelUp);
    } else if (request.materialEquipList.empty()) {
        return {EErrorCode::LackUpgradeMaterial};
    }
    auto reply = WithBalance<EquipLevelupResponse>(visit, ball);
    reply.data->usedEquipList = std::move(used.gone);
    reply.data->leftEquipList = std::move(used.left);
    return reply;
}

// A ball at its top level gets the next class, and keeps the level.
ServerMsg<EquipUpgradeResponse> Upgrade(Visit& visit, const EquipUpgradeRquest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const EquipmentData& row = RowOfItem(visit, *ball);
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    if (!upgrade || ball->quality >= int(row.upgradeQuality)) return {EErrorCode::EquipMaxGrade};
    if (NextLevel(row, ball->level)) return {EErrorCode::EquipLevelNotMax};
    auto& materials = MyEquipment(visit).materials;
    MaterialItem* material = FindBy(materials, upgrade->materialId, &MaterialItem::id);
    if (!material || material->num < upgrade->materialNeed) return {EErrorCode::LackUpgradeMaterial};
    if (auto missing = Pay(visit, CurrencyType::Coin, upgrade->upgradeCoin); missing != EErrorCode::None)
        return {missing};
    material->num -= upgrade->materialNeed;
    ball->quality++;
    TakeBonus(*ball);
    return WithBalance<EquipUpgradeResponse>(visit, *ball, materials);
}

// Draws for which attribute the bonus of the ball's next step is, and how many points it has.
void DrawBonus(Visit& visit, EquipItem& ball, const EquipmentUpgradeData& upgrade) {
    // All but Aim, which is the same for all balls of a class.
    std::vector<EquipAttribute> attributes{EquipAttribute::Volume, EquipAttribute::Weight,
                                           EquipAttribute::Speed, EquipAttribute::Trail};
    if (ball.curAttrValue > 0) std::erase(attributes, ball.curAttr); // the player pays for another one
    ball.curAttr = attributes[visit.store.random() % attributes.size()];
    const int levels = int(upgrade.attrAdd.size()); // an entry for each, from level 1 on
    ball.curAttrValue = upgrade.attrAdd[std::size_t(std::clamp(ball.level, 1, levels)) - 1];
}

// The first time is free, and finishes the guide that leads there.
ServerMsg<ResetEquipAttrResponse> ResetAttribute(Visit& visit, const ResetEquipAttrRequest& request) {
    EquipItem* ball = FindOwned(visit, request.equipUuid, EquipType::Ball);
    if (!ball) return {EErrorCode::EquipNotFound};
    const EquipmentUpgradeData* upgrade = UpgradeOf(visit, *ball);
    const EquipmentData& row = RowOfItem(visit, *ball);
    const bool canRise = NextLevel(row, ball->level) || ball->quality < int(row.upgradeQuality);
    if (!canRise || !upgrade || upgrade->attrAdd.empty()) return {EErrorCode::EquipMaxGrade};
    Profile& profile = visit.Mine<Profile>();
    const bool isFree = !HasFinished(profile, ETutorialType::EquipLevelup);
    const int price = isFree ? 0 : visit.tables.Global().resetAttrCost;
    if (auto missing = Pay(visit, CurrencyType::Cash, price); missing != EErrorCode::None) return {missing};
    if (isFree) profile.tutorials.push_back(int(ETutorialType::EquipLevelup));
    DrawBonus(visit, *ball, *upgrade);
    return WithBalance<ResetEquipAttrResponse>(visit, *ball);
}

// ---- buying and making

// Pins can be had for a time. Their row offers several, each with its price.
ServerMsg<BuyPinDurationResponse> BuyPinTime(Visit& visit, const BuyPinDurationRequest& request) {
    const auto* row = visit.tables.Find<EquipmentData>(request.pinId);
    const auto offer = std::size_t(request.buyDurationIndex);
    if (!row || row->equipType != EquipType::Pin || offer >= row->duration.size() ||
        offer >= row->cost.size() || offer >= row->costType.size())
        return {EErrorCode::ProductNotFound};
    const auto& owned = MyEquipment(visit).owned;
    const EquipItem* pins = FindBy(owned, row->id, &EquipItem::id);
    const bool areTheirsForGood = pins && pins->remainDuration < 0;
    if (areTheirsForGood) return {EErrorCode::ProductNotFound};
    const auto missing = Pay(visit, CurrencyOf(row->costType[offer]), row->cost[offer]);
    if (missing != EErrorCode::None) return {missing};
    LendPins(visit, row->id, row->duration[offer]);
    pins = FindBy(owned, row->id, &EquipItem::id); // now they are there; the game is told all of their time
    return WithBalance<BuyPinDurationResponse>(visit, *pins);
}

ServerMsg<BuyShopMaterialResponse> BuyMaterial(Visit& visit, const BuyShopMaterialRequest& request) {
    const auto* row = visit.tables.Find<ShopData>(request.shopConfigId);
    if (!row || row->shopItemType != ShopItemType::Material || row->costType == CostType::CP ||
        request.num < 1)
        return {EErrorCode::ProductNotFound};
    const auto missing = Pay(visit, CurrencyOf(row->costType), std::int64_t(row->cost) * request.num);
    if (missing != EErrorCode::None) return {missing};
    const auto material = Give(visit, EItemType::Material, row->itemId, request.num);
    if (!material) return {EErrorCode::ServerInnerError};
    return WithBalance<BuyShopMaterialResponse>(visit, material);
}

// Makes as many balls as there are shards for.
ServerMsg<FragmentCompoundResponse> Compound(Visit& visit, const FragmentCompoundRquest& request) {
    auto& fragments = MyEquipment(visit).fragments;
    FragmentSingleItem* fragment = FindBy(fragments, request.fragmentUuid, &FragmentSingleItem::uuid);
    const auto* row = fragment ? visit.tables.Find<FragmentData>(fragment->id) : nullptr;
    const int count = row && row->compoundNum > 0 ? fragment->exp / row->compoundNum : 0;
    if (count < 1) return {EErrorCode::FragmentNotEnough};
    std::vector<Item> balls;
    for (int i = 0; i < count; i++) {
        const auto* ball = row->isCommon ? DrawBall(visit, row->equipmentId) // here it is a class
                                         : visit.tables.Find<EquipmentData>(row->equipmentId);
        if (!ball) return {EErrorCode::ServerInnerError};
        AddTo(balls, {ball->id, EItemType::Equip, 1});
    }
    const int usedShards = count * row->compoundNum;
    fragment->exp -= usedShards;
    // The reply tells the change, not how many are left.
    FragmentCompoundResponse reply{.fragment = FragmentSingleItem{fragment->uuid, row->id, -usedShards}};
    for (const Item& ball : balls) Give(visit, ball, reply.balls);
    return {.data = std::move(reply)};
}

}

static constexpr Route kEquipmentRoutes[] = {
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
Routes EquipmentRoutes() { return kEquipmentRoutes; }

}
