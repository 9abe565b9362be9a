// Further questions to keepers, and changes of them. No window needs these.
#pragma once
#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"

namespace game {

// How many packages haven't opened by themselves yet.
inline int UnCheckedPackageCount(const ShopDataKeeper& shop) {
    return int(std::ranges::count_if(shop.shopPackageList, [&](const ShopPackage& package) {
        return !shop.IsPackageChecked(package.uuid);
    }));
}
inline bool ExistUncheckedPackage(const ShopDataKeeper& shop) { return UnCheckedPackageCount(shop) > 0; }

// Whether a free reward that needs no video can be taken.
inline bool IsFreeRewardAvailable(const BonusWheelDataKeeper& bonus) {
    return bonus.bonusInfo &&
           std::ranges::any_of(bonus.bonusInfo->freeRewardList, [&](const FreeRewardInfo& reward) {
               const auto* row = FindRow<FreeRewardData>(reward.id);
               return row && !row->isWatchAd && bonus.GetFreeRewardCD(reward.id) <= 0;
           });
}

inline void MarkMailsRead(MailDataKeeper& mails, const std::vector<std::string>& uuids) {
    for (const std::string& uuid : uuids) mails.MarkMailRead(uuid);
}
// Mails without a reward, or whose reward was taken, stay as they are.
inline void MarkMailsRewarded(MailDataKeeper& mails, const std::vector<std::string>& uuids) {
    std::vector<Mail> changed;
    for (const std::string& uuid : uuids) {
        const Mail* mail = mails.GetMail(uuid);
        if (!mail || !mail->CanGetReward()) continue;
        changed.push_back(*mail);
        changed.back().status = EMailStatus::Reward;
    }
    mails.UpdateMail(changed);
}

}
