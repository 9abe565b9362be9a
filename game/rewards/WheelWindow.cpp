#include "common/tables/RewardTables.h"
#include "game/api/WheelRoutes.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/rewards/WheelTableView.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

// Both lucky wheels, each on a page of its own.
class WheelWindow final : public WindowBase {
public:
    static void FillSample() {
        const auto places = [](EWheelType type) {
            std::vector<int> ids;
            for (const WheelData& row : Module<GameDataHub>::Instance()->GetAllData<WheelData>())
                if (row.wheelType == int(type)) ids.push_back(row.id);
            return ids;
        };
        using enum EWheelType;
        Keeper().UpdateWheelData({.wheelType = FreeWheel, .wheelItemIdList = places(FreeWheel)});
        Keeper().UpdateWheelData({.wheelType = SuperWheel,
                                  .wheelItemIdList = places(SuperWheel),
                                  .spinType = EWheelSpinType::Cash});
    }

    void OnCreate() override {
        for (const auto* table : {&freeWheelTableView, &superWheelTableView}) {
            (*table)->switched.Connect(this, &WheelWindow::OnSwitchWheel);
            (*table)->outdated.Connect(this, [this] { SyncWheelData(kBoth); });
        }
    }

    void OnUpdate() override {
        if (IsInteractable() && std::exchange(hasNews, false)) RefreshTables();
    }

private:
    static inline const std::vector kBoth{EWheelType::FreeWheel, EWheelType::SuperWheel};
    static WheelDataKeeper& Keeper() { return *Module<WheelDataKeeper>::Instance(); }
    bool IsOnSuperWheel() const { return screenView->Current() == 1; }

    void OnEnterBegin(const std::any& opened) override {
        const auto* data = OpenedWith<WheelWindowData>(opened);
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::WheelSpinFinish>(this, &WheelWindow::OnWheelSpinFinish);
        subscriptions.Add<EGameEvent::UpdateWheelDot>(this, &WheelWindow::OnNews);
        subscriptions.Add<EGameEvent::SubscriptionSyncData>(this, &WheelWindow::OnWheelSpinFinish);
        std::vector<EWheelType> missing;
        if (!Keeper().freeWheelInfo) missing.push_back(EWheelType::FreeWheel);
        if (!Keeper().superWheelInfo) missing.push_back(EWheelType::SuperWheel);
        if (!missing.empty()) SyncWheelData(missing);
        RefreshTables();
        screenView->ChangeTo(data ? data->wheelType != EWheelType::FreeWheel : !IsFreeWheelReady(), false);
        SignalMgr::Raise<EGameEvent::HideBottom>();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        SignalMgr::Raise<EGameEvent::ShowBottom>();
    }

    bool IsFreeWheelReady() const {
        const auto& wheel = Keeper().freeWheelInfo;
        return wheel &&
               (wheel->spinType == EWheelSpinType::Free ||
                (RewardVideo::AreThere() && Keeper().GetWheelAdRemainTime(EWheelType::FreeWheel) <= 0));
    }
    void RefreshTables() {
        if (Keeper().freeWheelInfo) freeWheelTableView->SetWheelData(*Keeper().freeWheelInfo);
        if (Keeper().superWheelInfo) superWheelTableView->SetWheelData(*Keeper().superWheelInfo);
    }
    // On to the super wheel while the free one rests for a video.
    void OnWheelSpinFinish() {
        RefreshTables();
        if (Keeper().freeWheelInfo && !IsFreeWheelReady() && RewardVideo::AreThere()) screenView->ChangeTo(1);
    }
    void OnNews() { hasNews = true; } // another day, perhaps
    void OnSwitchWheel() { screenView->ChangeTo(!IsOnSuperWheel()); }

    void SyncWheelData(std::vector<EWheelType> wheels) {
        Request([wheels](auto reply) { return NetworkManager::GetWheelData(wheels, reply); },
                &WheelWindow::RefreshTables,
                {.isVital = false, .noHandler = WhileShown(&WheelWindow::Close)});
    }

    Part<PageView> screenView{this, "pages"};
    Part<WheelTableView> freeWheelTableView{this, "free"}, superWheelTableView{this, "super"};
    Subscriptions subscriptions;
    bool hasNews = false;
};
REGISTER_WINDOW(Wheel, WheelWindow, Popup, "Popup/Wheel", "转盘界面")

}
