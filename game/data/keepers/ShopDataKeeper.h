// What the shop offers this player.
#pragma once
#include "common/records/ShopRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

#include <set>

namespace game {

bool CanBePaid(const ShopPackage& package); // now; others don't open by themselves yet

class ShopDataKeeper : public engine::Entity {
public:
    void StoreShopData(const ShopInfoResponse& shopInfo);
    void AskAnew(); // when a time has run out: one question at a time, some seconds apart

    // ---- packages, the most important first. New ones open by themselves: one, or two of equal importance.
    // Those that the player can't pay yet wait until then, also when the shop has shown them. All are new
    // again after a restart.
    std::vector<ShopPackage> shopPackageList;
    void StoreShopPackage(std::vector<ShopPackage> packages);
    std::vector<ShopPackage> ShownPackages() const; // by the shop: all of its own that can be had here
    void RemovePackage(const std::string& uuid);
    void CheckPackageRemainDuration();                                // drops those whose time is over
    const ShopPackage* GetShopPackage(const std::string& uuid) const; // null when there is none
    double GetPackageRemainTime(const std::string& uuid) const;       // seconds left

    std::set<std::string> checkedPackages; // by uuid: have opened by themselves, or never will
    bool IsPackageChecked(const std::string& uuid) const { return checkedPackages.contains(uuid); }
    void MarkPackageChecked(const std::string& uuid) { checkedPackages.insert(uuid); }
    const ShopPackage* NextPackage(); // to open by itself, or null

    std::set<std::string> viewedPackages; // seen in the shop
    bool IsPackageViewed(const std::string& uuid) const { return viewedPackages.contains(uuid); }
    void MarkAllPackageViewed();
    int UnviewedPackageCount() const; // the shop's red dot

    // ---- chests
    const std::vector<ShopBox>& shopBoxList() const { return boxes; }
    double GetShopBoxCD(int shopBoxId) const;         // seconds until a video opens it again
    double GetShopBoxRemainTime(int shopBoxId) const; // seconds left of its period; -1: no such chest
    int GetShopBoxWatchAdCount(int shopBoxId) const;  // how often videos still open it
    int WatchAdGetChestCount() const;                 // those that a video opens now
    void UpdateBoxAdRemainTime(int shopBoxId, std::int64_t adRemain, int remainCount,
                               std::int64_t remainTime);

private:
    std::set<std::string> passedPackages; // seen in the shop when they could be paid
    void HoldBackPackages();              // those that are less important than what opens now

    bool isAsking = false;
    Countdown pause; // until the next question
    const ShopBox* FindBox(int id) const;
    double SinceReceived(int boxId) const;

    std::map<std::string, Countdown> packageTimes;
    std::vector<ShopBox> boxes;
    std::map<int, double> boxTimes; // when each was told, on the real-time clock
};

inline ShopDataKeeper& Shop() { return *Module<ShopDataKeeper>::Instance(); }

}
