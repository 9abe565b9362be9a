#include "common/tables/EquipmentChest.h"
#include "common/tables/ShopTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/shop/ChestSale.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {
constexpr int kQuestionAfterChests = 6;
}

// Sells a chest to a player who looks for a ball, or for its shards.
class GainEquipBoxWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnCreate() override {
        sale->place = ChestSale::Place::Popup;
        sale->bought.Connect(this, &GainEquipBoxWindow::OnBought);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        const auto* promising = OpenedWith<ShopData>(data);
        const auto* chestConfig = FindRow<ShopData>(promising ? promising->id : kEquipmentChest);
        const auto* box = chestConfig ? FindRow<BoxData>(chestConfig->itemId) : nullptr;
        sale->Show(box ? chestConfig : nullptr);
        if (!box) return;
        boxNameTxt->SetKey(box->name);
        contentsTxt->SetText(SummaryOf(*box));
        boxIcon->SetSprite(GameResManager::GetChestIcon(box->box_res + "_large"));
        board->SetSprite(GameResManager::GetChestBoardTexture(box->board));
    }

    void OnBought(const BoughtChest& bought) {
        UIManager::Instance().CloseAllPopupWindow();
        ChestSale::Open(bought);
    }

    // Whether it was worth it.
    void OnLeaveEnd() override { OfferQuestion(kQuestionAfterChests); }

    Part<Text> boxNameTxt{this, "name"}, contentsTxt{this, "contents"};
    Part<Image> boxIcon{this, "chest"}, board{this, "board"};
    Part<ChestSale> sale{this, "buttons"};
};
REGISTER_WINDOW(GainEquipBox, GainEquipBoxWindow, Popup, "Popup/GainEquipBox", "增加装备宝箱界面")

}
