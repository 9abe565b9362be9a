// What a package looks like: its contents, its price and the time that is left. PackageGenerator makes the
// layout for each kind of package; each layout has one of the views that derive from PackageViewBase in the
// .cpp. They only differ in what they show of the contents.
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

// One of several things in a package: a small picture, and how many there are.
class ShopPackageSubItemView final : public View {
public:
    void SetData(const Item& item);
    // For what isn't an Item. What has no class gets a plain card.
    void Show(const engine::Assets::Sprite& picture, const std::string& number,
              std::optional<EquipQuality> quality = {});

private:
    Part<engine::Image> icon{this, "icon"}, card{this, "card"};
    Part<engine::Text> numTxt{this, "number"};
};

class PackageViewBase : public View {
public:
    void SetData(const ShopPackage& package, const GiftData& config);
    // Adds a small picture for each thing but the first, where the layout has room for them. Call it after
    // SetData.
    void ShowOtherItems(const GiftData& config);
    void OnCreate() override { left->ended.Connect(this, &PackageViewBase::OnTimeOver); }
    void OnEnable() override { ShowPrice(); } // what the player can't pay is red, and that may have changed

protected:
    // Shows the first thing in the package, by one of the functions below.
    virtual void ShowContents(const GiftData& config) = 0;

    // `number` is empty for a single thing.
    void ShowItem(const engine::Assets::Sprite& sprite, const std::string& number,
                  std::optional<EquipQuality> quality = {});
    void ShowEquip(int id, int number); // how many balls, or for how many hours the pins can be used
    void ShowChest(int id, int number);
    void Name(const std::string& newName); // of the thing

private:
    void ShowTimeLeft(const ShopPackage& package);
    void ShowMoney(const GiftData& config);
    void ShowPrice();
    void ShowAboutBall();
    void OnTip();
    void OnTimeOver();

    ShopPackage shopPackage;
    const GiftData* gift = nullptr;      // its row; null before SetData, and once its time is over
    const EquipmentData* ball = nullptr; // the ball inside, if there is one

    Part<engine::Text> nameTxt{this, "name"}, discountTxt{this, "discount"}, coinTxt{this, "coins"},
        cashTxt{this, "cash"}, count{this, "count", Optional}, what{this, "what", Optional},
        note{this, "note", Optional};
    Part<> time{this, "time"}, discount{this, "discount"}, coins{this, "coins"}, cash{this, "cash"},
        countPlace{this, "count", Optional};
    Part<ShopPackageSubItemView> item{this, "item", Optional}; // shows the thing once more, beside the others
    Part<CountdownLabel> left{this, "left"};
    Part<engine::Image> picture{this, "picture"};
    Part<ShowcaseView> stage{this, "stage", Optional};
    Part<engine::Button> tip{this, "tip", &PackageViewBase::OnTip};
    Part<UICostButton> buy{this, "buy"};
    engine::Handle<MaxPreviewBubbleWindow> best; // shows how good the ball can get; made by the first touch
    std::vector<engine::Handle<engine::Object>> otherItems; // that ShowOtherItems has made
};

}
