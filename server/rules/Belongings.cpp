/*
 * Counts down rented pins, keeps the line-up playable, takes payments and turns rewards into
 * changes of the player's records. The functions that give balls, pins, shards or materials reach
 * them through MyEquipment, which first counts the rentals and then fills places whose item is
 * gone. Give chooses a helper by item type; its version for an Item first splits equal balls by
 * UsefulCopies, because GiveBall treats its whole count alike. Payments and new equipment are also
 * reported through Did. LineUpOf reads a stored record as it is, without counting.
 */
#include "server/rules/Belongings.h"

#include "common/rules/Limits.h"
#include "common/rules/OfferedExperience.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/rules/Clubs.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/Rows.h"
#include "server/rules/UsableTime.h"

namespace game::server {

// ---- equipment

namespace {

// Rented pins that have run out. They come back if they only did because the clock was ahead.
struct LapsedPins {
    static constexpr const char* kTopic = "lapsed pins";
    // Those that ran out last are at the end. Here a negative remainDuration tells how long ago
    // the time ran out, whereas in Equipment::owned it means that the item isn't rented.
    std::vector<EquipItem> pins;
    FIELDS(pins)
};

// Takes the time that has passed since the last count from all rented pins.
void CountRentals(Visit& visit, Equipment& equipment) {
    constexpr std::size_t kMostLapsed = 5;
    const std::int64_t now = UsableTime(visit);
    // Example: pins with 100 s left were counted at 1000. A clock at 1500 takes 500 and they lapse
    // with -400. Back at 1050, passed is -450 and they return with 50 s, just what they should
    // have left.
    const std::int64_t passed = now - equipment.countedAt; // below 0 when the clock was ahead
    equipment.countedAt = now;
    std::vector<EquipItem> over;
    std::erase_if(equipment.owned, [&](EquipItem& item) {
        const bool isForGood = item.remainDuration < 0;
        if (isForGood) return false;
        item.remainDuration -= passed;
        if (item.remainDuration > 0) return false;
        over.push_back(item);
        return true;
    });
    std::vector<EquipItem>& lapsed = visit.Mine<LapsedPins>().pins;
    std::erase_if(lapsed, [&](EquipItem& item) {
        item.remainDuration -= passed;
        const bool isBack = item.remainDuration > 0;
        // If the player has got the same pins again meanwhile, the returning ones are dropped,
        // because owned holds one item of each id.
        if (isBack && !std::ranges::count(equipment.owned, item.id, &EquipItem::id))
            equipment.owned.push_back(item);
        return isBack;
    });
    // Added only after the loop above, which would otherwise take the passed time from them a
    // second time.
    std::ranges::move(over, std::back_inserter(lapsed));
    // Drops from the front, so the ones that lapsed first go: of 7, the first 2.
    if (lapsed.size() > kMostLapsed) lapsed.erase(lapsed.begin(), lapsed.end() - kMostLapsed);
}

// False also for an item whose row is no longer in the tables, and for experience balls, which can
// be owned but not played with.
bool CanPlayWith(const Visit& visit, const EquipItem& item, EquipType type) {
    const auto* row = visit.tables.Find<EquipmentData>(item.id);
    return row && row->equipType == type && !row->expBall;
}

// `inUse` names the ball or pins at one place of the player's line-up. If these are gone, another item takes
// the place: rented pins run out, and an update's tables may lack a ball that somebody had added.
void ReplaceIfGone(const Visit& visit, const Equipment& equipment, std::string& inUse, EquipType type) {
    const EquipItem* known = FindBy(equipment.owned, inUse, &EquipItem::uuid);
    if (known && CanPlayWith(visit, *known, type)) return;
    // Rented items are passed over, so a substitute can't run out. Balls already in the line-up
    // are too, so one ball doesn't fill two places.
    const auto other = std::ranges::find_if(equipment.owned, [&](const EquipItem& item) {
        return item.remainDuration < 0 && !std::ranges::count(equipment.ballsInUse, item.uuid) &&
               CanPlayWith(visit, item, type);
    });
    // Without a substitute the old name stays. LineUpOf leaves out names that match nothing owned.
    if (other != equipment.owned.end()) inUse = other->uuid;
}

}

Equipment& MyEquipment(Visit& visit) {
    Equipment& equipment = visit.Mine<Equipment>();
    // Must come before the replacing, so that pins which run out now are already gone when their
    // place is checked.
    CountRentals(visit, equipment);
    for (std::string& ball : equipment.ballsInUse) ReplaceIfGone(visit, equipment, ball, EquipType::Ball);
    ReplaceIfGone(visit, equipment, equipment.pinInUse, EquipType::Pin);
    return equipment;
}

void GiveFirstEquipment(Visit& visit) {
    const GlobalConfigData& config = visit.tables.Global();
    auto& equipment = MyEquipment(visit);
    for (const auto* ids : {&config.initBallId, &config.initPinId})
        for (int id : *ids) Give(visit, EItemType::Equip, id, 1);
    // The items have to be given first. Their names can be written from the ids because NewItem
    // uses the row id as uuid. Starting balls beyond kBallsInUse are owned but not in the line-up.
    for (int id : config.initBallId)
        if (equipment.ballsInUse.size() < kBallsInUse) equipment.ballsInUse.push_back(std::to_string(id));
    if (!config.initPinId.empty()) equipment.pinInUse = std::to_string(config.initPinId.front());
}

EquipItem NewItem(const EquipmentData& row, std::int64_t rentedSeconds) {
    // The uuid is just the row id, so it is unique only within one player's equipment, and only
    // while that holds one item of each id.
    return {.uuid = std::to_string(row.id),
            .id = row.id,
            .level = row.baseLevel,
            .remainDuration = rentedSeconds,
            .quality = int(row.equipQuality),
            .volume = row.sizeShow,
            .weight = row.weightShow,
            .speed = row.speedShow,
            .aim = row.aim,
            .trail = row.trailShow};
}

// A player has each ball once. Every further one is a point of experience, as long as the ball lacks some.
int UsefulCopies(Visit& visit, const EquipmentData& ball) {
    if (ball.expBall) return std::numeric_limits<int>::max();
    const EquipItem* item = FindBy(MyEquipment(visit).owned, ball.id, &EquipItem::id);
    // For a ball not yet owned, the first copy is the ball itself: if a new one lacks 7 points, 8
    // copies are useful.
    return item ? LackingExperience(*item, ball) : 1 + LackingExperience(NewItem(ball), ball);
}

// ---- players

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

LineUp LineUpOf(Visit& visit, PlayerId player) {
    // Reads the record directly, since MyEquipment would count and change the visiting player's
    // own. The result can have fewer balls than places, and no pins.
    const Equipment& equipment = visit.Of<Equipment>(player);
    LineUp lineUp;
    for (const std::string& uuid : equipment.ballsInUse)
        if (const auto* ball = FindBy(equipment.owned, uuid, &EquipItem::uuid)) lineUp.balls.push_back(*ball);
    if (const auto* pins = FindBy(equipment.owned, equipment.pinInUse, &EquipItem::uuid)) lineUp.pins = *pins;
    return lineUp;
}

PlayerId FindPlayer(Visit& visit, const std::string& userId) {
    const auto id = engine::ParseNumber<PlayerId>(userId);
    // Text that isn't a number gives 0 without a query. A number counts only if the database has a
    // player with it.
    return id ? visit.store.database.Number("SELECT id FROM player WHERE id = ?", {*id}).value_or(0) : 0;
}

// ---- paying

EErrorCode Pay(Visit& visit, CurrencyType currency, std::int64_t price) {
    const bool isCash = currency == CurrencyType::Cash;
    std::int64_t& balance = isCash ? visit.Mine<Wallet>().cash : visit.Mine<Wallet>().coin;
    // A negative price is refused, as subtracting it would add money. A price equal to the balance
    // is accepted and leaves 0.
    if (price < 0 || balance < price) return isCash ? EErrorCode::CashNotEnough : EErrorCode::CoinNotEnough;
    balance -= price;
    Did(visit, visit.me, isCash ? Deed::CashSpent : Deed::CoinSpent, price);
    return EErrorCode::None;
}

// ---- giving

namespace {

RewardItem AddEquipment(Visit& visit, const EquipItem& item, Deed deed, int count) {
    // MyEquipment counts the rentals up to now before the item is added, so a new rental isn't
    // charged for time before it began.
    MyEquipment(visit).owned.push_back(item);
    Did(visit, visit.me, deed);
    return {.type = ERewardItemType::Equip, .itemId = item.id, .num = count, .equipItem = item};
}

RewardItem GiveBall(Visit& visit, const EquipmentData& row, int count) {
    EquipItem* ball = FindBy(MyEquipment(visit).owned, row.id, &EquipItem::id);
    if (!ball) {
        EquipItem first = NewItem(row);
        // Of 4 copies, one becomes the ball and 3 its experience, while the reward still says 4.
        first.exp = count - 1; // see UsefulCopies
        return AddEquipment(visit, first, Deed::Ball, count);
    }
    // The whole count becomes experience if even one copy is useful, so a caller with several has
    // to split them first. The call runs MyEquipment again, but `ball` stays valid because a
    // second count in the same visit changes nothing.
    if (UsefulCopies(visit, row) > 0) {
        ball->exp += count;
        return {.type = ERewardItemType::Equip, .itemId = row.id, .num = count, .equipItem = *ball};
    }
    const int coins = row.ballWorth * count;
    visit.Mine<Wallet>().coin += coins;
    // The type is Coin and num the amount, but itemId still names the ball that the coins replace.
    return {.type = ERewardItemType::Coin, .itemId = row.id, .num = coins};
}

RewardItem GivePins(Visit& visit, const EquipmentData& row) {
    EquipItem* pins = FindBy(MyEquipment(visit).owned, row.id, &EquipItem::id);
    if (!pins) return AddEquipment(visit, NewItem(row), Deed::Pins, 1);
    // Any negative value means for good, so CountRentals no longer touches them.
    pins->remainDuration = -1; // they may have been rented
    return {.type = ERewardItemType::Equip, .itemId = row.id, .num = 1, .equipItem = *pins};
}

RewardItem GiveFragment(Visit& visit, int id, int count) {
    auto& fragments = MyEquipment(visit).fragments;
    auto fragment = std::ranges::find(fragments, id, &FragmentSingleItem::id);
    // insert may move the whole vector, so the iterator it returns has to replace the old one.
    if (fragment == fragments.end())
        fragment = fragments.insert(fragment, {.uuid = std::to_string(id), .id = id});
    fragment->exp += count;
    // The reward tells how many are new, not how many there are now.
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

const FragmentData* DrawCommonShards(Visit& visit, int quality) {
    return DrawRow<FragmentData>(visit, [&](const FragmentData& fragment) {
        return fragment.isCommon && int(fragment.equipQuality) == quality;
    });
}

}

const EquipmentData* DrawBall(Visit& visit, int quality) {
    return DrawRow<EquipmentData>(visit, [&](const EquipmentData& ball) {
        // Package balls are never drawn at random; they can still be given by their id.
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
        if (auto* row = visit.tables.Find<EquipmentData>(id))
            return row->equipType == EquipType::Pin ? GivePins(visit, *row) : GiveBall(visit, *row, count);
        break;
    case EItemType::Card:
        // Draws once for the whole count: a count of 3 gives three copies of one ball, not three
        // draws.
        if (auto* row = DrawBall(visit, id)) return GiveBall(visit, *row, count);
        break;
    case EItemType::Material:
        if (visit.tables.Find<UpgradeMaterialData>(id)) return GiveMaterial(visit, id, count);
        break;
    case EItemType::Fragment:
        if (visit.tables.Find<FragmentData>(id)) return GiveFragment(visit, id, count);
        break;
    case EItemType::FragmentCard:
        if (auto* row = DrawCommonShards(visit, id)) return GiveFragment(visit, row->id, count);
        break;
    }
    // Reached when a row is missing or a draw finds none. Nothing has been given by then, and the
    // caller gets an empty result.
    engine::LogError("There is no reward of type ", int(type), " with id ", id);
    return {};
}

void Give(Visit& visit, const Item& item, std::vector<RewardItem>& rewards) {
    const auto* row = item.type == EItemType::Equip ? visit.tables.Find<EquipmentData>(item.id) : nullptr;
    const bool isBall = row && row->equipType == EquipType::Ball;
    const int useful = isBall ? std::min(item.num, UsefulCopies(visit, *row)) : item.num;
    // The useful part must go first. If a ball lacks 2 points and 5 come, the first call adds 2
    // experience; then UsefulCopies is 0 and the second call turns the other 3 into coins. A part
    // of 0 is skipped, so it makes no entry.
    for (const int num : {useful, item.num - useful})
        if (num != 0)
            if (auto reward = Give(visit, item.type, item.id, num)) rewards.push_back(*std::move(reward));
}

std::optional<RewardItem> LendPins(Visit& visit, int id, int hours) {
    const auto* row = visit.tables.Find<EquipmentData>(id);
    if (!row || row->equipType != EquipType::Pin) return {};
    const std::int64_t added = std::int64_t(hours) * 3600;
    EquipItem* pins = FindBy(MyEquipment(visit).owned, id, &EquipItem::id);
    if (!pins) return AddEquipment(visit, NewItem(*row, added), Deed::Pins, 1);
    // Copied before the change below. For pins owned for good, the reward therefore shows them as
    // they are.
    RewardItem lent{.type = ERewardItemType::Equip, .itemId = id, .num = 1, .equipItem = *pins};
    const bool areForGood = pins->remainDuration < 0;
    // Adding time to pins owned for good would turn their -1 into a positive rest and make them
    // run out.
    if (!areForGood) {
        pins->remainDuration += added;
        // With 3600 s left and 2 hours lent, the record holds 10800 but the reward says 7200.
        lent.equipItem->remainDuration = added; // games add it to what they know of
    }
    return lent;
}

}
