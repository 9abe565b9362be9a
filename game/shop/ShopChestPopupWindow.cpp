// The popup that tells what a chest of the shop can hold, with the buttons that buy it.
#include "engine/canvas/RectTransform.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/shop/ChestSale.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

class ShopChestPopupWindow : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Shop;
    static ShopData Sample() {
        constexpr int kSummitChest = 20;
        return RowOf<ShopData>(kSummitChest);
    }

    void OnCreate() override {
        sale->place = ChestSale::Place::Popup;
        sale->bought.Connect(this, &ShopChestPopupWindow::OnBought);
    }

private:
    void OnEnterBegin(const std::any& data) override {
        const auto* row = OpenedWith<ShopData>(data);
        config = row ? FindRow<ShopData>(row->id) : nullptr;
        RefreshView();
        gotShopInfo =
            SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>(this, &ShopChestPopupWindow::OnGetShopInfo);
    }
    void OnLeaveBegin() override { gotShopInfo.Reset(); }
    void OnGetShopInfo() {
        const bool isOnOffer =
            config && std::ranges::count(Shop().shopBoxList(), config->id, &ShopBox::id) > 0;
        if (isOnOffer)
            RefreshView();
        else
            Close();
    }

    void RefreshView() {
        const auto* box = config ? FindRow<BoxData>(config->itemId) : nullptr;
        sale->Show(box ? config : nullptr);
        if (!box) return;
        titleTxt->SetKey(box->name);
        chest->SetSprite(GameResManager::GetChestIcon(box->box_res + "_large"));
        board->SetSprite(GameResManager::GetChestBoardTexture(box->board));
        const int seenClasses = ShowClasses(*classes, *box);
        const std::string money = MoneyOf(*box);
        each->SetText(money.empty() ? "" : LocalizeKey::Format("chest_each", std::max(box->times, 1), money));
        constexpr float kHeightOfClass = 130, kHeightOfRest = 826;
        sheet->rect->SetSize({sheet->rect->Size().x, kHeightOfRest + kHeightOfClass * float(seenClasses)});
    }

    void OnBought(const BoughtChest& bought) {
        Close();
        ChestSale::Open(bought);
        SignalMgr::Raise<EGameEvent::RefreshShopInfo>();
    }

    Part<> sheet{this, "sheet"}, classes{this, "classes"};
    Part<Text> titleTxt{this, "title"}, each{this, "each"};
    Part<Image> board{this, "board"}, chest{this, "chest"};
    Part<ChestSale> sale{this, "buttons"};
    const ShopData* config = nullptr;
    Connection gotShopInfo;
};
REGISTER_WINDOW(ShopChestPopup, ShopChestPopupWindow, Popup, "Popup/ShopChestPopup", "商城礼包奖励内容界面")

// The same window, for whoever opens it by its older number.
class ChestPopupWindow final : public ShopChestPopupWindow {};
REGISTER_WINDOW(ChestPopup, ChestPopupWindow, Popup, "Popup/ChestPopup")

}
