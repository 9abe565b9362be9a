/*
 * Draws the days of the seven-day gifts: a card with its prize and state, and the larger view for
 * a ball on the last day. Both take their state from StateOf, which reads the shared Bonus() data,
 * so they have to be set again when that changes. Nothing is taken here: a click on a card raises
 * a signal, and the bonus window does the rest.
 */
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
    // With currentIndex 3, days 0 to 2 are Taken and 4 to 6 are Later. Day 3 is Today while
    // canReward holds and Taken after that. Without data, each day counts as Later.
    if (!days || dayIndex > days->currentIndex) return Day::Later;
    return dayIndex == days->currentIndex && days->canReward ? Day::Today : Day::Taken;
}

// Of what kind a prize is that the tables don't know; null if they do.
const char* UnknownKind(const Item& prize) {
    // Only kinds whose number is an id of a row are looked up. Money passes, since its number is
    // an amount.
    if (prize.type == EItemType::Card && !FindRow<QualityData>(prize.id)) return "card";
    if (prize.type == EItemType::Equip && !FindRow<EquipmentData>(prize.id)) return "equip";
    if (prize.type == EItemType::Material && !FindRow<UpgradeMaterialData>(prize.id)) return "material";
    return nullptr;
}

// Indexes start at 0 and the text at 1, so index 6 reads as day 7.
std::string DayText(int dayIndex) { return LocalizeKey::Format("seven_days_num", dayIndex + 1); }

}

// ---- a day

void SevenDayRewardItemView::OnClick() { SignalMgr::Raise<EGameEvent::ClickSevenRewardItem>(); }

void SevenDayRewardItemView::SetSevenDayConfigId(int id, int dayIndex) {
    dayTxt->SetText(DayText(dayIndex));
    // If the prize can't be shown, this logs an error and keeps the old picture, but the state
    // below is still set.
    ShowReward(id);
    const Day state = StateOf(dayIndex);
    ApplyStyle(Owner(), state == Day::Today ? "day-today" : "day-plain");
    maskGo->SetActive(state == Day::Taken);
    // Only the card of today can be clicked, and only while its gift is there to take.
    itemBtn->SetEnabled(state == Day::Today);
}

void SevenDayRewardItemView::Show(const Assets::Sprite& picture, const std::string& number, float scale) {
    icon->SetSprite(picture);
    // Set on each call, so that a card which once showed equipment at 1.1 goes back to 1 for
    // another prize.
    icon->Owner().SetLocalScale({scale, scale, 1});
    numTxt->SetText(number);
}

void SevenDayRewardItemView::ShowReward(int id) {
    const auto* row = FindRow<SevenRewardData>(id);
    if (!row) return GameLog::LogErrorFormat("Cannot get seven reward id {0}", id);
    // The id is numOrId for money as well, though it is an amount there; the cases below read it
    // as one.
    const Item prize{.id = row->numOrId, .type = row->rewardType};
    // Checked before the picture and name are asked for, which need a known id.
    if (const char* kind = UnknownKind(prize))
        return GameLog::LogErrorFormat("{0} seven reward config error {1} id {2}", row->id, kind, prize.id);
    const Assets::Sprite picture = GameResManager::GetItemSprite(prize);
    switch (prize.type) {
    case EItemType::Coin:
    case EItemType::Cash:
        return Show(picture, GameUtil::GetCountString(row->numOrId));
    case EItemType::Card:
        return Show(picture, "x1");
    case EItemType::Equip:
        return Show(picture, GameUtil::GetItemName(prize), 1.1f);
    case EItemType::Material:
        return Show(picture, GameUtil::GetItemName(prize));
    default:
        break; // nobody gives shards for a day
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
    // The values are matched to the children of attributes by place alone, so a change of order
    // here needs the same change in the layout.
    const int points[] = {info.size, info.weight, info.speed, info.trail}; // in the order of the layout
    for (std::size_t i = 0; i < std::size(points); i++)
        NeedDeep(*attributes->Children().at(i), "value").Need<Text>().SetText(std::to_string(points[i]));
    // A ball that adds no coins has no line for them.
    coinLine->SetActive(row.coinAdd > 0);
    coinAddTxt->SetText(GameUtil::GetBonusString(row.coinAdd));
    // This view has no button of its own, so Today and Later look the same; the gift is taken with
    // the window's buttons.
    maskGo->SetActive(StateOf(kLastDay) == Day::Taken);
}

}
