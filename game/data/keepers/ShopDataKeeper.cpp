#include "game/data/keepers/ShopDataKeeper.h"

#include "common/tables/ShopTables.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"

namespace game {

// How important a package is; unknown ones come last.
static int ImportanceOf(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    return gift ? gift->order : std::numeric_limits<int>::min();
}

void ShopDataKeeper::StoreShopData(const ShopInfoResponse& shopInfo) {
    StoreShopPackage(shopInfo.packageInfo);
    chests.clear();
    for (const ShopBox& box : shopInfo.boxInfo) chests.push_back({box, engine::Clock::RealTime()});
    SignalMgr::Raise<EGameEvent::OnGetShopInfo>();
}

void ShopDataKeeper::AskAnew() {
    constexpr double kSecondsToWait = 10;
    if (isAsking || !pause.IsOver()) return;
    isAsking = true;
    const auto onAnswer = [this](EErrorCode, const std::string&) {
        isAsking = false;
        pause = Countdown(kSecondsToWait);
    };
    NetworkManager::GetShopInfo(engine::Guarded(this, onAnswer));
}

// ---- packages

void ShopDataKeeper::StoreShopPackage(std::vector<ShopPackage> packages) {
    constexpr double kNoEnd = std::numeric_limits<double>::infinity();
    shopPackageList = std::move(packages);
    std::ranges::stable_sort(shopPackageList, {}, [](const ShopPackage& package) {
        return std::pair(-std::int64_t(ImportanceOf(package)), package.timeRemain);
    });
    std::map<std::string, Offer> before = std::exchange(offers, {});
    for (const ShopPackage& package : shopPackageList) {
        Offer& offer = offers[package.uuid];
        offer = before[package.uuid];
        offer.left = Countdown(package.timeRemain < 0 ? kNoEnd : double(package.timeRemain));
        if (offer.opening == Opening::Passed) offer.opening = Opening::Checked;
    }
    CheckLessImportant();
}

// Of those that could open by themselves, leaves only the most important one, or two of the same importance.
void ShopDataKeeper::CheckLessImportant() {
    constexpr int kMostAtOnce = 2;
    int left = 0, highest = 0;
    for (const ShopPackage& package : shopPackageList) { // the most important first
        if (IsPackageChecked(package.uuid) || !CanBePaid(package)) continue;
        if (left == 0) highest = ImportanceOf(package);
        if (left < kMostAtOnce && ImportanceOf(package) == highest)
            left++;
        else
            MarkPackageChecked(package.uuid);
    }
}

static bool IsOffered(const ShopDataKeeper& shop, const ShopPackage& package) {
    return package.isShopShow && shop.GetPackageRemainTime(package.uuid) > 0;
}

bool ShopDataKeeper::IsPackageChecked(const std::string& uuid) const {
    const Offer* offer = FindIn(offers, uuid);
    return offer && offer->opening == Opening::Checked;
}

int ShopDataKeeper::UnCheckedPackageCount() const {
    return int(std::ranges::count_if(
        shopPackageList, [this](const ShopPackage& package) { return !IsPackageChecked(package.uuid); }));
}

const ShopPackage* ShopDataKeeper::NextPackage() {
    CheckLessImportant(); // the player may be able to pay more than before
    const auto opens = [&](const ShopPackage& package) {
        return IsOffered(*this, package) && !IsPackageChecked(package.uuid) && CanBePaid(package);
    };
    return FindBy(shopPackageList, true, opens);
}

std::vector<ShopPackage> ShopDataKeeper::ShownPackages() const {
    std::vector<ShopPackage> shown;
    std::ranges::copy_if(shopPackageList, std::back_inserter(shown), [this](const ShopPackage& package) {
        return IsOffered(*this, package) && CanBeHad(package);
    });
    return shown;
}

void ShopDataKeeper::RemovePackage(const std::string& uuid) {
    std::erase_if(shopPackageList, [&](const ShopPackage& package) { return package.uuid == uuid; });
    offers.erase(uuid);
}

void ShopDataKeeper::CheckPackageRemainDuration() {
    std::vector<std::string> over;
    for (const ShopPackage& package : shopPackageList)
        if (GetPackageRemainTime(package.uuid) <= 0) over.push_back(package.uuid);
    for (const std::string& uuid : over) RemovePackage(uuid);
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
}

const ShopPackage* ShopDataKeeper::GetShopPackage(const std::string& uuid) const {
    return FindBy(shopPackageList, uuid, &ShopPackage::uuid);
}

double ShopDataKeeper::GetPackageRemainTime(const std::string& uuid) const {
    const Offer* offer = FindIn(offers, uuid);
    return offer ? std::max(offer->left.Left(), 0.0) : 0;
}

void ShopDataKeeper::MarkAllPackageViewed() {
    for (const ShopPackage& package : shopPackageList) {
        Offer& offer = offers[package.uuid];
        offer.isViewed = true;
        if (offer.opening == Opening::Due && CanBePaid(package)) offer.opening = Opening::Passed;
    }
    SignalMgr::Raise<EGameEvent::ShopDotPackageChanged>();
}

bool ShopDataKeeper::IsPackageViewed(const std::string& uuid) const {
    const Offer* offer = FindIn(offers, uuid);
    return offer && offer->isViewed;
}

int ShopDataKeeper::UnviewedPackageCount() const {
    return int(std::ranges::count_if(
        ShownPackages(), [&](const ShopPackage& package) { return !IsPackageViewed(package.uuid); }));
}

// ---- chests

double ShopDataKeeper::GetShopBoxCD(int shopBoxId) const {
    const Chest* chest = FindBox(shopBoxId);
    return chest ? double(chest->adRemainCD) - chest->SecondsSince() : 0;
}

double ShopDataKeeper::GetShopBoxRemainTime(int shopBoxId) const {
    const Chest* chest = FindBox(shopBoxId);
    return chest ? double(chest->remainTime) - chest->SecondsSince() : -1;
}

int ShopDataKeeper::GetShopBoxWatchAdCount(int shopBoxId) const {
    const Chest* chest = FindBox(shopBoxId);
    return chest ? chest->remainCount : 0;
}

int ShopDataKeeper::WatchAdGetChestCount() const {
    return int(std::ranges::count_if(chests, [&](const ShopBox& box) {
        const ShopData* row = FindRow<ShopData>(box.id);
        return row && row->IsFreeBox() && box.remainCount > 0 && GetShopBoxCD(box.id) <= 0;
    }));
}

void ShopDataKeeper::UpdateBoxAdRemainTime(int shopBoxId, std::int64_t adRemain, int remainCount,
                                           std::int64_t remainTime) {
    if (Chest* chest = FindBy(chests, shopBoxId, &Chest::id))
        *chest = {{shopBoxId, adRemain, remainCount, remainTime}, engine::Clock::RealTime()};
}

}
