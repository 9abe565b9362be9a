/*
 * Sends the requests that change balls, pins and fragments, and stores the outcome: items in
 * Equipment(), money and materials in Player(), fragments in FragmentManager. Replies carry items
 * and balances as they are after the change, so the handlers overwrite what is kept instead of
 * reckoning costs. Only the count of level-ups is worked out here, by comparing the kept item with
 * the new one.
 */
#include "game/api/EquipmentRoutes.h"

#include "common/records/EquipmentRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"

namespace game::NetworkManager {

namespace {

// Replies without money or rewards call Sync::Renew() themselves, so that no older answer undoes the change.
void StoreWhatIsUsed(const EquipItemResponse& reply) {
    Sync::Renew();
    // The reply names both the balls and the pin in use, so both are stored whichever of them was
    // changed.
    Equipment().SetEquipBallUuid(reply.equipBallUuid);
    Equipment().SetEquipPinUuid(reply.equipPinUuid);
}

}

IRequest* EquipBall(const std::vector<std::string>& uuids, Callback<> callback) {
    return SendRequest<EquipItemResponse>(Casual("EquipmentApplyBall"), EquipBallRequest{.equipUuid = uuids},
                                          StoreWhatIsUsed, callback);
}

IRequest* EquipItem(const std::string& pinUuid, Callback<> callback) {
    return SendRequest<EquipItemResponse>(Casual("EquipmentApplyPin"), EquipItemRequest{.equipUuid = pinUuid},
                                          StoreWhatIsUsed, callback);
}

IRequest* NewEquipLevelUp(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback) {
    // The plain way to level up is the one that gives no other items as material.
    return EquipLevelUp(uuid, {}, std::move(callback));
}

IRequest* EquipLevelUp(const std::string& uuid, const std::vector<std::string>& materialEquipList,
                       Callback<std::optional<game::EquipItem>> callback) {
    return SendRequest<EquipLevelupResponse>(
        "EquipmentUpLevel", EquipLevelupRequest{.equipUuid = uuid, .materialEquipList = materialEquipList},
        [](const EquipLevelupResponse& reply) {
            Player().UpdateCurrencies(reply.coin, reply.cash);
            if (reply.levelUpItem) {
                // This must come before the updates below: after them the kept item would have the
                // new level already. From level 4 to 5 the count grows by one, and from 4 to 7
                // also by one. An item that isn't kept, or whose level is the same, doesn't count.
                const game::EquipItem* before = Equipment().GetEquipItem(reply.levelUpItem->uuid);
                if (before && before->level < reply.levelUpItem->level) Player().equipLevelupCnt++;
            }
            // Used balls go first, then what is left of the others is updated. The levelled item
            // comes last, so that its record stands even if `leftEquipList` names it too.
            Equipment().RemoveBalls(reply.usedEquipList);
            for (const game::EquipItem& left : reply.leftEquipList) Equipment().UpdateItem(left);
            Equipment().UpdateItem(reply.levelUpItem);
        },
        callback, &EquipLevelupResponse::levelUpItem);
}

IRequest* EquipUpgrade(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback) {
    return SendRequest<EquipUpgradeResponse>(
        "EquipmentUpStage", EquipUpgradeRquest{.equipUuid = uuid},
        [](const EquipUpgradeResponse& reply) {
            Equipment().UpdateItem(reply.afterUpgrade);
            Player().UpdateCurrencies(reply.coin, reply.cash);
            // Going up a stage can use materials besides money, so their new amounts come along.
            Player().UpdateMaterials(reply.materialList);
        },
        callback, &EquipUpgradeResponse::afterUpgrade);
}

IRequest* ResetEquipAttribute(const std::string& uuid, Callback<> callback) {
    return SendRequest<ResetEquipAttrResponse>(
        "EquipmentResetAttr", ResetEquipAttrRequest{.equipUuid = uuid},
        [](const ResetEquipAttrResponse& reply) {
            Equipment().UpdateItem(reply.equipItem);
            Player().UpdateCurrencies(reply.coin, reply.cash);
        },
        callback);
}

IRequest* LockEquipRequest(const std::string& uuid, bool lock, Callback<> callback) {
    return SendRequest<LockEquipResponse>(
        Casual("EquipmentLock"), game::LockEquipRequest{.equipUuid = uuid, .lockEquip = lock},
        [](const LockEquipResponse& reply) {
            Sync::Renew();
            // Takes the state from the reply, not from the `lock` that was asked for.
            Equipment().LockItem(reply.equipUuid, reply.locked);
        },
        callback);
}

IRequest* BuyPinDuration(int pinId, int buyDurationIndex, Callback<> callback) {
    // Only the index of the chosen duration is sent; the new balances and the changed pin come
    // back.
    return SendRequest<BuyPinDurationResponse>(
        "EquipmentAddPinDuration",
        BuyPinDurationRequest{.pinId = pinId, .buyDurationIndex = buyDurationIndex},
        [](const BuyPinDurationResponse& reply) {
            Player().UpdateCurrencies(reply.coin, reply.cash);
            Equipment().UpdateItem(reply.equipItem);
        },
        callback);
}

IRequest* FragmentCompound(const std::string& uuid, Callback<std::vector<RewardItem>> callback) {
    return SendRequest<FragmentCompoundResponse>(
        "FragmentCompoundStage", FragmentCompoundRquest{.fragmentUuid = uuid},
        [](const FragmentCompoundResponse& reply) {
            // With an empty list of balls there is no reward, yet the fragment may have changed,
            // and an older answer could undo that.
            Sync::Renew(); // even if no ball has come
            Player().GetRewardItem(reply.balls);
            // Without a fragment in the reply, the kept ones stay as they are.
            if (reply.fragment) Module<FragmentManager>::Instance()->RefreshData(*reply.fragment);
        },
        callback, &FragmentCompoundResponse::balls);
}

}
