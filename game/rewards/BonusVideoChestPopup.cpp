#include "common/tables/ShopTables.h"
#include "engine/canvas/Image.h"
#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameResManager.h"
#include "game/rewards/VideoRewardItemView.h"
#include "game/ui/actions/TaskChests.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

// What a chest for a task holds, and the button that takes it. The task is to watch videos or, if the popup
// is opened with true, to link an account.
class BonusVideoChestPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Bonus;
    static bool Sample() { return false; }

    void OnCreate() override {
        task->taken.Connect(this, [this] { Close(); });
    }

private:
    void OnEnterBegin(const std::any& opened) override {
        if (const bool* isForLinking = OpenedWith<bool>(opened))
            task->type = *isForLinking ? ETaskRewardType::BindFacebook : ETaskRewardType::VideoTask;
        task->RefreshView();
        if (const BoxData* box = TaskChest(task->type)) Describe(*box);
        dotChanged =
            SignalMgr::Subscribe<EGameEvent::UpdateBonusDot>(task.Get(), &VideoRewardItemView::RefreshView);
    }
    void OnLeaveBegin() override { dotChanged.Reset(); }

    void Describe(const BoxData& box) {
        title->SetKey(box.name);
        desc->SetText(SummaryOf(box));
        chest->SetSprite(GameResManager::GetChestIcon(box.box_res + "_large"));
        ShowOdds(box);
    }
    // A card for each class of things that it can hold. The best one that is seen is the largest.
    void ShowOdds(const BoxData& box) {
        constexpr int kMostAtFullSize = 4;
        const float scale = ShowClasses(*odds, box) > kMostAtFullSize ? 0.8f : 1;
        odds->SetLocalScale({scale, scale, 1});
        int quality = int(odds->Children().size());
        const char* style = "odds-first";
        for (auto& card : odds->Children()) {
            quality--;
            if (!card->IsActiveSelf()) continue;
            ApplyStyle(*card, style);
            style = "odds-other";
            card->Need<Image>().SetSprite(GameResManager::GetQualityBackground(quality));
            NeedChild(*card, "crest").Need<Image>().SetSprite(GameResManager::GetQualityCard(quality));
        }
    }

    Part<Text> title{this, "title"}, desc{this, "desc"};
    Part<Image> chest{this, "chest"};
    Part<> odds{this, "odds"};
    Part<VideoRewardItemView> task{this, "task"};
    engine::Connection dotChanged;
};
REGISTER_WINDOW(BonusVideoChestPopup, BonusVideoChestPopup, Popup, "Popup/VideoChestPopup",
                "视频奖励内容界面")

}
