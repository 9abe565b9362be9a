#include "game/ui/cells/EquipItemView.h"

#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Util.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EquipItemView)

namespace {
constexpr int kNoQuality = -1;
}

void EquipItemView::Show(const Assets::Sprite& picture, std::string name, std::string num, int quality) {
    icon->SetSprite(picture);
    nameTxt->SetText(name);
    numTxt->SetText(num);
    ballTypeTxt->SetText("");
    crest->Owner().SetActive(quality != kNoQuality);
    if (quality == kNoQuality) {
        card->SetSprite("card-d");
    } else {
        card->SetSprite(GameResManager::GetQualityBackground(quality));
        crest->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
        crestTxt->SetText(GameUtil::GetQualityLetter(quality));
    }
}

void EquipItemView::SetNewEquipmentData(const EquipmentData* row) {
    if (!row) return;
    equipConfig = row;
    Show(GameResManager::GetEquipSprite(row->id), LocalizeKey::Get(row->name), "", int(row->equipQuality));
}

void EquipItemView::SetNum(int num) { numTxt->SetText(GameUtil::GetCountString(num)); }

void EquipItemView::ShowTopInfo() {
    if (equipConfig) ballTypeTxt->SetText(LocalizeKey::Get(GameUtil::BallTypeKey(equipConfig->ballType)));
}

void EquipItemView::SetNewItem(const Item& item) {
    const std::string number = GameUtil::GetCountString(item.num);
    switch (item.type) {
    case EItemType::Coin:
        return SetNewRewardItem({.type = ERewardItemType::Coin, .num = item.num});
    case EItemType::Cash:
        return SetNewRewardItem({.type = ERewardItemType::Cash, .num = item.num});
    case EItemType::Equip:
        return SetNewRewardItem({.type = ERewardItemType::Equip, .itemId = item.id, .num = item.num});
    case EItemType::Material:
        return SetNewRewardItem({.type = ERewardItemType::Material, .itemId = item.id, .num = item.num});
    case EItemType::Fragment:
        return SetNewRewardItem({.type = ERewardItemType::Fragment, .itemId = item.id, .num = item.num});
    case EItemType::Card:
        return Show(GameResManager::GetQualityCard(item.id), "", number, item.id);
    case EItemType::FragmentCard:
        return Show(GameResManager::GetCommonFragmentSprite(item.id),
                    LocalizeKey::Get(GameUtil::GetCommonFragmentDesc(EquipQuality(item.id))), number,
                    item.id);
    }
}

void EquipItemView::SetNewRewardItem(const RewardItem& reward) {
    equipConfig = nullptr;
    switch (reward.type) {
    case ERewardItemType::Coin:
        return Show(GameResManager::GetCurrencySprite(CurrencyType::Coin),
                    LocalizeKey::Get(LocalizeKey::COIN), GameUtil::GetCountString(reward.num), kNoQuality);
    case ERewardItemType::Cash:
        return Show(GameResManager::GetCurrencySprite(CurrencyType::Cash),
                    LocalizeKey::Get(LocalizeKey::CASH), GameUtil::GetCountString(reward.num), kNoQuality);
    case ERewardItemType::Equip: {
        auto* row = FindRow<EquipmentData>(reward.itemId);
        SetNewEquipmentData(row);
        if (!row) return;
        if (row->equipType == EquipType::Ball) {
            ShowTopInfo();
            SetNum(reward.num);
        } else {
            std::int64_t left = reward.equipItem ? reward.equipItem->remainDuration : -1;
            numTxt->SetText(left < 0 ? LocalizeKey::durationInfinite() : Util::GetShortTimeString(left));
        }
        return;
    }
    case ERewardItemType::Material:
        if (auto* row = FindRow<UpgradeMaterialData>(reward.itemId))
            Show(GameResManager::GetMaterialSprite(row->id), LocalizeKey::Get(row->name),
                 GameUtil::GetCountString(reward.num), int(row->quality));
        return;
    case ERewardItemType::Fragment:
        if (auto* row = FindRow<FragmentData>(reward.fragmentItem ? reward.fragmentItem->id : reward.itemId))
            Show(GameResManager::GetFragmentSprite(row->id), LocalizeKey::Get(row->name),
                 GameUtil::GetCountString(reward.num), int(row->equipQuality));
        return;
    }
}

}
