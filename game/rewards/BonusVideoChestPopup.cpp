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
        ShowClasses(box);
    }
    // A card for each class of things that it can hold. The best one comes first, and is the largest.
    void ShowClasses(const BoxData& box) {
        constexpr int kMostAtFullSize = 4;
        const auto& cards = odds->Children();
        int shown = 0;
        for (std::size_t i = 0; i < cards.size(); i++) {
            const std::size_t quality = cards.size() - 1 - i;
            const std::string kinds = ContentsOf(box, quality);
            cards[i]->SetActive(!kinds.empty());
            if (kinds.empty()) continue;
            ApplyStyle(*cards[i], shown == 0 ? "odds-first" : "odds-other");
            cards[i]->Need<Image>().SetSprite(GameResManager::GetQualityBackground(int(quality)));
            NeedChild(*cards[i], "crest")
                .Need<Image>()
                .SetSprite(GameResManager::GetQualityCard(int(quality)));
            NeedChild(*cards[i], "kinds").Need<Text>().SetText(kinds);
            shown++;
        }
        const float scale = shown > kMostAtFullSize ? 0.8f : 1;
        odds->SetLocalScale({scale, scale, 1});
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
