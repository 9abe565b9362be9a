#include "common/tables/RewardTables.h"
#include "game/api/WheelRoutes.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/rewards/WheelTableView.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/openings/WheelWindowData.h"

using namespace engine;

namespace game {

// The wheels of fortune, each on a page of its own (WheelTableView): a free one, which goes on for videos,
// and the super wheel, which costs cash.
class WheelWindow final : public WindowBase {
public:
    static void FillSample() {
        const auto places = [](EWheelType type) {
            std::vector<int> ids;
            for (const WheelData& row : Tables().GetAllData<WheelData>())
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
        if (!hasNews || !IsInteractable()) return; // during a spin, the wheels stay as they are
        hasNews = false;
        RefreshTables();
    }

private:
    enum Page { FreePage, SuperPage };
    static inline const std::vector kBoth{EWheelType::FreeWheel, EWheelType::SuperWheel};
    static WheelDataKeeper& Keeper() { return *Module<WheelDataKeeper>::Instance(); }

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
        const bool wantsFree = data ? data->wheelType == EWheelType::FreeWheel : IsFreeWheelReady();
        screenView->ChangeTo(wantsFree ? FreePage : SuperPage, false);
        SignalMgr::Raise<EGameEvent::HideBottom>();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        SignalMgr::Raise<EGameEvent::ShowBottom>();
    }

    bool IsFreeWheelReady() const {
        const auto& wheel = Keeper().freeWheelInfo;
        if (!wheel) return false;
        if (wheel->spinType == EWheelSpinType::Free) return true;
        return RewardVideo::AreThere() && Keeper().GetWheelAdRemainTime(EWheelType::FreeWheel) <= 0;
    }
    void RefreshTables() {
        if (Keeper().freeWheelInfo) freeWheelTableView->SetWheelData(*Keeper().freeWheelInfo);
        if (Keeper().superWheelInfo) superWheelTableView->SetWheelData(*Keeper().superWheelInfo);
    }
    // While the free wheel rests until its next video, the super wheel takes its place.
    void OnWheelSpinFinish() {
        RefreshTables();
        if (Keeper().freeWheelInfo && !IsFreeWheelReady() && RewardVideo::AreThere())
            screenView->ChangeTo(SuperPage);
    }
    void OnNews() { hasNews = true; }
    void OnSwitchWheel() {
        const bool isOnSuperWheel = screenView->Current() == SuperPage;
        screenView->ChangeTo(isOnSuperWheel ? FreePage : SuperPage);
    }

    void SyncWheelData(std::vector<EWheelType> wheels) {
        Request([wheels](auto reply) { return NetworkManager::GetWheelData(wheels, reply); },
                &WheelWindow::RefreshTables,
                {.isVital = false, .noHandler = WhileShown(&WheelWindow::Close)});
    }

    Part<PageView> screenView{this, "pages"};
    Part<WheelTableView> freeWheelTableView{this, "free"}, superWheelTableView{this, "super"};
    Subscriptions subscriptions;
    bool hasNews = false; // the server has told more about the wheels, such as on a new day
};
REGISTER_WINDOW(Wheel, WheelWindow, Popup, "Popup/Wheel", "转盘界面")

}
