// Clubs, invitations and friends, behind three tabs.
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {
enum class ESocialToggleType { Club, Invite, Friend };
}

class SocialWindow final : public WindowBase {
public:
    void OnCreate() override { pages->changing.Connect(this, &SocialWindow::RefreshView); }

private:
    void OnEnterBegin(const std::any&) override {
        LobbyState::socialEntered = true;
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::FriendListRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::OnGetFriendList>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::InviteRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::SyncChatList>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &SocialWindow::RefreshView);
        for (auto* page : Owner().AllInChildren<BaseView>()) page->InitView();
        NetworkManager::FriendListRequest({});
        NetworkManager::InviteRefreshRequest({});
        NetworkManager::ClubDashboardRequest([](EErrorCode code, const std::string&) {
            if (code == EErrorCode::ClubPlayerNoJoin) NetworkManager::RecommendClubRequest({});
        });

        const auto& features = UserFeatureManager::Instance();
        const bool hasFriends = features.IsUnlocked(Features::Friends);
        Tab(ESocialToggleType::Friend).SetActive(hasFriends);
        Tab(ESocialToggleType::Invite).SetActive(hasFriends);
        const bool hasClubs = features.IsUnlocked(Features::Club);
        Tab(ESocialToggleType::Club).SetActive(hasClubs);
        pages->ChangeTo(int(hasClubs ? ESocialToggleType::Club : ESocialToggleType::Friend), false);
        RefreshView();
    }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        for (auto* page : Owner().AllInChildren<BaseView>()) page->Dispose();
    }

    Object& Tab(ESocialToggleType type) const { return *tabs->Owner().Children()[std::size_t(type)]; }
    void ShowDot(ESocialToggleType type, int count) {
        count > 0 ? tabs->ShowDot(int(type), count) : tabs->HideDot(int(type));
    }

    void RefreshView() {
        ShowDot(ESocialToggleType::Club, Module<ClubManager>::Instance()->DotNumber());
        ShowDot(ESocialToggleType::Friend,
                int(Module<FriendDataKeeper>::Instance()->requestPlayerList.size()));
        ShowDot(ESocialToggleType::Invite, Module<InviteManager>::Instance()->data.num);
        if (auto* page = pages->Owner().Children()[std::size_t(pages->Current())]->Get<BaseView>())
            page->RefreshView();
    }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    Subscriptions subscriptions;
};
REGISTER_WINDOW(Social, SocialWindow)

}
