// The tab of clubs: those that there are, the player's own or, for its leaders, what they look after.
#include "game/api/BattleRequests.h"
#include "game/api/ClubRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/ClubManager.h"
#include "game/net/GameRequestManager.h"
#include "game/social/ClubActions.h"
#include "game/social/ClubPages.h"
#include "game/ui/framework/StackPage.h"

using namespace engine;

namespace game {

class ClubView final : public BaseView {
public:
    void OnCreate() override {
        home->manages.Connect(this, std::function([this] { Manage(true); }));
        manage->leaves.Connect(this, std::function([this] { Manage(false); }));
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
        for (BaseView* page : {static_cast<BaseView*>(find.Get()), static_cast<BaseView*>(home.Get()),
                               static_cast<BaseView*>(manage.Get())})
            if (page->Owner().IsActiveSelf()) page->RefreshView();
        if (clubs.CurClubInfo ? syncedClub != clubs.CurClubInfo->clubId : syncedClub != 0) Connect();
    }
    void Dispose() override {
        connections.Clear();
        StopSync();
        isManaging = false;
    }

private:
    static ClubManager& Clubs() { return *Module<ClubManager>::Instance(); }

    void Manage(bool isOn) {
        isManaging = isOn;
        RefreshView();
    }

    // ---- the chat is kept up to date while the window is open, whichever tab is seen

    void Connect() {
        StopSync();
        if (!Clubs().CurClubInfo) return;
        syncedClub = Clubs().CurClubInfo->clubId;
        Module<GameRequestManager>::Instance()->EstablishConnection(Guarded(this, [this](bool isOpen) {
            if (isOpen) SyncChat();
        }));
    }
    void SyncChat() {
        constexpr float kInterval = 300; // seconds; messages come by themselves meanwhile
        if (!syncedClub) return;
        if (sync) sync->Abort();
        sync = BattleRequests::SyncChatList(Clubs().CompleteUpTo);
        sync->OnResponse([](EErrorCode code, const std::optional<SyncChatListResponse>&) {
            if (code == EErrorCode::ClubPlayerNoJoin) NetworkManager::ClubDashboardRequest({});
        });
        sync->OnTimeout([](IBattleRequest&) { // the line is dead; a new one begins the chat anew
            if (MatchConnection().IsConnectOpen()) MatchConnection().Reconnect();
        });
        sync->SendUntilManualAbort(kInterval);
    }
    // A chest for everybody, a match that brought points, words of a new member.
    void OnNews() {
        if (!Clubs().CurClubInfo) return;
        const ChatMsg& last = Clubs().ChatStack.back();
        const auto& members = Clubs().CurClubInfo->membersList;
        const bool isKnown =
            !last.playerInfo || std::ranges::count(members, last.playerInfo->userId, &ClubMember::userId) > 0;
        const bool isNews = last.type == EChatMsgType::ShareBox || last.type == EChatMsgType::ChallengeResule;
        if ((isNews || !isKnown) && std::exchange(lastNews, last.chatId) != last.chatId)
            NetworkManager::ClubDashboardRequest({});
    }
    void StopSync() {
        if (sync) sync->Abort();
        sync.reset();
        syncedClub = 0;
    }

    bool isManaging = false;
    int syncedClub = 0; // whose chat it is
    int lastNews = 0;   // its chat id
    BattleRequests::Request<SyncChatListResponse> sync;
    Subscriptions connections;
    Part<ClubFindView> find{this, "findClub"};
    Part<ClubHomeView> home{this, "home"};
    Part<ClubManageView> manage{this, "manageClub"};
};
REGISTER_COMPONENT(ClubView)

}
