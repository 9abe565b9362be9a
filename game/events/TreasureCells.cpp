#include "game/events/TreasureCells.h"

#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/showcase/ShowcaseView.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TreasureCell)
REGISTER_COMPONENT(TreasureNode)
DEFINE_FIELDS(TreasureNode, type)
REGISTER_COMPONENT(TreasureBall)

// The names by which layouts set TreasureNode::type, in the order of Group.
static constexpr const char* kGroups[] = {"front", "mid", "behind", "all"};
static_assert(int(TreasureNode::Group::Front) == 0 &&
              int(TreasureNode::Group::All) == std::ssize(kGroups) - 1);
std::span<const char* const> NamesOf(TreasureNode::Group) { return kGroups; }

namespace {

// `id`: of what was won.
const Assets::Sprite& PictureOf(const TreasureItem& item, int id) {
    static_assert(int(ETokenItemType::Coin) == int(EItemType::Coin) &&
                  int(ETokenItemType::Fragment) == int(EItemType::Fragment)); // and so the four kinds between
    if (item.type < ETokenItemType::Box)
        return GameResManager::GetItemSprite({.id = id, .type = EItemType(item.type)});
    const auto* chest = item.type == ETokenItemType::Box ? FindRow<BoxData>(id) : nullptr;
    return chest ? GameResManager::GetChestIcon(chest->box_res)
                 : GameResManager::GetQualityCard(item.quality);
}

void ShowPrize(const TreasureItem& item, Image& icon, Text& num) {
    if (!item.award) return;
    icon.SetSprite(PictureOf(item, item.award->itemId));
    num.SetText(GameUtil::GetCountString(item.award->num));
}

}

void ShowTreasureBall(ShowcaseView& showcase, int id) {
    showcase.Show([id](EquipDisplaySceneControl& scene) { scene.SetupGiftBagBowlingBall(id, true, 1.2f); });
}

void TellOfTreasurePrize() {
    RaiseMoneyChanged();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
    SignalMgr::Raise<EGameEvent::ActivityRefresh>();
}

void TreasureCell::Show(const TreasureItem* opened, const std::string& chestPicture) {
    picture = chestPicture;
    jump->Stop(true);
    chest->SetSprite(picture);
    ApplyStyle(Owner(), opened ? "treasure-open" : "treasure-closed");
    if (opened) ShowPrize(*opened, *icon, *num);
}

Task TreasureCell::Open() {
    AudioManager::Instance().PlayEffect(AudioEnum::chestOpen);
    co_await jump->PlayUntilFinish();
    chest->SetSprite(picture + "_open");
    co_await Seconds(0.25);
}

void TreasureNode::Show(const TreasureItem& item) {
    card->SetSprite(GameResManager::GetQualityBackground(item.quality));
    ShowPrize(item, *icon, *num);
    ClearSelectAnim();
}

void TreasureNode::SetSelectAnim(float seconds) {
    AudioManager::Instance().PlayEffect(AudioEnum::find_treasure);
    light.Stop();
    SetSelect(true);
    light = CallAfter(*this, seconds, [this] { SetSelect(false); });
}

void TreasureNode::ClearSelectAnim() {
    light.Stop();
    SetSelect(false);
}

Task TreasureNode::Flash(float seconds, int times) {
    light.Stop();
    for (int i = 0; i < times; i++) {
        SetSelect(true);
        co_await Seconds(seconds);
        SetSelect(false);
        co_await Seconds(seconds);
    }
}

void TreasureBall::Show(const EquipmentData& ball, bool showsType) {
    icon->SetSprite(GameResManager::GetEquipSprite(ball.id));
    name->SetKey(ball.name);
    const bool becomesCoins = HasAllOf(ball.id); // the player's own can't get any better
    type->Owner().SetActive(showsType || becomesCoins);
    if (becomesCoins)
        type->SetText(LocalizeKey::Format("amount_coins", GameUtil::FormatCurrency(ball.ballWorth)));
    else
        type->SetKey(GameUtil::BallTypeKey(ball.ballType));
    SetSelected(false);
    SetChecked(false);
}

}
