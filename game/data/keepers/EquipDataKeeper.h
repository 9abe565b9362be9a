// The balls and pins that the player owns and uses, as the server last told it.
#pragma once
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
    void UpdateEquipmentInfo(std::vector<std::string> ballUuids, std::string pinUuid);
    void UpdateEquipmentList(const std::vector<EquipItem>& equipList); // all that is owned
    void UpdateItem(const std::optional<EquipItem>& item);             // one of it, changed or new
    void RemoveBalls(const std::vector<std::string>& uuids);
    void LockItem(const std::string& uuid, bool locked);
    void SetEquipBallUuid(std::vector<std::string> uuids); // an empty list or uuid is ignored
    void SetEquipPinUuid(const std::string& uuid);
    void GetEquipment(const RewardItem& reward);
    // The pins that only subscribers have: replaced while they do. When they stop, only what they have paid
    // for besides is left.
    void UpdateSubscriptionPin(const RewardItem& item);
    void RemoveSubscriptionPin(const RewardItem& item);

    // ---- owned; null when there is none
    const std::vector<EquipItem>& GetOwnedBallList() const { return balls; }
    const std::vector<EquipItem>& GetOwnedPinList() const { return pins; }
    EquipItem* GetEquipItem(const std::string& uuid);
    const EquipItem* GetBall(int ballId) const;
    const EquipItem* GetPin(int pinId) const;
    bool IsBallOwned(int ballId) const { return GetBall(ballId); }
    bool IsPinOwned(int pinId) const { return GetPin(pinId); }

    // ---- in use
    std::vector<EquipItem> useEquipBallList; // taken along to a play, in their order
    const std::vector<std::string>& equipBallUuids() const { return loadout; }
    const std::string& currentPinUuid() const { return pinInUse; }
    const EquipItem* currentBall() const { return useEquipBallList.empty() ? nullptr : &useEquipBallList[0]; }
    const EquipItem* currentPin() const;
    bool IsItemEquiped(const std::string& uuid) const;
    bool IsEquipInUse(int ballId) const;                        // one of its kind
    const EquipItem* GetCurrentEquipItem(EBallType type) const; // the first of its kind
    const EquipItem* GetBallUpgradeItem() const;                // the first that can reach its next level
    void RefreshBall(); // after a change of `loadout` or of what is owned

    // ---- what the player looks at, in pages and popups: rows of EquipmentData, owned or not
    int curSelectBallId = -1, curSelectPinId = -1, compareBallId = -1;
    const EquipmentData* curSelectedEquipmentData(); // the ball; without one, the first that is taken along
    std::optional<EquipItem> CaCheBall;              // to be bettered as soon as the equipment is opened
    // In the order in which they are shown. Balls from packages are there only once they are owned.
    std::vector<const EquipmentData*> BallConfigList(EBallType type) const;
    std::vector<EquipItem> ownPinList() const; // the ones in use first, then the best
    std::vector<const EquipmentData*> unAcquirePinList() const;

    // ---- pins for a time
    float GetPinDuration(const std::string& uuid) const; // seconds left; the largest number: for good
    void UpdatePinDuration(); // drops those whose time is over, and puts the player's own back into use

    // ---- marks of what the player hasn't looked at yet
    void AddNewEquipment(const std::string& uuid);
    void MarkEquipViewed(const std::string& uuid);
    bool IsNewEquipment(const std::string& uuid) const { return newEquipment.contains(uuid); }
    int GetNewBallCount() const { return CountNew(balls); }
    int GetNewPinCount() const { return CountNew(pins); }

    // ---- what the makers' test play throws, and at what
    struct TestModel {
        int ballId = 0, ballLevel = 1, pinId = 30;
        std::optional<PinSolution> PinPos; // without one, the usual rack
        EquipItem Ball() const;
        EquipItem Pin() const;
    } testModel;

private:
    void Own(const EquipItem& item);
    void OwnPin(const EquipItem& item);
    void GetNewPin(const EquipItem& item);
    int CountNew(const std::vector<EquipItem>& items) const;

    std::vector<EquipItem> balls, pins;
    std::vector<std::string> loadout;
    std::string pinInUse;
    std::map<std::string, Countdown> pinTimes; // of pins that aren't for good, by uuid
    std::set<std::string> newEquipment;
};

inline EquipDataKeeper& Equipment() { return *Module<EquipDataKeeper>::Instance(); }

}
