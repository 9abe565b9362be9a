// The tab of clubs in SocialWindow. It shows one of its three pages, and keeps the club's chat up to date.
#include "common/Find.h"
#include "game/api/BattleRequests.h"
#include "game/api/ClubRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/ClubManager.h"
#include "game/net/GameRequestManager.h"
#include "game/social/ClubFindView.h"
#include "game/social/ClubHomeView.h"
#include "game/social/ClubManageView.h"
#include "game/ui/framework/StackPage.h"

#include <ranges>

using namespace engine;

namespace game {

class ClubView final : public BaseView {
public:
    void OnCreate() override {
        home->manages.Connect(this, [this] { Manage(true); });
        manage->leaves.Connect(this, [this] { Manage(false); });
    }
    void InitView() override {
        connections.Clear();
        connections.Add<EGameEvent::OnConnectionOpen>(this, &ClubView::SyncChat);
        connections.Add<EGameEvent::SyncChatList>(this, &ClubView::OnNews);
        Connect();
    }
    void RefreshView() override {
        const ClubManager& clubs = Clubs();
        const bool manages = isManaging && clubs.CanManage();
        find->Owner().SetActive(!clubs.CurClubInfo);
        home->Owner().SetActive(clubs.CurClubInfo && !manages);
        manage->Owner().SetActive(manages);
        if (!clubs.CurClubInfo) home->Dispose();
        RefreshIfSeen(*find);
        RefreshIfSeen(*home);
        RefreshIfSeen(*manage);
        const int clubId = clubs.CurClubInfo ? clubs.CurClubInfo->clubId : 0;
        if (syncedClub != clubId) Connect();
    }
    void Dispose() override {
        connections.Clear();
        StopSync();
        isManaging = false;
    }

private:
    static void RefreshIfSeen(BaseView& page) {
        if (page.Owner().IsActiveSelf()) page.RefreshView();
    }

    void Manage(bool isOn) {
        isManaging = isOn;
        RefreshView();
    }

    // ---- the chat is kept up to date while the window is open, whichever tab is seen

    void Connect() {
        StopSync();
        if (!Clubs().CurClubInfo) return;
        syncedClub = Clubs().CurClubInfo->clubId;
        // This calls back at once where a line is open already, of which OnConnectionOpen wouldn't tell.
        MatchConnection().EstablishConnection(Guarded(this, [this](bool isOpen) {
            if (isOpen) SyncChat();
        }));
    }
    void SyncChat() {
        constexpr float kSecondsBetween = 300; // new messages come by themselves: this finds what was lost
        if (!syncedClub) return;
        if (sync) sync->Abort();
        sync = BattleRequests::SyncChatList(Clubs().CompleteUpTo);
        sync->OnResponse([](EErrorCode code, const std::optional<SyncChatListResponse>&) {
            if (code == EErrorCode::ClubPlayerNoJoin) NetworkManager::ClubDashboardRequest({});
        });
        sync->OnTimeout([](IBattleRequest&) { // the line is dead; once there is a new one, SyncChat is called
            if (MatchConnection().IsConnectOpen()) MatchConnection().Reconnect();
        });
        sync->SendUntilManualAbort(kSecondsBetween);
    }
    // Some messages mean that the club has changed, so that it is asked for anew: a chest for everybody, a
    // match that has brought points, or the words of a new member.
    void OnNews() {
        const auto& club = Clubs().CurClubInfo;
        if (!club) return;
        const auto meansChange = [&](const ChatMsg& message) {
            return message.type == EChatMsgType::ShareBox || message.type == EChatMsgType::ChallengeResule ||
                   (message.playerInfo &&
                    !FindBy(club->membersList, message.playerInfo->userId, &ClubMember::userId));
        };
        const auto messages = std::views::reverse(Clubs().ChatStack);
        const auto news = std::ranges::find_if(messages, meansChange); // several may come at once
        if (news == messages.end() || news->chatId == lastNews) return;
        lastNews = news->chatId;
        NetworkManager::ClubDashboardRequest({});
    }
    void StopSync() {
        if (sync) sync->Abort();
        sync.reset();
        syncedClub = 0;
    }

    bool isManaging = false; // a leader has opened ClubManageView
    int syncedClub = 0;      // the id of the club whose chat is kept up to date; 0: none
    int lastNews = 0;        // the chat id of the last message that meant a change
    BattleRequests::Request<SyncChatListResponse> sync;
    Subscriptions connections;
    Part<ClubFindView> find{this, "findClub"};
    Part<ClubHomeView> home{this, "home"};
    Part<ClubManageView> manage{this, "manageClub"};
};
REGISTER_COMPONENT(ClubView)

}
