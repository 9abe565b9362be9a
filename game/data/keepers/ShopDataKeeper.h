// What the shop offers this player, as the server last told it: packages, which are special offers for a
// time, and chests.
#pragma once
#include "common/Find.h"
#include "common/records/ShopRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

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
    // Removes those whose time is over. Raises ShopPackageChanged in any case.
    void CheckPackageRemainDuration();
    const ShopPackage* GetShopPackage(const std::string& uuid) const; // null when there is none
    double GetPackageRemainTime(const std::string& uuid) const;       // seconds left

    // ---- New packages open by themselves in the lobby: the most important one that the player can pay, or
    // two of the same importance. "Checked" ones have opened so, or won't any more. Those that the player
    // can't pay yet aren't checked, even if the shop has shown them. After a restart, all are new again.
    bool IsPackageChecked(const std::string& uuid) const;
    void MarkPackageChecked(const std::string& uuid) { offers[uuid].opening = Opening::Checked; }
    int UnCheckedPackageCount() const;
    bool ExistUncheckedPackage() const { return UnCheckedPackageCount() > 0; }
    const ShopPackage* NextPackage(); // the next to open, or null; checks those that won't open any more

    // ---- those that the player has seen in the shop don't count in its red dot
    void MarkAllPackageViewed();
    bool IsPackageViewed(const std::string& uuid) const;
    int UnviewedPackageCount() const;

    // ---- chests. Some are opened by watching a video, so many times within a period.
    struct Chest : ShopBox {
        double toldAt = 0; // on the real-time clock: the seconds in ShopBox count from then
        double SecondsSince() const { return engine::Clock::RealTime() - toldAt; }
    };
    const std::vector<Chest>& shopBoxList() const { return chests; }
    double GetShopBoxCD(int shopBoxId) const;         // seconds until a video opens it again
    double GetShopBoxRemainTime(int shopBoxId) const; // seconds left of the period; -1: no such chest
    int GetShopBoxWatchAdCount(int shopBoxId) const;  // how often videos still open it in this period
    int WatchAdGetChestCount() const;                 // how many chests a video opens now
    void UpdateBoxAdRemainTime(int shopBoxId, std::int64_t adRemain, int remainCount,
                               std::int64_t remainTime);

private:
    void CheckLessImportant();
    const Chest* FindBox(int id) const { return FindBy(chests, id, &Chest::id); }

    bool isAsking = false;
    Countdown pause; // until the server may be asked again

    // Whether a package is still to open by itself. The shop has shown a "passed" one when it could be paid:
    // the server's next answer makes it checked.
    enum class Opening { Due, Passed, Checked };
    struct Offer { // what the game notes about a package
        Countdown left;
        Opening opening = Opening::Due;
        bool isViewed = false;
    };
    std::map<std::string, Offer> offers; // by uuid
    std::vector<Chest> chests;
};

inline ShopDataKeeper& Shop() { return *Module<ShopDataKeeper>::Instance(); }

}
