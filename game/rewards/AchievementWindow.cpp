// All achievements: first those whose reward waits, last those whose reward was taken. Whoever comes from the
// notice of new ones (AchievementPopupView) brings a Claim: then the first reward is taken at once.
#include "game/api/AchievementRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/rewards/AchievementItemView.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/AchievementPopupView.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/openings/SevenRewardWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr EVideoChannel kChannel = EVideoChannel::sevenday_reward_video; // doubles a reward

EAchievementStatus StatusOf(const AchievementData& row) {
    const AchievementItem* item = Achievements().GetAchievementItem(row.id);
    return item ? item->status : EAchievementStatus::Doing;
}

int PlaceOf(EAchievementStatus status) { // in the list
    switch (status) {
    case EAchievementStatus::Reward:
        return 0;
    case EAchievementStatus::Doing:
        return 1;
    default:
        return 2;
    }
}

}

class AchievementWindow final : public WindowBase {
public:
    static void FillSample() {
        using enum EAchievementStatus;
        Achievements().achievements = {{1, 10, Reward}, {2, 64, Doing},  {4, 10, Finish}, {6, 60, Reward},
                                       {8, 10, Finish}, {11, 31, Doing}, {18, 1, Doing}};
    }
    void OnCreate() override {
        for (const AchievementData& row : Tables().GetAllData<AchievementData>()) dataConfig.push_back(&row);
        list->AddKind<AchievementItemView>("Cell/Achievement", [this](AchievementItemView& cell, int place) {
            const AchievementData& row = *dataConfig[std::size_t(place)];
            cell.tell = [this, &row] { OnGetAchievementReward(row); };
            cell.SetData(row);
        });
    }

private:
    using Claim = AchievementPopupView::Claim;

    void OnEnterBegin(const std::any& opened) override {
        changed = SignalMgr::Subscribe<EGameEvent::UpdateAchievement>(this, &AchievementWindow::Refresh);
        RewardVideo::Offer(kChannel);
        RefreshView(ListView::Place::Top);
        if (const int* claim = OpenedWith<int>(opened)) TakeFirst(Claim(*claim));
    }
    void TakeFirst(Claim claim) {
        if (dataConfig.empty() || StatusOf(*dataConfig.front()) != EAchievementStatus::Reward) return;
        const int id = dataConfig.front()->id;
        if (claim == Claim::Plain) Take(id, claim);
        if (claim == Claim::WithVideo) Watch(id);
    }
    void OnLeaveBegin() override { changed.Reset(); }

    void Refresh() { RefreshView(ListView::Place::Kept); }
    void RefreshView(ListView::Place place) {
        std::ranges::sort(dataConfig, {}, [](const AchievementData* row) {
            return std::pair(PlaceOf(StatusOf(*row)), row->id);
        });
        list->Show(int(dataConfig.size()), place);
    }

    // SevenRewardPopup offers to double the reward, and then takes it.
    void OnGetAchievementReward(const AchievementData& row) {
        const bool canDouble = Achievements().doubleRewardToggle && RewardVideo::IsReady();
        if (!canDouble) return Take(row.id, Claim::Plain);
        UIManager::Instance().ShowPopupWindow(
            EWindow::SevenRewardPopup,
            ShowOption::Data(SevenRewardWindowData{DoubleRewardType::Achievement, &row}));
    }
    void Watch(int id) {
        GAHelper::DesignEvent("achievement_double_video");
        RewardVideo::Watch(kChannel, this, [this, id] { Take(id, Claim::WithVideo); });
    }

    void Take(int id, Claim claim) {
        const bool isDoubled = claim == Claim::WithVideo;
        Request([=](auto reply) { return NetworkManager::GetAchievementReward(id, isDoubled, reply); },
                &AchievementWindow::OnReward,
                {.answer = GameUtil::IfRefused([] { Achievements().CheckSyncAchievement(); })});
    }
    void OnReward(const std::vector<RewardItem>& rewards) {
        UIManager::Instance().ShowReward(rewards, {});
        RaiseMoneyChanged();
        SignalMgr::Raise<EGameEvent::UpdateAchievement>();
    }

    std::vector<const AchievementData*> dataConfig; // rows of the tables, in the order of the list
    Connection changed;
    Part<ListView> list{this, "list"};
};
REGISTER_WINDOW(Achievement, AchievementWindow, Popup, "Popup/Achievement", "成就界面")

}
