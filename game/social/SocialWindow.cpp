// The window with three tabs: clubs (ClubView), invitations (InviteView) and friends (FriendView).
#include "game/api/ClubRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/net/Session.h"
#include "game/social/SocialSamples.h"
#include "game/ui/framework/StackPage.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {
enum class ESocialToggleType { Club, Invite, Friend }; // the layout has tabs and pages in this order
}

// A visit lasts from OnEnterBegin to OnLeaveBegin. In between, events lead to RefreshView, which
// takes the dots from the shared managers and redraws the current page; of its own the window
// remembers just the last match and its subscriptions.
class SocialWindow final : public WindowBase {
public:
    static void FillSample() {
        FillSampleClub();
        FillSampleFriends();
    }
    // Not among `subscriptions`, so leaving the window doesn't undo it and OnEnterBegin needn't
    // repeat it.
    void OnCreate() override { pages->changing.Connect(this, &SocialWindow::RefreshView); }

private:
    void OnEnterBegin(const std::any&) override {
        lobbyState.socialEntered = true;
        // Keeps handlers from being added twice if the window is entered again without having been
        // left.
        subscriptions.Clear();
        subscriptions.Add<EGameEvent::FriendListRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::OnGetFriendList>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::InviteRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::SyncChatList>(this, &SocialWindow::RefreshView);
        subscriptions.Add<EGameEvent::ChangeLanguage>(this, &SocialWindow::RefreshView);
        // Here the club is requested anew, while ChangeLanguage above only redraws what is already
        // there.
        subscriptions.Add<EGameEvent::ServerChangedLanguage>(this, &SocialWindow::AskForClub);
        // Pages are set up before RefreshView below reaches one of them. The subscriptions stand
        // before the requests, so that the window already listens when an answer raises an event.
        for (auto* page : Owner().AllInChildren<BaseView>()) page->InitView();
        NetworkManager::FriendListRequest({});
        NetworkManager::InviteRefreshRequest({});
        AskForClub();
        ChoosePage();
        // Has to follow ChoosePage, because of the pages only the current one is redrawn.
        RefreshView();
    }

    // Opens with the clubs. But whoever has just played a friend finds them again.
    void ChoosePage() {
        const auto& features = UserFeatureManager::Instance();
        const bool hasFriends = features.IsUnlocked(Features::Friends);
        const bool hasClubs = features.IsUnlocked(Features::Club);
        Tab(ESocialToggleType::Friend).SetActive(hasFriends);
        Tab(ESocialToggleType::Invite).SetActive(hasFriends && Session::IsShared());
        Tab(ESocialToggleType::Club).SetActive(hasClubs);
        ESocialToggleType first = ESocialToggleType::Friend;
        if (hasClubs) { // without them there is no choice, and the match still counts the next time
            // Called ahead of the condition, not inside it, since the call marks the match as seen
            // even when friends are locked. After a new match with a friend the window opens with
            // the friends; on the next visit the uuid is the same, so it opens with the clubs.
            const bool hasPlayedFriend = TakeMatchWithFriend();
            if (!hasPlayedFriend || !hasFriends) first = ESocialToggleType::Club;
        }
        pages->ChangeTo(int(first), false);
    }

    // Whether there was a match since the last visit, and it was against a friend. Each match only counts
    // once.
    bool TakeMatchWithFriend() {
        // Compared before `lastMatch` is overwritten; the other way round no match would ever be
        // new.
        const bool isNew = Match().matchUuid != lastMatch;
        lastMatch = Match().matchUuid;
        return isNew && Match().matchType == EMatchType::FriendChallenge &&
               Friends().challengeType == ChallengeType::Friend;
    }
    void AskForClub() { NetworkManager::ClubDashboardRequest({}); }
    // Undoes what OnEnterBegin has set up: events no longer reach the window, and the pages are
    // disposed of until InitView runs again.
    void OnLeaveBegin() override {
        subscriptions.Clear();
        for (auto* page : Owner().AllInChildren<BaseView>()) page->Dispose();
    }

    BaseView& Page() const {
        return pages->Owner().Children().at(std::size_t(pages->Current()))->Need<BaseView>();
    }
    // Relies on the tabs being children in the order of the enum; `at` throws if there are too few
    // of them.
    Object& Tab(ESocialToggleType type) const { return *tabs->Owner().Children().at(std::size_t(type)); }
    void ShowDot(ESocialToggleType type, int count) { tabs->ShowCount(int(type), count); }

    void RefreshView() {
        ShowDot(ESocialToggleType::Club, Clubs().DotNumber());
        const InviteManager& invitations = *Module<InviteManager>::Instance(); // also knows of friends' gifts
        // Two open requests and one waiting gift give a dot with 3.
        ShowDot(ESocialToggleType::Friend,
                int(Friends().requestPlayerList.size()) + invitations.WaitingGifts());
        ShowDot(ESocialToggleType::Invite, invitations.data.num);
        Page().RefreshView();
    }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    std::string lastMatch; // the uuid of the last match before this visit
    Subscriptions subscriptions;
};
REGISTER_WINDOW(Social, SocialWindow, Page, "Social", "社交界面")

}
