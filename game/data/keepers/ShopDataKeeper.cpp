#include "game/data/keepers/ShopDataKeeper.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Settings.h"
#include "engine/base/Text.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Find.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

namespace game {

namespace {

constexpr std::size_t kOpenedAtOnce = 2;

int OrderOf(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    return gift ? gift->order : std::numeric_limits<int>::min(); // last
}

// Uuids of packages that have opened by themselves, and that were seen in the shop. They aren't news after a
// restart.
constexpr const char *savedOpened = "packages_opened", *savedViewed = "packages_viewed";

std::set<std::string> Kept(const char* uuids) {
    const std::vector<std::string> kept =
        engine::Split(engine::Settings::GetString(Session::AccountMark() + uuids), " ");
    return {kept.begin(), kept.end()};
}
void Keep(const char* kept, const std::set<std::string>& uuids) {
    std::string text;
    for (const std::string& uuid : uuids) text += text.empty() ? uuid : ' ' + uuid;
    engine::Settings::SetString(Session::AccountMark() + kept, text);
    engine::Settings::Save();
}

}

bool CanBePaid(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    if (gift && gift->costType == CostType::Coin) return Player().coin >= gift->cost;
    if (gift && gift->costType == CostType::Cash) return Player().cash >= gift->cost;
    return CanBeHad(package);
}

void ShopDataKeeper::StoreShopData(const ShopInfoResponse& shopInfo) {
    StoreShopPackage(shopInfo.packageInfo);
    boxes = shopInfo.boxInfo;
    boxTimes.clear();
    for (const ShopBox& box : boxes) boxTimes[box.id] = engine::Clock::RealTime();
    SignalMgr::Raise<EGameEvent::OnGetShopInfo>();
}

void ShopDataKeeper::AskAnew() {
    constexpr double kPause = 10;
    if (isAsking || !pause.IsOver()) return;
    isAsking = true;
    const auto answered = [this](EErrorCode, const std::string&) {
        isAsking = false;
        pause = Countdown(kPause);
    };
    NetworkManager::GetShopInfo(engine::Guarded(this, answered));
}

void ShopDataKeeper::StoreShopPackage(std::vector<ShopPackage> packages) {
    shopPackageList = std::move(packages);
    std::ranges::stable_sort(shopPackageList, [](const ShopPackage& a, const ShopPackage& b) {
        return std::pair(-std::int64_t(OrderOf(a)), a.timeRemain) <
               std::pair(-std::int64_t(OrderOf(b)), b.timeRemain);
    });
    packageTimes.clear();
    for (const ShopPackage& package : shopPackageList)
        packageTimes[package.uuid] = Countdown(double(package.timeRemain));
    const auto isGone = [&](const std::string& uuid) { return !packageTimes.contains(uuid); };
    viewedPackages.merge(Kept(savedViewed));
    std::erase_if(viewedPackages, isGone);
    std::set<std::string> opened = Kept(savedOpened);
    std::erase_if(opened, isGone);
    Keep(savedOpened, opened);

    std::vector<const ShopPackage*> opening;
    for (const ShopPackage& package : shopPackageList)
        if (opening.size() < kOpenedAtOnce && !IsPackageChecked(package.uuid) &&
            !opened.contains(package.uuid) && !IsPackageViewed(package.uuid) && CanBePaid(package))
            opening.push_back(&package);
    if (opening.size() == kOpenedAtOnce && OrderOf(*opening[0]) != OrderOf(*opening[1])) opening.pop_back();
    checkedPackages.clear();
    for (const ShopPackage& package : shopPackageList)
        if (std::ranges::find(opening, &package) == opening.end()) checkedPackages.insert(package.uuid);
}

std::vector<ShopPackage> ShopDataKeeper::ShownPackages() const {
    std::vector<ShopPackage> shown;
    std::ranges::copy_if(shopPackageList, std::back_inserter(shown),
                         [](const ShopPackage& package) { return package.isShopShow && CanBeHad(package); });
    return shown;
}

void ShopDataKeeper::RemovePackage(const std::string& uuid) {
    std::erase_if(shopPackageList, [&](const ShopPackage& package) { return package.uuid == uuid; });
    packageTimes.erase(uuid);
    checkedPackages.erase(uuid);
    viewedPackages.erase(uuid);
}

void ShopDataKeeper::CheckPackageRemainDuration() {
    std::vector<std::string> over;
    for (auto& [uuid, time] : packageTimes)
        if (time.Left() < 0) over.push_back(uuid);
    for (const std::string& uuid : over) RemovePackage(uuid);
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
}

const ShopPackage* ShopDataKeeper::GetShopPackage(const std::string& uuid) const {
    return FindBy(shopPackageList, uuid, &ShopPackage::uuid);
}

double ShopDataKeeper::GetPackageRemainTime(const std::string& uuid) const {
    const Countdown* time = FindIn(packageTimes, uuid);
    return time ? time->Left() : 0;
}

void ShopDataKeeper::MarkPackageChecked(const std::string& uuid) {
    checkedPackages.insert(uuid);
    std::set<std::string> opened = Kept(savedOpened);
    opened.insert(uuid);
    Keep(savedOpened, opened);
}

void ShopDataKeeper::MarkAllPackageViewed() {
    for (const ShopPackage& package : shopPackageList) viewedPackages.insert(package.uuid);
    Keep(savedViewed, viewedPackages);
    SignalMgr::Raise<EGameEvent::ShopDotPackageChanged>();
}

int ShopDataKeeper::UnviewedPackageCount() const {
    return int(std::ranges::count_if(
        ShownPackages(), [&](const ShopPackage& package) { return !IsPackageViewed(package.uuid); }));
}

const ShopBox* ShopDataKeeper::FindBox(int id) const { return FindBy(boxes, id, &ShopBox::id); }

double ShopDataKeeper::SinceReceived(int boxId) const {
    return engine::Clock::RealTime() - boxTimes.at(boxId);
}

double ShopDataKeeper::GetShopBoxCD(int shopBoxId) const {
    const ShopBox* box = FindBox(shopBoxId);
    return box ? double(box->adRemainCD) - SinceReceived(shopBoxId) : 0;
}

double ShopDataKeeper::GetShopBoxRemainTime(int shopBoxId) const {
    const ShopBox* box = FindBox(shopBoxId);
    return box ? double(box->remainTime) - SinceReceived(shopBoxId) : -1;
}

int ShopDataKeeper::GetShopBoxWatchAdCount(int shopBoxId) const {
    const ShopBox* box = FindBox(shopBoxId);
    return box ? box->remainCount : 0;
}

int ShopDataKeeper::WatchAdGetChestCount() const {
    return int(std::ranges::count_if(boxes, [&](const ShopBox& box) {
        const ShopData* row = FindRow<ShopData>(box.id);
        return row && row->IsFreeBox() && box.remainCount > 0 && GetShopBoxCD(box.id) <= 0;
    }));
}

void ShopDataKeeper::UpdateBoxAdRemainTime(int shopBoxId, std::int64_t adRemain, int remainCount,
                                           std::int64_t remainTime) {
    ShopBox* box = FindBy(boxes, shopBoxId, &ShopBox::id);
    if (!box) return;
    *box = {shopBoxId, adRemain, remainCount, remainTime};
    boxTimes[shopBoxId] = engine::Clock::RealTime();
}

}
