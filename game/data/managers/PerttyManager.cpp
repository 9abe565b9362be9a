#include "game/data/managers/PerttyManager.h"

#include "common/Find.h"
#include "common/tables/RewardTables.h"
#include "game/api/PurchaseRoutes.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace Clock = engine::Clock;

namespace game {

namespace {

std::string StoreIdOf(int identifierId) {
    const auto* product = FindRow<IdentifierData>(identifierId);
    if (!product) return "";
    return SysInfo::platform() == "ios" ? product->cpIos : product->cpAndroid;
}

// The server knows whether a subscription goes on, unless the store has renewed it meanwhile: then it needs
// the new receipts.
void AskServer(const NetworkManager::Callback<>& callback) {
    const auto receipts = PerttyManager::GetGoogleSubscriptionReceiptList();
    if (receipts.empty())
        NetworkManager::SubscriptionRefreshRequest(callback);
    else
        NetworkManager::SubscriptionQueryRequest("", receipts, false, callback);
}

}

// ---- subscription

const SubscriptionData& PerttyManager::SubscriptionConfigData() {
    static const SubscriptionData kNone;
    const auto* row = FindRow<SubscriptionData>(0);
    return row ? *row : kNone;
}
std::string PerttyManager::BasicIdentiferId() { return StoreIdOf(SubscriptionConfigData().basicIdentiferId); }
std::string PerttyManager::PremiumIdentiferId() {
    return StoreIdOf(SubscriptionConfigData().premiumIdentiferId);
}

std::vector<GoogleReceiptData> PerttyManager::GetGoogleSubscriptionReceiptList() {
    std::vector<GoogleReceiptData> receipts = StoreService::Instance().Subscriptions();
    std::erase_if(receipts, [](const GoogleReceiptData& receipt) {
        return receipt.productId != BasicIdentiferId() && receipt.productId != PremiumIdentiferId();
    });
    return receipts;
}

void PerttyManager::RefreshSubscriptionData(const std::optional<game::Subscription>& subscription) {
    Subscription = subscription;
    if (!Subscription) return;
    SubscriptionTime = Countdown(Subscription->leftDay); // which is in seconds
    UserInfoKeeper& player = Player();
    if (IsCanNotUseSpecialAvatar(player.avatarId)) player.ChangeAvatar(Subscription->avatarId);
    if (!Subscription->rewardItem) return;
    EquipDataKeeper& equipment = Equipment();
    if (IsSubscription())
        equipment.UpdateSubscriptionPin(*Subscription->rewardItem);
    else
        equipment.RemoveSubscriptionPin(*Subscription->rewardItem);
}

void PerttyManager::Update() {
    if (Clock::RealTime() < nextText) return;
    nextText = Clock::RealTime() + 1;
    if (IsSubscription() && SubscriptionTime.Left() < 1) AskWhetherRenewed();
    OnRefreshSubsState.Raise(SetSubscriptionTime());
}

std::string PerttyManager::SetSubscriptionTime() const {
    constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;
    if (!Subscription) return "";
    if (!IsSubscription()) return LocalizeKey::Get("subscription_not");
    const auto left = std::max<std::int64_t>(std::int64_t(SubscriptionTime.Left()), 0);
    const std::int64_t roundedDays = (left + kDay / 2) / kDay;
    const std::string time =
        left >= kDay ? LocalizeKey::Format("subscription_left", roundedDays)
                     : engine::Format("{0:D2}:{1:D2}:{2:D2}", left / kHour, left % kHour / 60, left % 60);
    return LocalizeKey::Format("subscription_until", time);
}

void PerttyManager::AskWhetherRenewed() {
    constexpr double kSecondsBetweenTries = 10;
    if (isAsking || Clock::RealTime() < nextQuery) return;
    isAsking = true;
    const auto onAnswer = engine::Guarded(this, [this](EErrorCode, const std::string&) {
        isAsking = false;
        nextQuery = Clock::RealTime() + kSecondsBetweenTries;
    });
    StoreService& store = StoreService::Instance();
    if (store.IsAvailable())
        store.QueryPurchases([onAnswer](bool) { AskServer(onAnswer); });
    else
        NetworkManager::SubscriptionRefreshRequest(onAnswer);
}

// ---- emoji and pictures

bool PerttyManager::HasSpecials() const { return IsSubscription() || !CanBeHad(CostType::CP); }

bool PerttyManager::IsExclusiveAvatar() { return !IsSpecialAvatar(Player().avatarId); }

std::vector<int> PerttyManager::ResetAvatarDatas() {
    std::vector<int> avatars = Tables().GetKeyList<AvatarIconData>();
    std::ranges::stable_partition(avatars, IsSpecialAvatar);
    return avatars;
}

// ---- limited gift bags

std::vector<const LimitedPackData*> PerttyManager::PackDatas() {
    std::vector<const LimitedPackData*> packs;
    for (const auto& pack : Tables().GetAllData<LimitedPackData>()) packs.push_back(&pack);
    std::ranges::stable_sort(packs, {}, &LimitedPackData::packColor);
    return packs;
}

std::vector<PackData> PerttyManager::ConstructPackDatas(int id) {
    constexpr int kShardsA = 1003, kShardsS = 1004; // fragments for any ball of the classes A and S
    const auto* row = FindRow<LimitedPackData>(id);
    if (!row) return {};
    std::vector<PackData> things{{ETokenItemType::Cash, 0, row->packCash},
                                 {ETokenItemType::Coin, 0, row->packCoins},
                                 {ETokenItemType::Fragment, kShardsA, row->piecesA},
                                 {ETokenItemType::Fragment, kShardsS, row->piecesS},
                                 {ETokenItemType::Box, row->packBoxId, row->packBoxId ? row->packBoxNum : 0}};
    std::erase_if(things, [](const PackData& thing) { return thing.num == 0; });
    return things;
}

int PerttyManager::TakenOf(int id) const {
    if (!GiftBagDatas) return 0;
    const auto* taken = FindBy(*GiftBagDatas, id, &LimitGiftBagData::id);
    return taken ? taken->count : 0;
}

void PerttyManager::SetServerGiftBagData(int id) {
    if (!FindRow<LimitedPackData>(id)) return;
    if (!GiftBagDatas) GiftBagDatas.emplace();
    auto* taken = FindBy(*GiftBagDatas, id, &LimitGiftBagData::id);
    if (!taken) taken = &GiftBagDatas->emplace_back(LimitGiftBagData{.id = id});
    taken->count++;
}

int PerttyManager::LimitBagDotNumber() const {
    if (!CanBeHad(CostType::CP) || (!GiftBagDatas && !IsLimitDot)) return 0;
    int number = 0;
    for (const LimitedPackData* pack : PackDatas())
        if (pack->purchaseId == 0) number += std::max(LeftOf(*pack), 0); // it is free
    return number;
}

}
