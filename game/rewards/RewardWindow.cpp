/*
 * Fills a popup with a cell for each reward in the data it is opened with; the ok button just
 * closes it.
 */
#include "engine/canvas/Button.h"
#include "engine/scene/Layout.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/openings/RewardWindowData.h"

namespace game {

namespace {

// A plain list of things that the player has got.
class RewardWindow final : public WindowBase {
public:
    static RewardWindowData Sample() {
        return {{{.type = ERewardItemType::Coin, .num = 1200}, {.type = ERewardItemType::Cash, .num = 5}}};
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        auto* data = OpenedWith<RewardWindowData>(opened);
        // Without data the window opens with the cells it had before.
        if (!data) return;
        // The window can be entered more than once, so the cells of the last showing go first, or
        // the lists would add up.
        engine::DestroyChildren(*items);
        for (const RewardItem& reward : data->rewardList)
            if (engine::Object* cell = engine::Instantiate("Cell/CommonItem", items.Get()))
                cell->Need<UICommonItemView_S>().SetRewardItem(reward);
    }

    Part<> items{this, "items"};
    Part<engine::Button> ok{this, "ok", &RewardWindow::Close};
};

REGISTER_WINDOW(RewardWindow, RewardWindow, Popup, "Popup/RewardWindow", "奖励界面")

}

}
