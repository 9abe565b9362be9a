#include "game/shop/ShopChestItems.h"

#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

#include <numeric>

using namespace engine;

namespace game {

REGISTER_COMPONENT(ShopChestItemView)
REGISTER_COMPONENT(ShopChestItemShowContent)

void ShowHotTag(Object& tag, HotTag kind) {
    tag.SetActive(kind != HotTag::None);
    NeedInside<Text>(tag, true).SetKey(kind == HotTag::Hot ? "hot_sell" : "shop_recommend");
}

void ShopBoxItem::OnCreate() {
    sale->bought.Connect(this, &ShopBoxItem::OnBought);
    remainTime->ended.Connect(&Shop(), &ShopDataKeeper::AskAnew);
}

void ShopBoxItem::SetData(const ShopData& row) {
    config = &row;
    RefreshView();
}

void ShopBoxItem::RefreshView() {
    const auto* box = FindRow<BoxData>(config->itemId);
    sale->Show(box ? config : nullptr); // without a box, nothing is sold
    if (!box) return;
    nameTxt->SetKey(box->name);
    boxIcon->SetSprite(GameResManager::GetChestIcon(box->box_res));
    chestBoardImg->SetSprite(GameResManager::GetChestBoardTexture(box->board));
    ShowHotTag(*hotGo, config->isHot);
    const double seconds = Shop().GetShopBoxRemainTime(config->id);
    remaining->SetActive(seconds > 0);
    if (seconds > 0) remainTime->CountDown(Countdown(seconds));
    ShowContents(*box);
}

// ---- random contents

void ShopChestItemView::ShowContents(const BoxData& box) {
    descriptionTxt->SetText(SummaryOf(box));
    constexpr int kOfferWithNote = 20; // the row of ShopData with a note on what ten chests bring
    const bool hasNote = Row()->id == kOfferWithNote;
    tenNote->Owner().SetActive(hasNote);
    ApplyStyle(Owner(), hasNote ? "chest-with-note" : "chest-plain");
    if (hasNote) tenNote->SetKey(LocalizeKey::Hallow_box_2020_x10_des);
}

void ShopChestItemView::OnChest() {
    if (Row()) UIManager::Instance().ShowPopupWindow(EWindow::ShopChestPopup, ShowOption::Data(*Row()));
}

// ---- contents that are told

void ShopChestItemShowContent::ShowContents(const BoxData& box) {
    const bool isSpecial = // the tables only mark it in the term of its name
        box.name.find("lengend") != box.name.npos || box.name.find("2020") != box.name.npos;
    ApplyStyle(NeedChild(Owner(), "name"), isSpecial ? "chest-name-special" : "chest-name");
    ShowMoney(box);
    ShowThings(box);
    ShowClasses(box);
}

// The most money that can be inside.
void ShopChestItemShowContent::ShowMoney(const BoxData& box) {
    const bool isCash = box.cashRatio > 0;
    const std::vector<int>& range = isCash ? box.cashRange : box.coinRange;
    moneyIcon->SetSprite(GameResManager::GetCurrencySprite(isCash ? CurrencyType::Cash : CurrencyType::Coin));
    moneyNumber->SetText(GameUtil::GetCountString(range.empty() ? 0 : range.back()));
}

// How many things are inside. A text describes random ones; a FixedBox has balls, whose classes are shown.
void ShopChestItemShowContent::ShowThings(const BoxData& box) {
    const bool isRandom = box.type == BoxType::RandomInFixedNumber;
    classes->SetActive(!isRandom);
    description->Owner().SetActive(isRandom);
    description->SetKey(box.description);
    const int balls = std::accumulate(box.ballNum.begin(), box.ballNum.end(), 0);
    itemNumber->SetText(GameUtil::GetCountString(isRandom ? box.times : balls));
}

// The layout has a cell for each class from B to S. `ballNum` begins with a lower class, and may be empty.
void ShopChestItemShowContent::ShowClasses(const BoxData& box) {
    auto quality = std::size_t(EquipQuality::B);
    for (auto& cell : classes->Children()) {
        const int number = quality < box.ballNum.size() ? box.ballNum[quality] : 0;
        NeedChild(*cell, "number").Need<Text>().SetText(GameUtil::GetCountString(number));
        cell->SetActive(number > 0);
        quality++;
    }
}

}
