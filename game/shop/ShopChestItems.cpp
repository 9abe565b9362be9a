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

namespace {

constexpr int kTenPackWithNote = 20; // in Shop

}

void ShowHotTag(Object& tag, HotTag kind) {
    tag.SetActive(kind != HotTag::None);
    tag.GetInChildren<Text>(true)->SetKey(kind == HotTag::Hot ? "hot_sell" : "shop_recommend");
}

void ShopBoxItem::OnCreate() {
    sale->bought.Connect(this, &ShopBoxItem::OnBought);
    remainTime->ended.Connect(&Shop(), &ShopDataKeeper::AskAnew);
}

void ShopBoxItem::SetData(const ShopData& row) {
    config = &row;
    RefreshView();
}

const BoxData* ShopBoxItem::Box() const { return config ? FindRow<BoxData>(config->itemId) : nullptr; }

void ShopBoxItem::RefreshView() {
    const BoxData* box = Box();
    sale->Show(box ? config : nullptr);
    if (!box) return;
    nameTxt->SetKey(box->name);
    boxIcon->SetSprite(GameResManager::GetChestIcon(box->box_res));
    chestBoardImg->SetSprite(GameResManager::GetChestBoardTexture(box->board));
    ShowHotTag(*hotGo, config->isHot);
    const double seconds = Shop().GetShopBoxRemainTime(config->id);
    remaining->SetActive(seconds > 0);
    if (seconds > 0) remainTime->CountDown(Countdown(seconds));
}

// ---- random contents

void ShopChestItemView::RefreshView() {
    ShopBoxItem::RefreshView();
    if (!Box()) return;
    descriptionTxt->SetText(SummaryOf(*Box()));
    const bool hasNote = Row()->id == kTenPackWithNote;
    tenNote->Owner().SetActive(hasNote);
    ApplyStyle(Owner(), hasNote ? "chest-with-note" : "chest-plain");
    if (hasNote) tenNote->SetKey(LocalizeKey::Hallow_box_2020_x10_des);
}

void ShopChestItemView::OnChest() {
    if (Row()) UIManager::Instance().ShowPopupWindow(EWindow::ShopChestPopup, ShowOption::Data(*Row()));
}

// ---- contents that are told

void ShopChestItemShowContent::RefreshView() {
    ShopBoxItem::RefreshView();
    const BoxData* box = Box();
    if (!box) return;
    const bool isSpecial =
        box->name.find("lengend") != box->name.npos || box->name.find("2020") != box->name.npos;
    ApplyStyle(*Owner().Find("name"), isSpecial ? "chest-name-special" : "chest-name");
    const bool isCash = box->cashRatio > 0;
    const auto& range = isCash ? box->cashRange : box->coinRange;
    moneyIcon->SetSprite(GameResManager::GetCurrencySprite(isCash ? CurrencyType::Cash : CurrencyType::Coin));
    moneyNumber->SetText(GameUtil::GetCountString(range.empty() ? 0 : range.back()));

    const bool isRandom = box->type == BoxType::RandomInFixedNumber;
    classes->SetActive(!isRandom);
    description->Owner().SetActive(isRandom);
    description->SetKey(box->description);
    itemNumber->SetText(GameUtil::GetCountString(
        isRandom ? box->times : std::accumulate(box->ballNum.begin(), box->ballNum.end(), 0)));
    // Its cells stand for classes B to S.
    constexpr std::size_t kFirst = std::size_t(EquipQuality::B);
    for (std::size_t i = 0; i < classes->Children().size(); i++) {
        const Object& cell = *classes->Children()[i];
        const int number = kFirst + i < box->ballNum.size() ? box->ballNum[kFirst + i] : 0;
        cell.Find("number")->Need<Text>().SetText(GameUtil::GetCountString(number));
        classes->Children()[i]->SetActive(number > 0);
    }
}

}
