// Packages as their templates show them, a view for each kind. All buy and count down alike.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

struct EquipmentData;
class MaxPreviewBubbleWindow;

// A line of what is in a package.
class ShopPackageSubItemView final : public View {
public:
    void SetData(const Item& item);
    void Show(const engine::Assets::Sprite& picture, const std::string& number);

private:
    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> numTxt{this, "number"};
};

class PackageViewBase : public View {
public:
    void SetData(const ShopPackage& package, const GiftData& config);
    void ShowOtherItems(const GiftData& config); // than the first, where the template has lines
    void OnCreate() override { left->ended.Connect(this, &PackageViewBase::OnTimeOver); }
    void OnEnable() override { ShowPrice(); } // the player may be richer by now

protected:
    virtual void ShowContents(const GiftData& config) = 0;

    // Without a class its tile is plain.
    void ShowItem(const engine::Assets::Sprite& picture, const std::string& count,
                  std::optional<EquipQuality> quality = {});
    void ShowEquip(int id, int count); // of pins, hours
    void ShowChest(int id, int count);
    void Name(const std::string& newName); // what the picture shows

private:
    void ShowPrice();
    void OnTip(); // how good the ball can get
    void OnTimeOver();

    std::optional<ShopPackage> shopPackage;
    const GiftData* gift = nullptr;
    const EquipmentData* ball = nullptr;

    Part<engine::Text> nameTxt{this, "name"}, discountTxt{this, "discount"}, coinTxt{this, "coins"},
        cashTxt{this, "cash"}, count{this, "count", Optional}, what{this, "what", Optional},
        note{this, "note", Optional}, itemCount{this, "item/number", Optional};
    Part<> time{this, "time"}, discount{this, "discount"}, coins{this, "coins"}, cash{this, "cash"},
        countPlace{this, "count", Optional}, itemPlace{this, "item", Optional};
    Part<CountdownLabel> left{this, "left"};
    Part<engine::Image> picture{this, "picture"}, item{this, "item/icon", Optional},
        itemCard{this, "item/card", Optional};
    Part<ShowcaseView> stage{this, "stage", Optional};
    Part<engine::Button> tip{this, "tip", &PackageViewBase::OnTip};
    Part<UICostButton> buy{this, "buy"};
    engine::Handle<MaxPreviewBubbleWindow> best;
    std::vector<engine::Handle<engine::Object>> otherItems;
};

}
