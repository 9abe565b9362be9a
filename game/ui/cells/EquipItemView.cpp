/*
 * Draws balls, pins, rewards and other items in one kind of cell. Public setters look up the table
 * row and end in Show, directly or through ShowItem or ShowRow. Show clears the cell, sets picture
 * and texts and lets ShowNewMask draw the card for its class. Only then do the setters add level,
 * stars, time or marks, since clearing takes these away. ShowRow also keeps the row and the owned
 * item, which later calls such as ShowType, SetLockInfo and SetViewed read.
 */
#include "game/ui/cells/EquipItemView.h"

#include "common/rules/OfferedExperience.h"
#include "common/tables/RewardTables.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EquipItemView)
REGISTER_COMPONENT(EquipItemViewWithQulity)

namespace {

// Money is shown with this: ShowNewMask then hides the crest and takes the plain card.
constexpr int kNoQuality = -1;
constexpr Color kPlain, kAsleep{0.42f, 0.38f, 0.55f}; // of the picture
constexpr float kLargeIcon = 1.15f, kSmallIcon = 0.86f;

// Drops fractions and stops at 0, so 59.9 seconds count as 59 and time that has run out as 0.
std::string TimeLeft(double seconds, bool isForGood) {
    if (isForGood) return LocalizeKey::durationInfinite();
    return GameUtil::GetDurationString(std::max(std::int64_t(0), std::int64_t(seconds)));
}

}

void EquipItemView::OnCreate() {
    // The handler is called through a copy, which stays alive even if the call replaces
    // clickHandler.
    const std::function<void()> onClick = [this] {
        if (const auto handler = clickHandler) handler(*this); // it may fill the card anew, and set another
    };
    if (itemBtn) itemBtn->clicked.Connect(this, onClick);
    Clear();
}

// Takes a cell back to a neutral state, so that nothing of its last item shows through: no marks,
// full icon size, and pressable. The click handler and the index stay.
void EquipItemView::Clear() {
    equipConfig = nullptr;
    equipItem.reset();
    for (const Part<>* mark : {&levelGo, &useGo, &lockSign, &arrow, &redDot, &selectGo, &checkedGo, &clock})
        (*mark)->SetActive(false);
    experience->Owner().SetActive(false);
    starView->Owner().SetActive(false);
    chooseToggle->Owner().SetActive(false);
    ballTypeTxt->SetText("");
    SetInteractable(true);
    SetIconScale(1);
}

void EquipItemView::Show(const Assets::Sprite& picture, const std::string& name, const std::string& num,
                         int newQuality) {
    Clear();
    // Set before ShowNewMask, which picks the card and the crest by it.
    quality = newQuality;
    icon->SetSprite(picture);
    nameTxt->SetText(name);
    numTxt->SetText(num);
    ShowNewMask(false);
}

void EquipItemView::ShowItem(const Item& item, const std::string& num, int newQuality) {
    Show(GameResManager::GetItemSprite(item), GameUtil::GetItemName(item), num, newQuality);
}

// ---- balls and pins

void EquipItemView::ShowRow(const EquipmentData& row, std::optional<EquipItem> item,
                            EquipQuality shownQuality) {
    // Only an owned ball can have the other picture, since EnableEffect needs the item.
    const bool isLit = item && row.equipType == EquipType::Ball && EnableEffect(*item);
    Show(isLit ? Assets::FindThing(row.iconAfter) : GameResManager::GetEquipSprite(row.id), "", "",
         int(shownQuality));
    // These three lines must follow Show: it writes an empty name, and its Clear forgets the row
    // and the item.
    nameTxt->SetKey(row.name);
    equipConfig = &row;
    equipItem = std::move(item);
}

void EquipItemView::ShowLevel(const std::string& level) {
    levelGo->SetActive(true);
    levelTxt->SetText(level);
}

void EquipItemView::SetNewEquipmentData(const EquipmentData* row) {
    if (!row) return;
    ShowRow(*row, {}, row->equipQuality);
    // Pins end here, with picture, name and class; level and type are for balls.
    if (row->equipType != EquipType::Ball) return;
    ShowLevel(std::to_string(row->baseLevel));
    // With no owner there is nothing to count, so the place of the number tells the type.
    numTxt->SetKey(GameUtil::BallTypeKey(row->ballType));
}

void EquipItemView::SetNewEquipItemInList(const EquipItem& item) {
    const auto* row = FindRow<EquipmentData>(item.id);
    if (!row) return;
    ShowRow(*row, item, ClassOf(item));
    redDot->SetActive(Equipment().IsNewEquipment(item.uuid));
    // Balls that serve as experience show how many there are, in place of level, progress and use.
    if (row->expBall) return SetNum(CountOfExperienceBalls(item));
    SetUse(Equipment().IsEquipInUse(item.id));
    ShowLevel(std::to_string(item.level));
    experience->Owner().SetActive(true);
    experience->ShowLevel(item);
    const bool isReady = CanLevelUp(item);
    arrow->SetActive(isReady);
    if (isReady) redDot->SetActive(false); // both have the same place
}

void EquipItemView::SetEquipData(const EquipmentData& row) { ShowRow(row, {}, row.equipQuality); }

void EquipItemView::SetEquipItem(const EquipItem& item) {
    const auto* row = FindRow<EquipmentData>(item.id);
    if (!row) return GameLog::LogErrorFormat("Error equipment id {0}", item.id);
    const bool isBall = row->equipType == EquipType::Ball;
    ShowRow(*row, item, ClassOf(item));
    SetUse(Equipment().IsItemEquiped(item.uuid));
    SetLock(item.locked);
    redDot->SetActive(Equipment().IsNewEquipment(item.uuid));
    if (row->expBall) return SetNum(CountOfExperienceBalls(item));
    starView->Owner().SetActive(isBall);
    // Balls end here. What follows is the time left, which only pins show.
    if (isBall) return starView->SetLevel(item.level);
    // A negative duration means that the pins don't run out: no clock, and the text for an endless
    // time.
    const bool isForGood = item.remainDuration < 0;
    clock->SetActive(!isForGood);
    numTxt->SetText(TimeLeft(Equipment().GetPinDuration(item.uuid), isForGood));
}

// Builds on SetEquipItem and then changes its marks: the sign for being in use goes, and the box
// to tick appears unless the item is locked. A locked one can't be pressed either.
void EquipItemView::SetEquipLevelupItem(const EquipItem& item) {
    SetEquipItem(item);
    // SetEquipItem leaves the cell as it was for an unknown id, so its marks must stay untouched
    // as well.
    if (!FindRow<EquipmentData>(item.id)) return;
    SetUse(false);
    chooseToggle->Owner().SetActive(!item.locked);
    SetChoosed(false);
    SetInteractable(!item.locked);
}

void EquipItemView::SetEquipMaxPreview(const EquipItem& item) {
    const auto* row = FindRow<EquipmentData>(item.id);
    if (!row || row->equipType != EquipType::Ball) return;
    constexpr int kStars = 5;
    // The class comes from the row's upgradeQuality and not from the item, as the preview shows
    // where the ball can end.
    ShowRow(*row, item, row->upgradeQuality);
    // ShowRow picks this picture only if EnableEffect holds for the item; the preview needs it in
    // any case.
    icon->SetSprite(Assets::FindThing(row->iconAfter));
    starView->Owner().SetActive(true);
    starView->SetLevel(kStars);
}

void EquipItemView::SetNewCommonEquipmentDisplay(const EquipItem& item) {
    const auto* row = FindRow<EquipmentData>(item.id);
    if (!row) return;
    ShowRow(*row, item, ClassOf(item));
    // Has to come after ShowRow, which sets the scale back to 1.
    SetIconScale(kLargeIcon);
    if (row->equipType == EquipType::Ball) ShowLevel(std::to_string(item.level));
}

void EquipItemView::SetNewCommonEquipmentDisplay(const EquipmentData& row, int) {
    ShowRow(row, {}, row.equipQuality);
    SetIconScale(kLargeIcon);
}

// ---- anything

void EquipItemView::SetNewItem(const Item& item) {
    const std::string number = GameUtil::GetCountString(item.num);
    switch (item.type) {
    case EItemType::Card:
        // The id of a card is its class and not a row in a table.
        return ShowItem(item, number, item.id);
    case EItemType::FragmentCard: {
        // Here the id names a row of WheelData, and that row tells the class of the pieces.
        // Without such a row, class 0 is shown.
        auto* prize = FindRow<WheelData>(item.id);
        const int pieces = prize ? prize->PiecesQuality : 0;
        return ShowItem({.id = pieces, .type = EItemType::FragmentCard}, number, pieces);
    }
    default:
        // Other types go through the code for rewards, so both kinds of record look alike in a
        // cell.
        return SetNewRewardItem(GameUtil::ItemToRewardItem(item));
    }
}

void EquipItemView::SetNewRewardItem(const RewardItem& reward) {
    const std::string number = GameUtil::GetCountString(reward.num);
    switch (reward.type) {
    case ERewardItemType::Coin: {
        ShowItem({.type = EItemType::Coin}, number, kNoQuality);
        // They may come in place of a ball that is at its top level.
        const auto* ball = reward.itemId > 0 ? FindRow<EquipmentData>(reward.itemId) : nullptr;
        // Replaces the name that ShowItem has just written, while the picture and the number
        // remain those of coins.
        if (ball) nameTxt->SetText(LocalizeKey::Format("ball_in_coins", LocalizeKey::Get(ball->name)));
        return;
    }
    case ERewardItemType::Cash:
        return ShowItem({.type = EItemType::Cash}, number, kNoQuality);
    case ERewardItemType::Equip:
        return ShowEquipReward(reward);
    case ERewardItemType::Material:
        // An id without a row leaves the cell as it is, here and for fragments.
        if (auto* row = FindRow<UpgradeMaterialData>(reward.itemId))
            ShowItem({.id = row->id, .type = EItemType::Material}, number, int(row->quality));
        return;
    case ERewardItemType::Fragment:
        // The fragment that comes with the reward goes before the bare id.
        if (auto* row = FindRow<FragmentData>(reward.fragmentItem ? reward.fragmentItem->id : reward.itemId))
            ShowItem({.id = row->id, .type = EItemType::Fragment}, number, int(row->equipQuality));
        return;
    }
}

void EquipItemView::ShowEquipReward(const RewardItem& reward) {
    const std::optional<EquipItem>& item = reward.equipItem;
    // A reward may bring the finished item or just an id. The item goes first, and its own class
    // is shown in place of the row's.
    const auto* row = FindRow<EquipmentData>(item ? item->id : reward.itemId);
    if (!row) return;
    ShowRow(*row, item, item ? ClassOf(*item) : row->equipQuality);
    if (row->equipType == EquipType::Ball) {
        ShowTopInfo();
        SetNum(reward.num);
    } else {
        // Without an item, -1 stands for pins that don't run out. Zero is read the same way here.
        const std::int64_t left = item ? item->remainDuration : -1;
        numTxt->SetText(TimeLeft(double(left), left <= 0));
    }
}

void EquipItemView::SetMaterial(int materialId) {
    auto* row = FindRow<UpgradeMaterialData>(materialId);
    if (!row) return GameLog::LogErrorFormat("Error material id {0}", materialId);
    ShowItem({.id = row->id, .type = EItemType::Material}, "", int(row->quality));
}

// ---- marks

void EquipItemView::SetInteractable(bool reacts) {
    // The button is optional in the layout, so a cell without one ignores this.
    if (itemBtn) itemBtn->SetInteractable(reacts);
}
void EquipItemView::SetChoosed(bool on) { chooseToggle->SetSprite(on ? "check-on" : "check-off"); }
void EquipItemView::SetNum(int num) { numTxt->SetText(GameUtil::GetCountString(num)); }
void EquipItemView::SetIconScale(float scale) { icon->Owner().SetLocalScale({scale, scale, 1}); }

void EquipItemView::ShowType() {
    // Other items have no row, and balls that serve as experience show no type.
    if (equipConfig && !equipConfig->expBall)
        ballTypeTxt->SetKey(GameUtil::BallTypeKey(equipConfig->ballType));
}

void EquipItemView::ShowTopInfo() {
    levelGo->SetActive(false); // it needs the room
    ShowType();
    if (equipConfig) SetIconScale(kSmallIcon);
}

void EquipItemView::SetViewed() {
    // Only an owned item can be marked as viewed; the dot goes in any case.
    if (equipItem) Equipment().MarkEquipViewed(equipItem->uuid);
    redDot->SetActive(false);
}

// Draws card, crest and icon colour afresh from the stored quality, so it can be switched on and
// off without filling the cell again. Both ways it removes the unlock icon and text.
void EquipItemView::ShowNewMask(bool on) {
    const bool hasQuality = quality != kNoQuality;
    if (on)
        card->SetSprite(Assets::FindSprite("card-lock"));
    else
        card->SetSprite(hasQuality ? GameResManager::GetQualityBackground(quality)
                                   : Assets::FindSprite("card-d"));
    crest->Owner().SetActive(hasQuality);
    if (hasQuality) {
        crest->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
        crestTxt->SetText(GameUtil::GetQualityLetter(quality));
    }
    icon->color = on ? kAsleep : kPlain;
    unlockEloIcon->Owner().SetActive(false);
    unlockEloNameTxt->SetText("");
}

void EquipItemView::SetLockInfo() {
    if (!equipConfig) return;
    // Comes first, because it empties the unlock icon and text that are filled below.
    ShowNewMask(true);
    levelGo->SetActive(false);
    numTxt->SetText("");
    const auto unlock = GameUtil::GetUnlockInfo(*equipConfig);
    // A negative eloId means that no league icon belongs to it; the text is still shown.
    unlockEloIcon->Owner().SetActive(unlock.eloId >= 0);
    if (unlock.eloId >= 0) unlockEloIcon->SetSprite(GameResManager::GetEloIconById(unlock.eloId));
    unlockEloNameTxt->SetText(unlock.text);
}

// ---- the small one

void EquipItemViewWithQulity::SetNewCommonEquipmentDisplay(const EquipmentData& row, int count) {
    equipConfig = &row;
    card->SetSprite(GameResManager::GetQualityCard(int(row.equipQuality)));
    icon->SetSprite(GameResManager::GetEquipSprite(row.id));
    nameTxt->SetKey(row.name);
    // A single one goes without a number, and the empty text removes that of an earlier item.
    number->SetText(count > 1 ? GameUtil::GetCountString(count) : "");
}

}
