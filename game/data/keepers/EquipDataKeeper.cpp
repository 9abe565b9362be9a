#include "game/data/keepers/EquipDataKeeper.h"

#include "common/records/ServerLine.h"
#include "common/rules/Limits.h"
#include "common/tables/ShopTables.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/Sync.h"
#include "game/data/managers/PerttyManager.h"

namespace game {

namespace {

bool IsForGood(const EquipItem& pin) { return pin.remainDuration < 0; }

const std::vector<EquipmentData>& Rows() { return Tables().GetAllData<EquipmentData>(); }

bool IsPinForSubscribers(int id) {
    const auto* subscription = FindRow<SubscriptionData>(0);
    return subscription && id == subscription->freeSPin;
}

}

// ---- what the server tells

void EquipDataKeeper::UpdateEquipmentInfo(std::vector<std::string> ballUuids, std::string pinUuid) {
    loadout = std::move(ballUuids);
    pinInUse = std::move(pinUuid);
}

void EquipDataKeeper::UpdateEquipmentList(const std::vector<EquipItem>& equipList) {
    if (equipList.empty()) return; // then the reply lacks it, since everybody owns something
    balls.clear();
    pins.clear();
    pinTimes.clear();
    for (const EquipItem& item : equipList) AddOwned(item);
    RefreshBall();
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
}

void EquipDataKeeper::AddOwned(const EquipItem& item) {
    const EquipmentData* config = FindRow<EquipmentData>(item.id);
    if (!config) return GameLog::LogError("Equipment data is not exist id: " + std::to_string(item.id));
    if (config->equipType == EquipType::Ball) balls.push_back(item);
    if (config->equipType == EquipType::Pin) AddOrReplacePin(item);
}

// Nobody has the same pins twice.
void EquipDataKeeper::AddOrReplacePin(const EquipItem& item) {
    if (EquipItem* owned = FindBy(pins, item.id, &EquipItem::id)) {
        pinTimes.erase(owned->uuid);
        *owned = item;
    } else {
        pins.push_back(item);
    }
    if (!IsForGood(item)) pinTimes[item.uuid] = Countdown(double(item.remainDuration));
}

void EquipDataKeeper::UpdateItem(const std::optional<EquipItem>& item) {
    if (!item) return;
    EquipItem* ball = FindBy(balls, item->uuid, &EquipItem::uuid);
    if (ball && ball->id == item->id) { // its id never changes
        *ball = *item;
        return RefreshBall();
    }
    const bool arePinsOwned = IsPinOwned(item->id);
    AddOwned(*item);
    if (!arePinsOwned) AddNewEquipment(item->uuid);
}

void EquipDataKeeper::RemoveBalls(const std::vector<std::string>& uuids) {
    for (const std::string& uuid : uuids) {
        std::erase_if(balls, [&](const EquipItem& ball) { return ball.uuid == uuid; });
        newEquipment.erase(uuid);
    }
}

void EquipDataKeeper::LockItem(const std::string& uuid, bool locked) {
    for (auto* items : {&balls, &pins})
        if (EquipItem* item = FindBy(*items, uuid, &EquipItem::uuid)) item->locked = locked;
    RefreshBall();
}

void EquipDataKeeper::SetEquipBallUuid(std::vector<std::string> uuids) {
    if (uuids.empty()) return;
    loadout = std::move(uuids);
    for (const std::string& uuid : loadout) MarkEquipViewed(uuid);
    RefreshBall();
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
}

void EquipDataKeeper::SetEquipPinUuid(const std::string& uuid) {
    if (uuid.empty()) return;
    pinInUse = uuid;
    MarkEquipViewed(uuid);
}

void EquipDataKeeper::GetEquipment(const RewardItem& reward) {
    if (reward.type != ERewardItemType::Equip) return;
    if (!reward.equipItem) return GameLog::LogError("null equipItem");
    const EquipItem& item = *reward.equipItem;
    const EquipmentData* config = FindRow<EquipmentData>(item.id);
    if (!config) {
        GameLog::LogError("Error equipment id " + std::to_string(reward.itemId));
    } else if (config->equipType == EquipType::Pin) {
        UpdatePinDuration();
        GetNewPin(item);
    } else if (EquipItem* ball = FindBy(balls, item.id, &EquipItem::id)) {
        if (reward.isChange) { // the reward tells how the ball is now
            ball->level = item.level;
            ball->exp = reward.num;
        } else { // another ball of the same kind is experience
            ball->exp = std::min(ball->exp + reward.num, kHighestAmount<int>);
        }
        RefreshBall();
    } else {
        AddOwned(item);
        AddNewEquipment(item.uuid);
    }
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>(); // in spite of its name, for any change of equipment
}

// If the player has the same pins already, they last longer.
void EquipDataKeeper::GetNewPin(const EquipItem& reward) {
    EquipItem* owned = FindBy(pins, reward.id, &EquipItem::id);
    if (!owned) {
        AddOrReplacePin(reward);
        AddNewEquipment(reward.uuid);
    } else if (IsForGood(*owned) || IsForGood(reward)) {
        owned->remainDuration = -1;
        pinTimes.erase(owned->uuid);
    } else {
        owned->remainDuration =
            std::min(owned->remainDuration + reward.remainDuration, kHighestAmount<std::int64_t>);
        pinTimes[owned->uuid].Extend(double(reward.remainDuration));
    }
}

void EquipDataKeeper::UpdateSubscriptionPin(const RewardItem& item) {
    if (item.equipItem && IsPinForSubscribers(item.equipItem->id)) AddOrReplacePin(*item.equipItem);
}

void EquipDataKeeper::RemoveSubscriptionPin(const RewardItem& item) {
    if (!item.equipItem || IsForGood(*item.equipItem) || !IsPinOwned(item.equipItem->id)) return;
    AddOrReplacePin(*item.equipItem);
    UpdatePinDuration(); // which drops them if no time is left
}

// ---- what is owned and used

const EquipItem* EquipDataKeeper::GetEquipItem(const std::string& uuid) const {
    const EquipItem* ball = FindBy(balls, uuid, &EquipItem::uuid);
    return ball ? ball : FindBy(pins, uuid, &EquipItem::uuid);
}

bool EquipDataKeeper::IsItemEquiped(const std::string& uuid) const {
    return uuid == pinInUse || std::ranges::count(loadout, uuid) > 0;
}

const EquipItem* EquipDataKeeper::GetCurrentEquipItem(EBallType type) const {
    return FindBy(ballsInUse, type, GetBallType);
}

const EquipItem* EquipDataKeeper::GetBallUpgradeItem() const { return FindBy(ballsInUse, true, CanLevelUp); }

void EquipDataKeeper::RefreshBall() {
    ballsInUse.clear();
    for (const std::string& uuid : loadout)
        if (const EquipItem* ball = FindBy(balls, uuid, &EquipItem::uuid)) ballsInUse.push_back(*ball);
    if (ballsInUse.size() != kBallsInUse) GameLog::LogError("Six balls must be in use");
}

// ---- what the player looks at

const EquipmentData* EquipDataKeeper::curSelectedEquipmentData() {
    if (curSelectBallId < 0 && currentBall()) curSelectBallId = currentBall()->id;
    return curSelectBallId < 0 ? nullptr : FindRow<EquipmentData>(curSelectBallId);
}

std::vector<const EquipmentData*> EquipDataKeeper::BallConfigList(EBallType type) const {
    std::vector<const EquipmentData*> list;
    for (const EquipmentData& row : Rows())
        if (row.equipType == EquipType::Ball && row.ballType == type &&
            (!row.isPackageBall || IsBallOwned(row.id)))
            list.push_back(&row);
    std::ranges::stable_sort(list, {}, [](const EquipmentData* row) {
        return std::tuple(row->sortWeight, row->expBall, row->equipQuality);
    });
    return list;
}

std::vector<EquipItem> EquipDataKeeper::ownPinList() const {
    std::vector<EquipItem> list = pins;
    std::ranges::sort(list, GameUtil::SortEquipItemDescend);
    std::ranges::stable_partition(list, [&](const EquipItem& pin) { return pin.uuid == pinInUse; });
    if (Perks().IsSubscription()) std::ranges::stable_partition(list, IsPinForSubscribers, &EquipItem::id);
    return list;
}

std::vector<const EquipmentData*> EquipDataKeeper::unAcquirePinList() const {
    const bool areSubscriptionsSold = CanBeHad(CostType::CP); // if not, their pins are for everybody
    std::vector<const EquipmentData*> list;
    for (const EquipmentData& row : Rows())
        if (row.equipType == EquipType::Pin && !IsPinOwned(row.id) &&
            !(areSubscriptionsSold && IsPinForSubscribers(row.id)))
            list.push_back(&row);
    std::ranges::sort(list, [](const EquipmentData* l, const EquipmentData* r) {
        return GameUtil::SortEquipmentDataDescend(*l, *r);
    });
    return list;
}

EquipItem EquipDataKeeper::TestModel::Ball() const {
    const auto* row = FindRow<EquipmentData>(ballId);
    return row ? InitEquipItemFromConfig(ballLevel, *row) : EquipItem{};
}
EquipItem EquipDataKeeper::TestModel::Pin() const { return {.id = pinId}; }

// ---- pins for a time

float EquipDataKeeper::GetPinDuration(const std::string& uuid) const {
    const Countdown* time = FindIn(pinTimes, uuid);
    return time ? float(time->Left()) : std::numeric_limits<float>::max();
}

void EquipDataKeeper::UpdatePinDuration() {
    std::set<std::string> over; // looked up once, since the clock goes on
    for (const auto& [uuid, time] : pinTimes)
        if (time.IsOver()) over.insert(uuid);
    if (over.empty()) return;

    for (const std::string& uuid : over) pinTimes.erase(uuid);
    const auto dropped = std::erase_if(pins, [&](const EquipItem& pin) { return over.contains(pin.uuid); });
    const EquipItem* forGood = FindBy(pins, true, IsForGood);
    if (over.contains(pinInUse) && forGood) pinInUse = forGood->uuid;
    // The server has the last word: their time may have stood still while it was off.
    if (dropped > 0) Sync::Ask();
}

// ---- new items

void EquipDataKeeper::AddNewEquipment(const std::string& uuid) {
    if (newEquipment.insert(uuid).second) SignalMgr::Raise<EGameEvent::OnGetNewEquipment>();
}

void EquipDataKeeper::MarkEquipViewed(const std::string& uuid) {
    if (newEquipment.erase(uuid) > 0) SignalMgr::Raise<EGameEvent::OnNewEquipmentViewed>();
}

int EquipDataKeeper::CountNew(const std::vector<EquipItem>& items) const {
    return int(
        std::ranges::count_if(items, [&](const EquipItem& item) { return IsNewEquipment(item.uuid); }));
}

}
