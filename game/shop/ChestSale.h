// The buttons that buy a chest: one, ten, or one for a video. Its owner opens what was bought.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

struct BoughtChest {
    const ShopData* row = nullptr;
    std::vector<RewardItem> rewards;
    bool isTutorial = false;
};

class ChestSale final : public View {
public:
    enum class Place { Shelf, Popup, Opening }; // how much is said and reported
    Place place = Place::Shelf;
    bool endsTutorial = false; // what is bought now still belongs to the first steps

    engine::Event<const BoughtChest&> bought;
    engine::Event<> refused; // for now: sold out, or the next video must wait

    void Show(const ShopData* newRow); // null: nothing is sold
    engine::RectTransform& One() const { return *one->Owner().rect; }
    static void Open(const BoughtChest& chest);

    void OnUpdate() override;

private:
    void Offer(UICostButton& button, EGetShopBoxMethod method, int price, const std::string& label);
    void ShowVideo();
    void Buy(const ShopData& sold, EGetShopBoxMethod method, int price);
    bool CanPay(CostType currency, int price) const;
    void Send(const ShopData& sold, EGetShopBoxMethod method);
    void OnBought(const ShopData& sold, bool isTutorial, const std::vector<RewardItem>& rewards);
    bool Answer(EErrorCode code);
    void Report(const ShopData& sold, const char* what) const;
    void OnWatch();

    Part<UICostButton> one{this, "one"}, ten{this, "ten", Optional};
    Part<engine::Button> watchBtn{this, "watch", &ChestSale::OnWatch, Optional};
    Part<> free{this, "watch/free", Optional}, film{this, "watch/film", Optional};
    Part<engine::Text> left{this, "watch/left", Optional}, wait{this, "watch/wait", Optional};
    Part<RedDotControl> dot{this, "watch/dot", Optional};

    const ShopData* row = nullptr;
};

}
