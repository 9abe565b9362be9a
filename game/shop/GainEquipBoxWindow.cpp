#include "common/tables/EquipmentTables.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/shop/ChestSale.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"

#include <numeric>

using namespace engine;

namespace game {

namespace {
constexpr int kEquipmentChest = 14; // in Shop, though it has no place on its shelves
constexpr int kQuestionAfterChests = 6;

int At(const std::vector<int>& list, EquipQuality quality) {
    return std::size_t(quality) < list.size() ? list[std::size_t(quality)] : 0;
}

// How many balls of the class come for a coin.
double Yield(const ShopData& sold, EquipQuality quality) {
    constexpr double kCoinsForCash = 200;
    const auto* box = FindRow<BoxData>(sold.itemId);
    if (!box || sold.costType == CostType::CP || sold.cost <= 0) return 0;
    const double price = sold.cost * (sold.costType == CostType::Cash ? kCoinsForCash : 1);
    if (box->type == BoxType::FixedBox) return At(box->ballNum, quality) / price;
    double all = 0;
    for (const auto* odds : {&box->ballOdds, &box->pinOdds, &box->materialOdds, &box->ballPiecesOdds})
        all += std::accumulate(odds->begin(), odds->end(), 0);
    return all > 0 ? std::max(1, box->times) * At(box->ballOdds, quality) / all / price : 0;
}

// Of the chests that are on offer, the one that brings such balls soonest.
const ShopData* BestChestFor(EquipQuality quality) {
    const ShopData* best = FindRow<ShopData>(kEquipmentChest);
    for (const ShopBox& offered : Shop().shopBoxList())
        if (const auto* row = FindRow<ShopData>(offered.id))
            if (!best || Yield(*row, quality) > Yield(*best, quality)) best = row;
    return best;
}
}

// Sells a chest to a player who looks at a ball that isn't theirs yet. It opens with that ball's id.
class GainEquipBoxWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnCreate() override {
        sale->place = ChestSale::Place::Popup;
        sale->bought.Connect(this, &GainEquipBoxWindow::OnBought);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        const int* wanted = OpenedWith<int>(data);
        const auto* ball = wanted ? FindRow<EquipmentData>(*wanted) : nullptr;
        const auto* chestConfig = BestChestFor(ball ? ball->equipQuality : EquipQuality::D);
        const auto* box = chestConfig ? FindRow<BoxData>(chestConfig->itemId) : nullptr;
        sale->Show(box ? chestConfig : nullptr);
        if (!box) return;
        boxNameTxt->SetKey(box->name);
        contentsTxt->SetKey(box->description);
        boxIcon->SetSprite(GameResManager::GetChestIcon(box->box_res + "_large"));
        board->SetSprite(GameResManager::GetChestBoardTexture(box->board));
    }

    void OnBought(const BoughtChest& bought) {
        UIManager::Instance().CloseAllPopupWindow();
        ChestSale::Open(bought);
    }

    // Whether it was worth it.
    void OnLeaveEnd() override { UIManager::Instance().OfferQuestion(kQuestionAfterChests); }

    Part<Text> boxNameTxt{this, "name"}, contentsTxt{this, "contents"};
    Part<Image> boxIcon{this, "chest"}, board{this, "board"};
    Part<ChestSale> sale{this, "buttons"};
};
REGISTER_WINDOW(GainEquipBox, GainEquipBoxWindow, Popup, "Popup/GainEquipBox", "增加装备宝箱界面")

}
