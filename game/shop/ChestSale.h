// The buttons that buy a chest: one, ten, or one for a video. The window around them is told what was bought,
// and opens it.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

struct BoughtChest {
    const ShopData* row = nullptr; // the offer
    std::vector<RewardItem> rewards;
    bool isTutorial = false; // the free one that every player opens first
};

class ChestSale final : public View {
public:
    enum class Place {
        Shelf,   // in the shop
        Popup,   // beside what the chest may hold; its clicks aren't reported
        Opening, // offers one more of those that the player is just opening
    };
    // ---- set by the window before Show
    Place place = Place::Shelf;
    bool endsTutorial = false; // clicks on a price are reported as the tutorial's last steps

    engine::Event<const BoughtChest&> bought;
    engine::Event<> refused; // the chest isn't sold any more, or the next video must wait

    void Show(const ShopData* newRow);                                // null: nothing is sold
    engine::RectTransform& One() const { return *one->Owner().rect; } // the button for one chest
    static void Open(const BoughtChest& chest);                       // in a window of its own

    void OnUpdate() override;

private:
    void OfferOne();
    void OfferTen(bool hasVideo);
    void OfferVideo(bool hasVideo);
    void SetUp(UICostButton& button, EGetShopBoxMethod method, int price, const std::string& label);
    void ShowVideoState();
    void OnClick(const ShopData& sold, EGetShopBoxMethod method, int price);
    void OnWatch();
    void Buy(const ShopData& sold, EGetShopBoxMethod method);
    void OnBought(const ShopData& sold, bool isTutorial, const std::vector<RewardItem>& rewards);
    void OnFailure(EErrorCode code);
    void TellOfLack(CostType currency) const;

    Part<UICostButton> one{this, "one"}, ten{this, "ten", Optional};
    // The button for a video. A layout that has it also has what is inside, except for the red dot.
    Part<engine::Button> watchBtn{this, "watch", &ChestSale::OnWatch, Optional};
    Part<> free{this, "watch/free", Optional};
    Part<engine::Text> left{this, "watch/left", Optional}; // how many videos
    Part<engine::Text> wait{this, "watch/wait", Optional}; // how long until the next one
    Part<RedDotControl> dot{this, "watch/dot", Optional};

    const ShopData* row = nullptr; // what is sold now
};

}
