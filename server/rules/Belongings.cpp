#include "server/rules/Belongings.h"

#include "common/rules/Limits.h"
#include "common/rules/OfferedExperience.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/rules/Clubs.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"
#include "server/rules/UsableTime.h"

namespace game::server {

int UsefulCopies(Visit& visit, const EquipmentData& ball) {
    if (ball.expBall) return std::numeric_limits<int>::max();
    const auto& owned = MyEquipment(visit).owned;
    const auto item = std::ranges::find(owned, ball.id, &EquipItem::id);
    return item == owned.end() ? 1 + LackingExperience(NewItem(ball), ball) : LackingExperience(*item, ball);
}

namespace {

RewardItem GiveEquipment(Visit& visit, const EquipmentData& row, int count) {
    if (row.equipType == EquipType::Pin) count = 1;
    auto& owned = MyEquipment(visit).owned;
    auto item = std::ranges::find(owned, row.id, &EquipItem::id);
    const bool isOwned = item != owned.end();
    if (!isOwned) {
        item = owned.insert(owned.end(), NewItem(row));
        item->exp = row.equipType == EquipType::Ball ? count - 1 : 0; // the others of the same ball
        Did(visit, visit.me, row.equipType == EquipType::Pin ? Deed::Pins : Deed::Ball);
    } else if (row.equipType == EquipType::Pin) {
        item->remainDuration = -1;
    } else if (UsefulCopies(visit, row) > 0) {
        item->exp += count;
    } else {
        const int coins = row.ballWorth * count;
        visit.Mine<Wallet>().coin += coins;
        return {.type = ERewardItemType::Coin, .itemId = row.id, .num = coins};
    }
    return {.type = ERewardItemType::Equip, .itemId = row.id, .num = count, .equipItem = *item};
}

RewardItem GiveFragment(Visit& visit, int id, int count) {
    auto& fragments = MyEquipment(visit).fragments;
    auto fragment = std::ranges::find(fragments, id, &FragmentSingleItem::id);
    if (fragment == fragments.end())
        fragment = fragments.insert(fragment, {.uuid = std::to_string(id), .id = id});
    fragment->exp += count;
    // The reward's own record says how many are new.
    return {.type = ERewardItemType::Fragment,
            .itemId = id,
            .num = count,
            .fragmentItem = FragmentSingleItem{fragment->uuid, id, count}};
}

RewardItem GiveMaterial(Visit& visit, int id, int count) {
    auto& materials = MyEquipment(visit).materials;
    auto material = std::ranges::find(materials, id, &MaterialItem::id);
    if (material == materials.end()) material = materials.insert(material, {.id = id});
    material->num += count;
    return {.type = ERewardItemType::Material, .itemId = id, .num = count};
}

template <class Row, class Fits> const Row* Draw(Visit& visit, Fits fits) {
    std::vector<const Row*> rows;
    for (const Row& row : visit.tables.GetAllData<Row>())
        if (fits(row)) rows.push_back(&row);
    return rows.empty() ? nullptr : rows[visit.store.random() % rows.size()];
}

// Rented pins run out, and an update's tables may lack a ball that somebody had added. Another one of the
// player's takes the place.
void ReplaceWhatIsGone(const Visit& visit, Equipment& equipment) {
    const auto replace = [&](std::string& inUse, EquipType type) {
        const auto fits = [&](const EquipItem& item) {
            const auto* row = visit.tables.Find<EquipmentData>(item.id);
            return row && row->equipType == type && !row->expBall;
        };
        const auto& owned = equipment.owned;
        const auto known = std::ranges::find(owned, inUse, &EquipItem::uuid);
        if (known != owned.end() && fits(*known)) return;
        const auto other = std::ranges::find_if(owned, [&](const EquipItem& item) {
            return item.remainDuration < 0 && !std::ranges::count(equipment.ballsInUse, item.uuid) &&
                   fits(item);
        });
        if (other != owned.end()) inUse = other->uuid;
    };
    for (std::string& ball : equipment.ballsInUse) replace(ball, EquipType::Ball);
    replace(equipment.pinInUse, EquipType::Pin);
}

}

void GiveFirstEquipment(Visit& visit) {
    const GlobalConfigData& config = visit.tables.Global();
    auto& equipment = MyEquipment(visit);
    for (const auto* ids : {&config.initBallId, &config.initPinId})
        for (int id : *ids) Give(visit, EItemType::Equip, id, 1);
    for (int id : config.initBallId)
        if (equipment.ballsInUse.size() < kBallsInUse) equipment.ballsInUse.push_back(std::to_string(id));
    if (!config.initPinId.empty()) equipment.pinInUse = std::to_string(config.initPinId.front());
}

EquipItem NewItem(const EquipmentData& row, std::int64_t duration) {
    return {.uuid = std::to_string(row.id),
            .id = row.id,
            .level = row.baseLevel,
            .remainDuration = duration,
            .quality = int(row.equipQuality),
            .volume = row.sizeShow,
            .weight = row.weightShow,
            .speed = row.speedShow,
            .aim = row.aim,
            .trail = row.trailShow};
}

struct LapsedPins { // come back if only the clock was ahead
    static constexpr const char* kTopic = "lapsed pins";
    std::vector<EquipItem> pins;
    FIELDS(pins)
};

Equipment& MyEquipment(Visit& visit) {
    Equipment& equipment = visit.Mine<Equipment>();
    const std::int64_t now = UsableTime(visit), passed = now - std::exchange(equipment.countedAt, now);
    auto& lapsed = visit.Mine<LapsedPins>().pins;
    std::vector<EquipItem> over;
    const auto runs = [passed](EquipItem& item) { return (item.remainDuration -= passed) > 0; };
    std::erase_if(equipment.owned, [&](EquipItem& item) {
        if (item.remainDuration < 0 || runs(item)) return false;
        over.push_back(item);
        return true;
    });
    std::erase_if(lapsed, [&](EquipItem& item) {
        const bool isBack = runs(item);
        if (isBack && !std::ranges::count(equipment.owned, item.id, &EquipItem::id))
            equipment.owned.push_back(item);
        return isBack;
    });
    std::ranges::move(over, std::back_inserter(lapsed));
    constexpr std::size_t kMost = 5;
    if (lapsed.size() > kMost) lapsed.erase(lapsed.begin(), lapsed.end() - kMost);
    ReplaceWhatIsGone(visit, equipment);
    return equipment;
}

PlayerInfo InfoOf(Visit& visit, PlayerId player) {
    const Profile& profile = visit.Of<Profile>(player);
    return {.name = profile.name,
            .userId = std::to_string(player),
            .facebookId = profile.facebookId,
            .facebookName = profile.facebookName,
            .nationId = profile.nationId,
            .eloScore = RatingOf(visit, player),
            .avatarId = profile.avatarId,
            .clubInfo = ClubInfoOf(visit, player)};
}

PlayerId FindPlayer(Visit& visit, const std::string& userId) {
    const auto id = engine::ParseNumber<PlayerId>(userId);
    return id ? visit.store.database.Number("SELECT id FROM player WHERE id = ?", {*id}).value_or(0) : 0;
}

EErrorCode Pay(Visit& visit, CurrencyType currency, std::int64_t price) {
    const bool isCash = currency == CurrencyType::Cash;
    std::int64_t& balance = isCash ? visit.Mine<Wallet>().cash : visit.Mine<Wallet>().coin;
    if (price < 0 || balance < price) return isCash ? EErrorCode::CashNotEnough : EErrorCode::CoinNotEnough;
    balance -= price;
    Did(visit, visit.me, isCash ? Deed::CashSpent : Deed::CoinSpent, price);
    return EErrorCode::None;
}

std::optional<RewardItem> LendPins(Visit& visit, int id, int hours) {
    const auto* row = visit.tables.Find<EquipmentData>(id);
    if (!row || row->equipType != EquipType::Pin) return {};
    auto& owned = MyEquipment(visit).owned;
    auto item = std::ranges::find(owned, id, &EquipItem::id);
    const bool isOwned = item != owned.end();
    if (!isOwned) item = owned.insert(item, NewItem(*row, 0));
    RewardItem lent{.type = ERewardItemType::Equip, .itemId = id, .num = 1, .equipItem = *item};
    if (item->remainDuration >= 0) {
        lent.equipItem->remainDuration = std::int64_t(hours) * 3600; // clients add it
        item->remainDuration += lent.equipItem->remainDuration;
    }
    if (!isOwned) Did(visit, visit.me, Deed::Pins);
    return lent;
}

const EquipmentData* DrawBall(Visit& visit, int quality) {
    return Draw<EquipmentData>(visit, [&](const EquipmentData& ball) {
        return ball.equipType == EquipType::Ball && !ball.isPackageBall && int(ball.equipQuality) == quality;
    });
}

std::optional<RewardItem> Give(Visit& visit, EItemType type, int id, int count) {
    switch (type) {
    case EItemType::Coin:
        visit.Mine<Wallet>().coin += count;
        return RewardItem{.type = ERewardItemType::Coin, .num = count};
    case EItemType::Cash:
        visit.Mine<Wallet>().cash += count;
        return RewardItem{.type = ERewardItemType::Cash, .num = count};
    case EItemType::Equip:
        if (auto* row = visit.tables.Find<EquipmentData>(id)) return GiveEquipment(visit, *row, count);
        break;
    case EItemType::Card:
        if (auto* row = DrawBall(visit, id)) return GiveEquipment(visit, *row, count);
        break;
    case EItemType::Material:
        if (visit.tables.Find<UpgradeMaterialData>(id)) return GiveMaterial(visit, id, count);
        break;
    case EItemType::Fragment:
        if (visit.tables.Find<FragmentData>(id)) return GiveFragment(visit, id, count);
        break;
    case EItemType::FragmentCard:
        if (auto* row = Draw<FragmentData>(visit, [&](const FragmentData& fragment) {
                return fragment.isCommon && int(fragment.equipQuality) == id;
            }))
            return GiveFragment(visit, row->id, count);
        break;
    }
    engine::LogError("There is no reward of type ", int(type), " with id ", id);
    return {};
}

void Give(Visit& visit, const Item& item, std::vector<RewardItem>& rewards) {
    const auto* row = item.type == EItemType::Equip ? visit.tables.Find<EquipmentData>(item.id) : nullptr;
    const bool isBall = row && row->equipType == EquipType::Ball;
    const int used = isBall ? std::min(item.num, UsefulCopies(visit, *row)) : item.num;
    for (const int num : {used, item.num - used})
        if (num != 0)
            if (auto reward = Give(visit, item.type, item.id, num)) rewards.push_back(*std::move(reward));
}

}
