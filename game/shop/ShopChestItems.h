// The chests on the shop's shelf: those with random contents, and those that tell what they hold.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/shop/ChestSale.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

namespace game {

// "Hot" or "Top pick" over a corner.
void ShowHotTag(engine::Object& tag, HotTag kind);

class ShopBoxItem : public View {
public:
    void SetData(const ShopData& row);
    const ShopData* Row() const { return config; }
    virtual void RefreshView();
    virtual BoxType GetBoxType() const = 0;
    bool GuideFreeOpenChest() const {
        return GetBoxType() == BoxType::RandomBox && config && config->IsFreeBox();
    }
    engine::RectTransform* GetGuideButtonPosition() const { return &sale->One(); }

    void OnCreate() override;

protected:
    const BoxData* Box() const;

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
    void RefreshView() override;
    BoxType GetBoxType() const override { return BoxType::RandomBox; }

private:
    void OnChest();

    Part<engine::Button> chestBtn{this, "board", &ShopChestItemView::OnChest};
    Part<engine::Text> descriptionTxt{this, "description"}, tenNote{this, "tenNote"};
};

class ShopChestItemShowContent final : public ShopBoxItem {
public:
    void RefreshView() override;
    BoxType GetBoxType() const override { return BoxType::FixedBox; }

private:
    Part<engine::Image> moneyIcon{this, "money/icon"};
    Part<engine::Text> moneyNumber{this, "money/number"}, itemNumber{this, "items/number"},
        description{this, "items/description"};
    Part<> classes{this, "classes"};
};

}
