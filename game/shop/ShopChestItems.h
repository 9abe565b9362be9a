// The chests on the shop's page "Box". ShopChestItemView shows one with random contents, and
// ShopChestItemShowContent one that tells what it holds.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/shop/ChestSale.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

namespace game {

// "Hot" or "Top pick", over a corner of whatever the shop sells.
void ShowHotTag(engine::Object& tag, HotTag kind);

// What both have in common: name, picture, buttons, and the time until the chest is gone.
class ShopBoxItem : public View {
public:
    void SetData(const ShopData& row);
    const ShopData* Row() const { return config; } // null before SetData
    void RefreshView();                            // only after it
    virtual BoxType GetBoxType() const = 0;        // FixedBox for all whose contents are told

    // ---- the tutorial, in which every player opens a free chest
    bool GuideFreeOpenChest() const { // whether this could be the one
        return GetBoxType() == BoxType::RandomBox && config && config->IsFreeBox();
    }
    engine::RectTransform* GetGuideButtonPosition() const { return &sale->One(); }

    void OnCreate() override;

protected:
    virtual void ShowContents(const BoxData& box) = 0;

private:
    void OnBought(const BoughtChest& chest) { ChestSale::Open(chest); }

    Part<ChestSale> sale{this, "buttons"};
    Part<engine::Image> chestBoardImg{this, "board"}, boxIcon{this, "board/chest"};
    Part<engine::Text> nameTxt{this, "name"};
    Part<> hotGo{this, "hot"}, remaining{this, "remaining"};
    Part<CountdownLabel> remainTime{this, "time"};
    const ShopData* config = nullptr;
};

class ShopChestItemView final : public ShopBoxItem {
public:
    BoxType GetBoxType() const override { return BoxType::RandomBox; }

private:
    void ShowContents(const BoxData& box) override;
    void OnChest(); // opens the popup that tells what the chest can hold

    Part<engine::Button> chestBtn{this, "board", &ShopChestItemView::OnChest};
    Part<engine::Text> descriptionTxt{this, "description"}, tenNote{this, "tenNote"};
};

class ShopChestItemShowContent final : public ShopBoxItem {
public:
    BoxType GetBoxType() const override { return BoxType::FixedBox; }

private:
    void ShowContents(const BoxData& box) override;
    void ShowMoney(const BoxData& box);
    void ShowThings(const BoxData& box);
    void ShowClasses(const BoxData& box);

    Part<engine::Image> moneyIcon{this, "money/icon"};
    Part<engine::Text> moneyNumber{this, "money/number"}, itemNumber{this, "items/number"},
        description{this, "items/description"};
    Part<> classes{this, "classes"};
};

}
