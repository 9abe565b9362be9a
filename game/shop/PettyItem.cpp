/*
 * Shows one daily pack: what is inside, how many are left and its price. RefreshItem sets id and
 * things first, and the functions for the two cells and the price read them afterwards. Nothing is
 * bought here: a press raises bought, a touch on a chest raises chestAsked, and PettyWnd acts on
 * both.
 */
#include "game/shop/PettyItem.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PettyItem)

void PettyItem::RefreshItem(const LimitedPackData& pack) {
    id = pack.id;
    things = PerttyManager::ConstructPackDatas(id);
    for (std::size_t place : {0, 1}) ShowThing(place);
    const int left = Perks().LeftOf(pack); // below 0: as many as wanted
    const bool isFree = pack.purchaseId == 0, isSoldOut = left == 0;
    CanvasGroup::Of(Owner()).tone = isSoldOut ? 1 : 0; // grey, or in colour
    txtState->Owner().SetActive(!isSoldOut);
    txtState->SetText(left < 0 ? LocalizeKey::Get("subscription_no_limit")
                               : LocalizeKey::Format("subscription_buy_limit", left));
    txtTip->Owner().SetActive(isSoldOut);
    txtTip->SetKey(isFree ? "activity_availabel_tomorrow" : "activity_can_buy_tomorrow");
    buy->Owner().SetActive(!isSoldOut);
    discount->SetActive(!isFree && !isSoldOut && pack.discount > 0);
    txtDiscount->SetText(GameUtil::GetDiscountString(pack.discount));
    // The dot counts free packs that can still be taken; for a paid pack it gets 0.
    redDot->ShowCount(isFree ? left : 0);
    const bool isGreenOrBlue = pack.packColor == 1 || pack.packColor == 2;
    constexpr int kOrange = 3;
    // Colours 1 and 2 give "pack_1" and "pack_2"; other values fall back to "pack_3".
    imgIcon->SetSprite(Concat("pack_", isGreenOrBlue ? pack.packColor : kOrange));
    ShowPrice(pack);
}

void PettyItem::ShowPrice(const LimitedPackData& pack) {
    const bool isFree = pack.purchaseId == 0;
    const Cost cost = isFree ? Cost() : Cost{.type = CostType::CP, .num = 1, .id = pack.purchaseId};
    // The id is copied into the action, so a press reports the pack that this price was set for.
    buy->Sell(cost, "", [this, sold = id] { bought.Raise(sold); }, pack.discount);
    // Set after Sell, so that this word is the last text put on the button.
    if (isFree) buy->SetPriceText(LocalizeKey::Get("limited_pack_free"));
    ApplyStyle(buy->Owner(), isFree ? "pack-free" : "pack-paid");
}

void PettyItem::ShowThing(std::size_t place) {
    UICommonItemView_S& cell = Cell(place);
    cell.Owner().SetActive(place < things.size());
    if (place >= things.size()) return;
    const PackData& thing = things[place];
    constexpr int kShards = 1000; // the ids of shards are this and the class of their ball
    switch (thing.type) {
    case ETokenItemType::Cash:
        return cell.SetCurrency(CurrencyType::Cash, thing.num);
    case ETokenItemType::Coin:
        return cell.SetCurrency(CurrencyType::Coin, thing.num);
    case ETokenItemType::Fragment:
        // The id 1003 stands for shards of class 3.
        return cell.SetFragment(thing.id - kShards, thing.num);
    case ETokenItemType::Box:
        return cell.SetChest(thing.id, thing.num);
    default:
        cell.Owner().SetActive(false); // packs hold nothing else
    }
}

void PettyItem::OnThing(std::size_t place) {
    // The place is checked because a pack may hold fewer than two things. Touches on anything but
    // a chest do nothing.
    const bool isChest = place < things.size() && things[place].type == ETokenItemType::Box;
    if (isChest) chestAsked.Raise(things[place].id, &Cell(place).Owner());
}

}
