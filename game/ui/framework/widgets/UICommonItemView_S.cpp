/*
 * Turns different kinds of rewards into one picture and one text. The public setters look up a
 * sprite and a string and pass them to Show, while the two SetRewardItem overloads choose the
 * setter by type. Where a table is asked first, a missing row means that Show isn't reached and
 * the former content stays.
 */
#include "game/ui/framework/widgets/UICommonItemView_S.h"

#include "common/tables/ShopTables.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UICommonItemView_S)

void UICommonItemView_S::Show(const Assets::Sprite& picture, const std::string& text) {
    icon->SetSprite(picture);
    nameTxt->SetText(text);
    // New content clears the mark, so SetOwned(true) has to come after the setter that fills the
    // cell.
    SetOwned(false);
}

void UICommonItemView_S::SetOwned(bool owned) {
    if (ownSign) ownSign->SetActive(owned);
}

void UICommonItemView_S::SetCurrency(CurrencyType type, std::int64_t num) {
    Show(GameResManager::GetCurrencySprite(type), GameUtil::GetCountString(num));
}
void UICommonItemView_S::SetCard(int qualityId, int num) {
    Show(GameResManager::GetItemSprite({.id = qualityId, .type = EItemType::Card}),
         GameUtil::GetCountString(num));
}
void UICommonItemView_S::SetFragment(int qualityId, int num) {
    Show(GameResManager::GetCommonFragmentSprite(qualityId), GameUtil::GetCountString(num));
}

void UICommonItemView_S::SetChest(int boxId, int num) {
    if (auto* row = FindRow<BoxData>(boxId))
        Show(GameResManager::GetChestIcon(row->box_res), GameUtil::GetCountString(num));
}

void UICommonItemView_S::SetEquip(int id) {
    // Equipment shows its name where the others show a number, so the reward's `num` plays no
    // part.
    if (auto* row = FindRow<EquipmentData>(id))
        Show(GameResManager::GetEquipSprite(id), LocalizeKey::Get(row->name));
}

void UICommonItemView_S::SetRewardItem(const RewardItem& reward) {
    // A type without a case here changes nothing in the cell, not even the owned mark.
    switch (reward.type) {
    case ERewardItemType::Coin:
        return SetCurrency(CurrencyType::Coin, reward.num);
    case ERewardItemType::Cash:
        return SetCurrency(CurrencyType::Cash, reward.num);
    case ERewardItemType::Equip:
        return SetEquip(reward.itemId);
    case ERewardItemType::Material:
        // The row serves only as proof that the id exists; picture and text don't need it.
        if (FindRow<UpgradeMaterialData>(reward.itemId))
            Show(GameResManager::GetMaterialSprite(reward.itemId), GameUtil::GetCountString(reward.num));
        return;
    case ERewardItemType::Fragment:
        if (auto* row = FindRow<FragmentData>(reward.itemId))
            Show(GameResManager::GetFragmentSprite(reward.itemId),
                 LocalizeKey::Format("item_count", LocalizeKey::Get(row->name),
                                     GameUtil::GetCountString(reward.num)));
        return;
    }
}

void UICommonItemView_S::SetRewardItem(EItemType type, int numOrId) {
    if (type == EItemType::Card) return SetCard(numOrId, 1);
    // Shards leave here without a picture: the cell keeps what it showed and loses only the owned
    // mark.
    if (type == EItemType::Fragment || type == EItemType::FragmentCard) return SetOwned(false);
    const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
    // The one number is read in two ways: 500 with Coin becomes an amount of 500, while 12 with
    // Equip becomes the item 12, once.
    SetRewardItem(GameUtil::ItemToRewardItem({.id = numOrId, .type = type, .num = isMoney ? numOrId : 1}));
}

}
