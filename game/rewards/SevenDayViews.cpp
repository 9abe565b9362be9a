#include "game/rewards/SevenDayViews.h"

#include "common/tables/RewardTables.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(SevenDayRewardItemView)
REGISTER_COMPONENT(SevenDayRewardEquipView)

namespace {

enum class Day { Taken, Today, Later }; // Today: the gift can be taken now

Day StateOf(int dayIndex) {
    const SevenDayInfo* days = Bonus().GetSevenDayInfo();
    if (!days || dayIndex > days->currentIndex) return Day::Later;
    return dayIndex == days->currentIndex && days->canReward ? Day::Today : Day::Taken;
}

std::string DayText(int dayIndex) { return LocalizeKey::Format("seven_days_num", dayIndex + 1); }

}

// ---- a day

void SevenDayRewardItemView::OnClick() { SignalMgr::Raise<EGameEvent::ClickSevenRewardItem>(); }

void SevenDayRewardItemView::SetSevenDayConfigId(int id, int dayIndex) {
    dayTxt->SetText(DayText(dayIndex));
    ShowReward(id);
    const Day state = StateOf(dayIndex);
    ApplyStyle(Owner(), state == Day::Today ? "day-today" : "day-plain");
    maskGo->SetActive(state == Day::Taken);
    itemBtn->SetEnabled(state == Day::Today);
}

void SevenDayRewardItemView::Show(const Assets::Sprite& picture, const std::string& number, float scale) {
    icon->SetSprite(picture);
    icon->Owner().SetLocalScale({scale, scale, 1});
    numTxt->SetText(number);
}

void SevenDayRewardItemView::ShowReward(int id) {
    const auto* row = FindRow<SevenRewardData>(id);
    if (!row) return GameLog::LogErrorFormat("Cannot get seven reward id {0}", id);
    const auto wrong = [row](const char* kind) {
        GameLog::LogErrorFormat("{0} seven reward config error {1} id {2}", row->id, kind, row->numOrId);
    };
    const Item prize{.id = row->numOrId, .type = row->rewardType};
    switch (row->rewardType) {
    case EItemType::Coin:
    case EItemType::Cash:
        return Show(GameResManager::GetItemSprite(prize), GameUtil::GetCountString(row->numOrId));
    case EItemType::Card:
        if (FindRow<QualityData>(prize.id)) return Show(GameResManager::GetItemSprite(prize), "x1");
        return wrong("card");
    case EItemType::Equip:
        if (FindRow<EquipmentData>(prize.id))
            return Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize), 1.1f);
        return wrong("equip");
    case EItemType::Material:
        if (FindRow<UpgradeMaterialData>(prize.id))
            return Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize));
        return wrong("material");
    default:
        break;
    }
}

// ---- the ball

void SevenDayRewardEquipView::SetSevenDayEquip(const EquipmentData& row) {
    constexpr int kLastDay = 6;
    const int quality = int(row.equipQuality);
    dayTxt->SetText(DayText(kLastDay));
    equipNameTxt->SetKey(row.name);
    equipIcon->SetSprite(GameResManager::GetEquipSprite(row.id));
    equipCard->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
    crestTxt->SetText(GameUtil::GetQualityLetter(quality));
    qualityBackground->SetSprite(GameResManager::GetQualityBackground(quality));
    levelStartView->SetLevel(1);
    const EquipAttributeInfo info = GetEquipAttributeInfo(row);
    const int points[] = {info.size, info.weight, info.speed, info.trail}; // in the order of the layout
    for (std::size_t i = 0; i < std::size(points); i++)
        NeedDeep(*attributes->Children().at(i), "value").Need<Text>().SetText(std::to_string(points[i]));
    coinLine->SetActive(row.coinAdd > 0);
    coinAddTxt->SetText(Format("+{0:P0}", row.coinAdd));
    maskGo->SetActive(StateOf(kLastDay) == Day::Taken);
}

}
