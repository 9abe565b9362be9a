// The balls and pins that the player owns and uses, as the server last told it. Each item has a uuid of its
// own. Its id is that of its row in EquipmentData, which says what kind of ball it is.
#pragma once
#include "common/Find.h"
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "common/tables/PinSolution.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

#include <set>

namespace game {

class EquipDataKeeper : public engine::Entity {
public:
    // ---- what the server tells
    // What is used. At the sign-in, it is told before there are tables: useEquipBallList follows when
    // UpdateEquipmentList has told all that is owned.
    void UpdateEquipmentInfo(std::vector<std::string> ballUuids, std::string pinUuid);
    void UpdateEquipmentList(const std::vector<EquipItem>& equipList);
    void UpdateItem(const std::optional<EquipItem>& item);   // a new or changed one
    void RemoveBalls(const std::vector<std::string>& uuids); // used up for another one; none is taken along
    void LockItem(const std::string& uuid, bool locked);
    void SetEquipBallUuid(std::vector<std::string> uuids); // an empty list is ignored
    void SetEquipPinUuid(const std::string& uuid);         // an empty one too
    void GetEquipment(const RewardItem& reward);           // adds a ball or pins; other rewards are ignored
    // Pins that only subscribers have. When a subscription ends, `item` tells for how long the player has
    // paid for them besides.
    void UpdateSubscriptionPin(const RewardItem& item);
    void RemoveSubscriptionPin(const RewardItem& item);

    // ---- what is owned; null when there is none
    const std::vector<EquipItem>& GetOwnedBallList() const { return balls; }
    const std::vector<EquipItem>& GetOwnedPinList() const { return pins; }
    const EquipItem* GetEquipItem(const std::string& uuid) const;
    const EquipItem* GetBall(int ballId) const { return FindBy(balls, ballId, &EquipItem::id); }
    const EquipItem* GetPin(int pinId) const { return FindBy(pins, pinId, &EquipItem::id); }
    bool IsBallOwned(int ballId) const { return GetBall(ballId); }
    bool IsPinOwned(int pinId) const { return GetPin(pinId); }

    // ---- what is used
    // The six balls that are taken along to plays, in their order.
    const std::vector<EquipItem>& useEquipBallList = ballsInUse;
    const std::vector<std::string>& equipBallUuids() const { return loadout; }
    const std::string& currentPinUuid() const { return pinInUse; }
    const EquipItem* currentBall() const { return ballsInUse.empty() ? nullptr : &ballsInUse[0]; }
    const EquipItem* currentPin() const { return FindBy(pins, pinInUse, &EquipItem::uuid); }
    bool IsItemEquiped(const std::string& uuid) const;
    bool IsEquipInUse(int ballId) const { return FindBy(ballsInUse, ballId, &EquipItem::id); }
    const EquipItem* GetCurrentEquipItem(EBallType type) const; // the first ball of this type
    const EquipItem* GetBallUpgradeItem() const;                // the first that can reach its next level

    // ---- what the player looks at in the windows about equipment, owned or not
    int curSelectBallId = -1, curSelectPinId = -1, compareBallId = -1;
    // The selected ball. If none is selected, it selects the first one that is taken along.
    const EquipmentData* curSelectedEquipmentData();
    // A ball that has just got the experience for its next level: the equipment opens with it, and forgets
    // it.
    std::optional<EquipItem> CaCheBall;
    // In the order in which they are shown. Balls from packages are there only once they are owned.
    std::vector<const EquipmentData*> BallConfigList(EBallType type) const;
    std::vector<EquipItem> ownPinList() const; // those for subscribers, those in use, and then the best ones
    std::vector<const EquipmentData*> unAcquirePinList() const;

    // ---- pins for a time
    float GetPinDuration(const std::string& uuid) const; // seconds left; the largest number: for good
    void UpdatePinDuration(); // drops those whose time is over, and uses others in their place

    // ---- new items, which the player hasn't looked at yet
    void AddNewEquipment(const std::string& uuid);
    void MarkEquipViewed(const std::string& uuid);
    bool IsNewEquipment(const std::string& uuid) const { return newEquipment.contains(uuid); }
    int GetNewBallCount() const { return CountNew(balls); }
    int GetNewPinCount() const { return CountNew(pins); }

    // ---- what the makers' test play throws, and at what
    struct TestModel {
        int ballId = 0, ballLevel = 1, pinId = 30;
        std::optional<PinSolution> PinPos; // where the pins stand; without it, as usual
        EquipItem Ball() const;
        EquipItem Pin() const;
    } testModel;

private:
    void RefreshBall(); // fills ballsInUse anew, after a change of what is owned or used
    void AddOwned(const EquipItem& item);
    void AddOrReplacePin(const EquipItem& item);
    void GetNewPin(const EquipItem& reward);
    int CountNew(const std::vector<EquipItem>& items) const;

    std::vector<EquipItem> balls, pins;        // that are owned
    std::vector<std::string> loadout;          // uuids of the balls that are used
    std::vector<EquipItem> ballsInUse;         // copies of these balls
    std::string pinInUse;                      // uuid
    std::map<std::string, Countdown> pinTimes; // of pins that aren't for good, by uuid
    std::set<std::string> newEquipment;        // uuids
};

inline EquipDataKeeper& Equipment() { return *Module<EquipDataKeeper>::Instance(); }

}
