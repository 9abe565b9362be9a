/*
 * Fills the layout of a package from its row in the gift table and lets the player buy it. SetData
 * stores the package, the row and the ball inside, fills the parts that all kinds share, and
 * leaves the main picture to ShowContents of the derived view, which calls back into ShowItem,
 * ShowEquip or ShowChest. ShowOtherItems may then add a line for each further thing. When the
 * countdown ends, the row pointer is dropped, the package leaves the shop's data and
 * ShopPackageChanged is raised.
 */
#include "game/shop/PackageViews.h"

#include "common/tables/EquipmentTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/shop/PackagePurchase.h"
#include "game/ui/cells/BallPreviews.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ShopPackageSubItemView)

namespace {

// For how long pins can be used; below 0: for ever.
std::string PinTime(int hours) {
    // Widened before the multiplication, since an int would overflow above 596523 hours. 48 hours
    // become 172800 seconds.
    return hours < 0 ? LocalizeKey::durationInfinite()
                     : GameUtil::GetDurationString(std::int64_t(hours) * 3600);
}

void ShowTool(ShopPackageSubItemView& line, const ToolItem& tool) {
    const auto item = [&](EItemType type) { line.SetData({tool.toolId, type, tool.toolNum}); };
    switch (tool.toolType) {
    case EPackageToolType::Equip: {
        const auto* row = FindRow<EquipmentData>(tool.toolId);
        // A ball, or an id without a row, is shown with toolNum as a count. Pins go on to the next
        // line, because their toolNum is a number of hours.
        if (!row || row->equipType == EquipType::Ball) return item(EItemType::Equip);
        return line.Show(GameResManager::GetEquipSprite(tool.toolId), PinTime(tool.toolNum));
    }
    case EPackageToolType::Material:
        return item(EItemType::Material);
    case EPackageToolType::Chest: {
        const auto* row = FindRow<BoxData>(tool.toolId);
        return line.Show(GameResManager::GetChestIcon(row ? row->box_res : ""),
                         GameUtil::GetCountString(tool.toolNum));
    }
    case EPackageToolType::Fragments:
        return item(EItemType::Fragment);
    case EPackageToolType::Coin:
        return item(EItemType::Coin);
    case EPackageToolType::Cash:
        return item(EItemType::Cash);
    }
}

// The packageType and toolType are tested before the lookup, because toolId is an id of
// EquipmentData just for Equip; for a chest or a material the same number would find an unrelated
// row.
const EquipmentData* BallIn(const GiftData& config) { // or null
    const bool isEquip =
        config.packageType == EPackageType::ToolPackage && config.toolType == EPackageToolType::Equip;
    const auto* row = isEquip ? FindRow<EquipmentData>(config.toolId) : nullptr;
    return row && row->equipType == EquipType::Ball ? row : nullptr;
}

}

void ShopPackageSubItemView::SetData(const Item& item) {
    Show(GameResManager::GetItemSprite(item), GameUtil::GetCountString(item.num));
}

void ShopPackageSubItemView::Show(const Assets::Sprite& picture, const std::string& number,
                                  std::optional<EquipQuality> quality) {
    icon->SetSprite(picture);
    card->SetSprite(quality ? GameResManager::GetQualityBackground(int(*quality))
                            : Assets::FindSprite("card"));
    numTxt->SetText(number);
}

// ---- the whole package

void PackageViewBase::SetData(const ShopPackage& package, const GiftData& config) {
    // These lines belong to the package shown before. A view is used again for the next package
    // with the same layout, so without this they would pile up.
    for (auto& line : otherItems)
        if (line) Destroy(*line);
    otherItems.clear();
    shopPackage = package;
    // Just the pointer is kept, so the row must outlive its use here and in the action of the buy
    // button. The package itself is copied.
    gift = &config;
    ball = BallIn(config);
    nameTxt->SetKey(config.name);
    ShowTimeLeft(package);
    discount->SetActive(config.discount > 0);
    discountTxt->SetText(GameUtil::GetDiscountString(config.discount));
    ShowMoney(config);
    // The amounts in a currency package are shown by ShowMoney, so the small line for a tool is
    // hidden.
    if (item) item->Owner().SetActive(config.packageType != EPackageType::CurrencyPackage);
    ShowPrice();
    ShowContents(config);
    ShowAboutBall();
}

void PackageViewBase::ShowTimeLeft(const ShopPackage& package) {
    // Below 0 there is no limit; 0 still counts as limited and starts a countdown with nothing
    // left.
    const bool isLimited = package.timeRemain >= 0;
    time->SetActive(isLimited);
    if (!isLimited) return;
    const ShopDataKeeper& shop = Shop();
    const bool isInShop = shop.GetShopPackage(package.uuid) != nullptr; // then it knows what is left by now
    left->CountDown(
        Countdown(isInShop ? shop.GetPackageRemainTime(package.uuid) : double(package.timeRemain)));
}

void PackageViewBase::ShowMoney(const GiftData& config) {
    coins->SetActive(config.coin > 0);
    coinTxt->SetText(GameUtil::GetCountString(config.coin));
    cash->SetActive(config.cash > 0);
    cashTxt->SetText(GameUtil::GetCountString(config.cash));
}

// Balls that are used up for experience are never thrown: a note says what they are for. All others have a
// button that tells how good they can get.
void PackageViewBase::ShowAboutBall() {
    // Without a ball both the button and the note are hidden. With one, exactly one of them
    // applies, though a layout may lack the note.
    const bool isForExperience = ball && ball->expBall;
    tip->Owner().SetActive(ball && !isForExperience);
    if (!note) return;
    note->Owner().SetActive(isForExperience);
    if (isForExperience) note->SetKey(GameUtil::ExperienceBallKey(ball->equipQuality));
}

void PackageViewBase::ShowPrice() {
    if (!gift) return;
    // The action holds its own copy of the package and the row pointer, so a click doesn't read
    // the members of this view.
    buy->Sell(
        CostOf(*gift), "", [package = shopPackage, row = gift] { BuyPackage(package, *row); },
        gift->discount);
}

// ---- the things in it

void PackageViewBase::ShowItem(const Assets::Sprite& sprite, const std::string& number,
                               std::optional<EquipQuality> quality) {
    // ShowEquip may have hidden the picture for a ball on the stage, so a view that is used again
    // has to turn it back on.
    picture->Owner().SetActive(true);
    picture->SetSprite(sprite);
    // The small line says 1 for a single thing, while the big picture below hides its count.
    if (item) item->Show(sprite, number.empty() ? GameUtil::GetCountString(1) : number, quality);
    if (stage) stage->Owner().SetActive(false);
    // The label and countPlace are both found under "count", so this one test covers the two.
    if (!count) return;
    countPlace->SetActive(!number.empty());
    count->SetText(number);
}

void PackageViewBase::ShowEquip(int id, int number) {
    const auto* row = FindRow<EquipmentData>(id);
    if (!row) return GameLog::LogErrorFormat("Error package equip id {0}", id);
    const bool isBall = row->equipType == EquipType::Ball;
    std::string howMany;
    if (!isBall)
        howMany = PinTime(number);
    else if (number >= 2)
        howMany = GameUtil::GetCountString(number);
    // Comes before the stage is set up, because ShowItem turns the picture on and the stage off.
    // For a ball with a stage, the lines below swap the two again.
    ShowItem(GameResManager::GetEquipSprite(id), howMany, row->equipQuality);
    Name(LocalizeKey::Get(row->name));
    if (!isBall || !stage) return;
    picture->Owner().SetActive(false);
    stage->Owner().SetActive(true);
    // The row is captured as a pointer by value, so the function may run after ShowEquip has
    // returned.
    stage->Show([row](EquipDisplaySceneControl& scene) { scene.SetupBowlingBall(*row, false); });
}

void PackageViewBase::ShowChest(int id, int number) {
    const auto* chest = FindRow<BoxData>(id);
    if (!chest) return GameLog::LogErrorFormat("Error package chest id {0}", id);
    // The number is passed even for one chest, so unlike a single ball it shows its count.
    ShowItem(GameResManager::GetChestIcon(chest->box_res), GameUtil::GetCountString(number));
    Name(LocalizeKey::Get(chest->name));
}

void PackageViewBase::Name(const std::string& newName) {
    if (what) what->SetText(newName);
}

void PackageViewBase::ShowOtherItems(const GiftData& config) {
    if (!item || config.packageType != EPackageType::ToolPackage) return;
    const Object& first = item->Owner();
    Object& lines = *first.Parent();
    const std::vector<ToolItem> items = config.GetAllItems();
    // Begins at 1, because ShowContents has already put the first thing into item.
    for (std::size_t i = 1; i < items.size(); i++) {
        // Just 0 is skipped: for pins a number below 0 means for ever.
        if (items[i].toolNum == 0) continue;
        Object& line = NeedNew("Cell/PackageLine", lines);
        // Puts each line behind the ones made before, in the order of the table. With the first at
        // index 2, the new ones get 3, 4 and 5.
        line.SetSiblingIndex(first.SiblingIndex() + int(otherItems.size()) + 1);
        ShowTool(line.Need<ShopPackageSubItemView>(), items[i]);
        otherItems.push_back(line);
    }
    // There is room for three; more of them shrink. At least the first is seen.
    const auto isSeen = [](auto& line) { return line->IsActiveSelf(); };
    const float seenCount = float(std::ranges::count_if(lines.Children(), isSeen));
    constexpr float kFitting = 3;
    // Five seen lines are scaled to 3 / 5 = 0.6, while two stay at 1. The scale is set from the
    // count and not multiplied into the former one, so repeated calls don't shrink it further.
    lines.SetLocalScale(Vec3::One() * std::min(1.f, kFitting / seenCount));
}

// ---- touches and time

// Opens a bubble that shows how good the ball can get.
void PackageViewBase::OnTip() {
    if (!ball) return;
    if (!best) {
        Object* bubble = Instantiate("Cell/BallAtBest", &Owner(), false);
        if (!bubble) return;
        best = bubble->Need<MaxPreviewBubbleWindow>();
    }
    // Set at each touch, since the bubble is kept while SetData may have brought another ball.
    best->SetData(*ball);
    UIManager::Instance().ShowBubblePopupWindow(*best);
}

void PackageViewBase::OnTimeOver() {
    if (!gift) return;
    gift = nullptr; // nobody can buy it any more
    // Removed before the signal, so that listeners who read the shop's data no longer find the
    // package. The signal comes last, as PackagePopup answers it by closing.
    Shop().RemovePackage(shopPackage.uuid);
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
}

// ---- the kinds of packages

namespace {

class CurrencyPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        constexpr const char *kCoins = "shop_icon_gold_5", *kCash = "shop_icon_cash_4";
        // A package with both coins and cash shows the coins. The number is empty because
        // ShowMoney already gives the amounts.
        ShowItem(GameResManager::GetShopCurrencySprite(row.coin > 0 ? kCoins : kCash), "");
    }
};

class MaterialPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        // A material without a row still gets its picture and count, but a plain card and no name.
        const auto* part = FindRow<UpgradeMaterialData>(row.toolId);
        ShowItem(GameResManager::GetMaterialSprite(row.toolId), GameUtil::GetCountString(row.toolNum),
                 part ? std::optional(part->quality) : std::nullopt);
        Name(part ? LocalizeKey::Get(part->name) : "");
    }
};

class ChestPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override { ShowChest(row.toolId, row.toolNum); }
};

// Shards of a ball look like the ball that they are for.
class EquipPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        // LayoutFor gives shards the same layout as balls, so the kind is told apart here. For
        // shards toolId is a row of FragmentData, not of EquipmentData.
        if (row.toolType != EPackageToolType::Fragments) return ShowEquip(row.toolId, row.toolNum);
        const auto* shards = FindRow<FragmentData>(row.toolId);
        ShowItem(GameResManager::GetFragmentSprite(row.toolId), GameUtil::GetCountString(row.toolNum),
                 shards ? std::optional(shards->equipQuality) : std::nullopt);
        Name(shards ? GameUtil::GetFragmentName(*shards) : "");
    }
};

// A package of an event, which has a layout of its own.
class ActivityPackage final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        // The toolType is looked at just for a ToolPackage. What is neither equipment nor a chest
        // is logged, and the picture stays as it was.
        const bool isTool = row.packageType == EPackageType::ToolPackage;
        if (isTool && row.toolType == EPackageToolType::Equip) return ShowEquip(row.toolId, row.toolNum);
        if (isTool && row.toolType == EPackageToolType::Chest) return ShowChest(row.toolId, row.toolNum);
        GameLog::LogError("A package of an event holds a wrong item");
    }
};

REGISTER_COMPONENT(CurrencyPackageView)
REGISTER_COMPONENT(MaterialPackageView)
REGISTER_COMPONENT(ChestPackageView)
REGISTER_COMPONENT(EquipPackageView)
REGISTER_COMPONENT(ActivityPackage)

}

}
