// What the shop offers this player, as the server last told it: packages, which are special offers for a
// time, and chests.
#pragma once
#include "common/records/ShopRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

#include <set>

namespace game {

class ShopDataKeeper : public engine::Entity {
public:
    void StoreShopData(const ShopInfoResponse& shopInfo);
    void AskAnew(); // for when an offer's time is over; asks the server at most once in ten seconds

    // ---- packages, the most important first
    std::vector<ShopPackage> shopPackageList;
    void StoreShopPackage(std::vector<ShopPackage> packages);
    std::vector<ShopPackage> ShownPackages() const; // those that the shop shows
    void RemovePackage(const std::string& uuid);
    void CheckPackageRemainDuration();                                // removes those whose time is over
    const ShopPackage* GetShopPackage(const std::string& uuid) const; // null when there is none
    double GetPackageRemainTime(const std::string& uuid) const;       // seconds left

    // ---- New packages open by themselves in the lobby: the most important one that the player can pay, or
    // two of the same importance. "Checked" ones have opened so, or won't any more. Those that the player
    // can't pay yet aren't checked, even if the shop has shown them. After a restart, all are new again.
    std::set<std::string> checkedPackages; // uuids
    bool IsPackageChecked(const std::string& uuid) const { return checkedPackages.contains(uuid); }
    void MarkPackageChecked(const std::string& uuid) { checkedPackages.insert(uuid); }
    const ShopPackage* NextPackage(); // the next to open, or null; checks those that won't open any more

    // ---- those that the player has seen in the shop don't count in its red dot
    std::set<std::string> viewedPackages; // uuids
    bool IsPackageViewed(const std::string& uuid) const { return viewedPackages.contains(uuid); }
    void MarkAllPackageViewed();
    int UnviewedPackageCount() const;

    // ---- chests. Some are opened by watching a video, so many times within a period.
    const std::vector<ShopBox>& shopBoxList() const { return boxes; }
    double GetShopBoxCD(int shopBoxId) const;         // seconds until a video opens it again
    double GetShopBoxRemainTime(int shopBoxId) const; // seconds left of the period; -1: no such chest
    int GetShopBoxWatchAdCount(int shopBoxId) const;  // how often videos still open it in this period
    int WatchAdGetChestCount() const;                 // how many chests a video opens now
    void UpdateBoxAdRemainTime(int shopBoxId, std::int64_t adRemain, int remainCount,
                               std::int64_t remainTime);

private:
    void CheckLessImportant();
    const ShopBox* FindBox(int id) const;
    double SecondsSinceTold(int boxId) const; // the chest must be in `boxes`

    bool isAsking = false;
    Countdown pause; // until the server may be asked again

    std::map<std::string, Countdown> packageTimes; // by uuid
    // Uuids. The shop has shown them when they could be paid: the server's next answer makes them checked.
    std::set<std::string> passedPackages;
    std::vector<ShopBox> boxes;
    std::map<int, double> boxTimes; // when the server has told of each chest, on the real-time clock
};

inline ShopDataKeeper& Shop() { return *Module<ShopDataKeeper>::Instance(); }

}
