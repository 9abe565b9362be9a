// Sells a chest to a player who looks for a ball, or for its shards. It opens with a chest that promises such
// balls, if one is on offer.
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

class GainEquipBoxWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;

    void OnCreate() override {
        sale->place = ChestSale::Place::Popup;
        sale->bought.Connect(this, &GainEquipBoxWindow::OnBought);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        const auto* given = OpenedWith<ShopData>(data);
        const auto* chestConfig = FindRow<ShopData>(given ? given->id : kEquipmentChest);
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

    void OnLeaveEnd() override {
        constexpr int kQuestionAfterChests = 6; // whether it was worth it
        OfferQuestion(kQuestionAfterChests);
    }

    Part<Text> boxNameTxt{this, "name"}, contentsTxt{this, "contents"};
    Part<Image> boxIcon{this, "chest"}, board{this, "board"};
    Part<ChestSale> sale{this, "buttons"};
};
REGISTER_WINDOW(GainEquipBox, GainEquipBoxWindow, Popup, "Popup/GainEquipBox", "增加装备宝箱界面")

}
