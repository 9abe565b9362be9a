#include "engine/canvas/RectTransform.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/shop/ChestSale.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

namespace {

constexpr int kClasses = 5;

// What a class can give; null: nothing.
const char* KindsOf(const BoxData& box, std::size_t quality) {
    const auto can = [quality](const std::vector<int>& odds) {
        return quality < odds.size() && odds[quality] >= 1;
    };
    const bool balls = can(box.ballOdds), pins = can(box.pinOdds), pieces = can(box.ballPiecesOdds);
    if (balls && pins) return pieces ? "ball_pin_pieces" : LocalizeKey::CHEST_POPUP_BALL_PIN;
    if (pins) return pieces ? "pin_and_pieces" : LocalizeKey::CHEST_POPUP_PIN;
    if (balls) return pieces ? "ball_and_pieces" : LocalizeKey::CHEST_POPUP_BALL;
    return pieces ? "ball_pieces" : nullptr;
}

}

// What a chest of the shop can hold, and its buttons once more.
class ShopChestPopupWindow : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Shop;
    static ShopData Sample() {
        constexpr int kSummitChest = 20;
        return *FindRow<ShopData>(kSummitChest);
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
            SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>(this, &ShopChestPopupWindow::RefreshView);
    }
    void OnLeaveBegin() override { gotShopInfo.Reset(); }

    void RefreshView() {
        const auto* box = config ? FindRow<BoxData>(config->itemId) : nullptr;
        sale->Show(box ? config : nullptr);
        if (!box) return;
        titleTxt->SetKey(box->name);
        chest->SetSprite(GameResManager::GetChestIcon(box->box_res + "_large"));
        board->SetSprite(GameResManager::GetChestBoardTexture(box->board));
        int seen = 0;
        for (std::size_t i = 0; i < kClasses; i++) { // the best one first
            const char* kinds = KindsOf(*box, kClasses - 1 - i);
            Object& card = *classes->Children()[i];
            card.SetActive(kinds);
            if (!kinds) continue;
            card.Find("kinds")->Need<Text>().SetKey(kinds);
            seen++;
        }
        constexpr float kClass = 130, kOthers = 764;
        sheet->rect->SetSize({sheet->rect->Size().x, kOthers + kClass * float(seen)});
    }

    void OnBought(const BoughtChest& bought) {
        Close();
        ChestSale::Open(bought);
        SignalMgr::Raise<EGameEvent::RefreshShopInfo>();
    }

    Part<> sheet{this, "sheet"}, classes{this, "classes"};
    Part<Text> titleTxt{this, "title"};
    Part<Image> board{this, "board"}, chest{this, "chest"};
    Part<ChestSale> sale{this, "buttons"};
    const ShopData* config = nullptr;
    Connection gotShopInfo;
};
REGISTER_WINDOW(ShopChestPopup, ShopChestPopupWindow)

// The same for those who know it by its older number.
class ChestPopupWindow final : public ShopChestPopupWindow {};
REGISTER_WINDOW(ChestPopup, ChestPopupWindow)

}
