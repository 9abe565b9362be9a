#include "game/shop/RewardFacts.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(RewardFacts)

Color ClassColour(const RewardItem& reward) {
    const int id = reward.itemId;
    switch (reward.type) {
    case ERewardItemType::Equip:
        if (const auto* row = FindRow<EquipmentData>(id)) return GameUtil::GetQualityColor(row->equipQuality);
        return {};
    case ERewardItemType::Fragment:
        if (const auto* row = FindRow<FragmentData>(id)) return GameUtil::GetQualityColor(row->equipQuality);
        return {};
    case ERewardItemType::Material:
        if (const auto* row = FindRow<UpgradeMaterialData>(id))
            return GameUtil::GetQualityColor(row->quality);
        return {};
    default:
        return GameUtil::GetQualityColor(EquipQuality::S);
    }
}

void RewardFacts::Show(const RewardItem& reward, float delay) {
    for (const Part<>* panel : {&ball, &note, &purse}) (*panel)->SetActive(false);
    CanvasGroup& group = CanvasGroup::Of(Owner());
    Tween::KillAll(group);
    group.alpha = 0;
    Tween::Fade(group, 1, 0.15f).SetDelay(delay);
    switch (reward.type) {
    case ERewardItemType::Equip:
        return ShowEquip(reward);
    case ERewardItemType::Material:
        if (const auto* row = FindRow<UpgradeMaterialData>(reward.itemId))
            return ShowNote(LocalizeKey::Get(row->description));
        return GameLog::LogErrorFormat("error material id {0}", reward.itemId);
    case ERewardItemType::Coin:
    case ERewardItemType::Cash:
        return ShowMoney(reward);
    case ERewardItemType::Fragment:
        return; // its card says all
    }
}

void RewardFacts::ShowNote(const std::string& text) {
    note->SetActive(true);
    words->SetText(text);
}

void RewardFacts::ShowEquip(const RewardItem& reward) {
    const auto* row = FindRow<EquipmentData>(reward.itemId);
    if (!row || !reward.equipItem)
        return GameLog::LogErrorFormat("Error equipment id or null equipmentItem {0}", reward.itemId);
    if (row->equipType == EquipType::Pin) {
        std::string text = LocalizeKey::Get(GameUtil::PinIntroKey(*row)); // how heavy they are
        const std::int64_t seconds = reward.equipItem->remainDuration;    // below 0: for ever
        if (seconds >= 0) text += Concat(" \u00a0·  ", GameUtil::GetDurationString(seconds));
        return ShowNote(text);
    }
    if (row->expBall) return ShowNote(LocalizeKey::Get(GameUtil::ExperienceBallKey(row->equipQuality)));
    if (row->equipType == EquipType::Ball) ShowBall(*reward.equipItem, row->coinAdd);
}

void RewardFacts::ShowBall(const EquipItem& item, float bonus) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(item);
    const int values[] = {info.size, info.weight, info.speed, info.trail};
    for (std::size_t i = 0; i < std::size(values); i++) ballAttrTxts[i]->SetText(std::to_string(values[i]));
    ball->SetActive(true);
    coins->SetActive(bonus > 0);
    coinAdd->SetText(GameUtil::GetBonusString(bonus));
}

// Counts from what the player had to what they have now.
void RewardFacts::ShowMoney(const RewardItem& reward) {
    constexpr float kDelay = 0.5f, kSeconds = 1;
    if (!Player().isMoneyKnown) return;
    const bool isCoin = reward.type == ERewardItemType::Coin;
    const std::int64_t now = SeenMoney(reward.type);
    const std::int64_t before = std::max(std::int64_t(0), now - reward.num);
    purse->SetActive(true);
    currencyImg->SetSprite(
        GameResManager::GetCurrencySprite(isCoin ? CurrencyType::Coin : CurrencyType::Cash));
    currencyTxt->SetText(GameUtil::FormatCurrency(before));
    Tween::KillAll(*currencyTxt);
    // The tween runs from 0 to 1, since a float hasn't enough digits for a large balance. It ends with
    // currencyTxt, which belongs to this view.
    const auto show = [this, before, now](float part) {
        const auto gained = std::int64_t(double(now - before) * double(part));
        currencyTxt->SetText(GameUtil::FormatCurrency(part < 1 ? before + gained : now));
    };
    Tween::Number(*currencyTxt, 0, 1, kSeconds, show).SetDelay(kDelay).SetEase(Ease::OutCubic);
}

}
