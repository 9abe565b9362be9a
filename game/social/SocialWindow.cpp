// Clubs, invitations and friends, behind three tabs.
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
#include "game/ui/framework/StackPage.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {
enum class ESocialToggleType { Club, Invite, Friend };

void FillClub() {
    const auto member = [](const char* id, const char* name, int avatar, int rating, EClubPosition position,
                           int points, int away) {
        return ClubMember{.userId = id,
                          .name = name,
                          .avatarId = avatar,
                          .eloScore = rating,
                          .position = position,
                          .integral = points,
                          .outLineTime = away};
    };
    using enum EClubPosition;
    ClubDetail club;
    club.clubId = 7;
    club.clubIcon = 6;
    club.clubName = "Night Owls";
    club.clubIntroduce = "For everyone who bowls after dark. We help each other up the ladder.";
    club.clubAnnouncement = "Club night on Friday at 20:00. Bring your best ball and beat the Gutter Gang!";
    club.conditionVerify = true;
    club.conditionEloScore = 1400;
    club.buffLevel = 4;
    club.rankLevel = 2;
    club.clubIntegral = 412;
    club.inviteBoxCount = 2;
    club.coolDown = 5 * 3600 + 760;
    club.maxMembers = 30;
    club.membersList = {member("204118", "Marlow", 1, 1480, Preside, 1204, 0),
                        member("187402", "Keiko T.", 5, 1988, Manager, 1840, 0),
                        member("190077", "Mateo", 8, 1512, Manager, 966, 12000),
                        member("204500", "Aino", 3, 820, None, 455, 0),
                        member("203310", "Bartholomew the Unbeatable", 12, 640, None, 12, 2 * 24 * 3600),
                        member("203311", "Sunniva", 18, 1104, None, 310, 24 * 3600)};
    club.membersCount = int(club.membersList.size());
    club.applyList = {{"301", "Anouk", "", 1910}, {"302", "Tiberiu", "Friend of Aino :)", 1466}};
    ClubManager& clubs = *Module<ClubManager>::Instance();
    clubs.RefreshClubInfo(club);

    const auto player = [&](std::size_t index) {
        const ClubMember& shown = club.membersList[index];
        return PlayerInfo{.name = shown.name, .userId = shown.userId, .avatarId = shown.avatarId};
    };
    const ChatMsgChallenge match{ClubChallengeUser{.playerInfo = player(2), .isWin = true},
                                 ClubChallengeUser{.playerInfo = player(5)}};
    clubs.AddMessages({{.chatId = 1, .playerInfo = player(1), .emojiId = 14},
                       {.chatId = 2, .type = EChatMsgType::ChallengeStart, .challengeMsg = match},
                       {.chatId = 3, .playerInfo = player(2), .emojiId = 9},
                       {.chatId = 4, .playerInfo = player(0), .emojiId = 15},
                       {.chatId = 5, .playerInfo = player(0), .emojiId = 1},
                       {.chatId = 6, .playerInfo = player(1), .type = EChatMsgType::ShareBox},
                       {.chatId = 7, .type = EChatMsgType::ChallengeResule, .challengeMsg = match},
                       {.chatId = 8, .playerInfo = player(3), .emojiId = 6}});
}
}

class SocialWindow final : public WindowBase {
public:
    static void FillSample() {
        FillClub();
        const std::vector<PlayerInfo> friends{
            {.name = "Keiko T.", .userId = "187402", .nationId = 110, .eloScore = 1988, .avatarId = 5},
            {.name = "Mateo", .userId = "190077", .nationId = 10, .eloScore = 1512, .avatarId = 8},
            {.name = "Bartholomew the Unbeatable",
             .userId = "203310",
             .nationId = 80,
             .eloScore = 640,
             .avatarId = 12}};
        Module<FriendDataKeeper>::Instance()->SetFriendList(
            friends, {{.name = "Aino", .userId = "204500", .nationId = 71, .eloScore = 820, .avatarId = 3}},
            50);
        Module<InviteManager>::Instance()->data = {.inviteCodeSwith = true,
                                                   .inviteCode = "K7QM2P",
                                                   .cash = 10,
                                                   .num = 2,
                                                   .inviteUsers = {"187402"},
                                                   .receiveUsers = {{InviteManager::kWaits, "190077"}}};
    }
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
        subscriptions.Add<EGameEvent::ServerChangedLanguage>(this, &SocialWindow::AskForClub);
        for (auto* page : Owner().AllInChildren<BaseView>()) page->InitView();
        NetworkManager::FriendListRequest({});
        NetworkManager::InviteRefreshRequest({});
        AskForClub();

        const auto& features = UserFeatureManager::Instance();
        const bool hasFriends = features.IsUnlocked(Features::Friends);
        Tab(ESocialToggleType::Friend).SetActive(hasFriends);
        Tab(ESocialToggleType::Invite).SetActive(hasFriends && Session::IsShared());
        const bool hasClubs = features.IsUnlocked(Features::Club);
        Tab(ESocialToggleType::Club).SetActive(hasClubs);
        const bool isClub = hasClubs && !(ComesFromFriend() && hasFriends);
        pages->ChangeTo(int(isClub ? ESocialToggleType::Club : ESocialToggleType::Friend), false);
        RefreshView();
    }
    // Who has just played a friend finds them again.
    bool ComesFromFriend() {
        const MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
        const bool isNew = std::exchange(lastMatch, match.matchUuid) != match.matchUuid;
        return isNew && match.matchType == EMatchType::FriendChallenge &&
               Friends().challengeType == ChallengeType::Friend;
    }
    void AskForClub() { NetworkManager::ClubDashboardRequest({}); }
    void OnLeaveBegin() override {
        subscriptions.Clear();
        for (auto* page : Owner().AllInChildren<BaseView>()) page->Dispose();
    }

    BaseView* Page() const {
        return pages->Owner().Children()[std::size_t(pages->Current())]->Get<BaseView>();
    }
    Object& Tab(ESocialToggleType type) const { return *tabs->Owner().Children()[std::size_t(type)]; }
    void ShowDot(ESocialToggleType type, int count) {
        count > 0 ? tabs->ShowDot(int(type), count) : tabs->HideDot(int(type));
    }

    void RefreshView() {
        ShowDot(ESocialToggleType::Club, Module<ClubManager>::Instance()->DotNumber());
        ShowDot(ESocialToggleType::Friend,
                int(Module<FriendDataKeeper>::Instance()->requestPlayerList.size()) +
                    Module<InviteManager>::Instance()->WaitingGifts());
        ShowDot(ESocialToggleType::Invite, Module<InviteManager>::Instance()->data.num);
        if (auto* page = Page()) page->RefreshView();
    }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    std::string lastMatch; // before this visit
    Subscriptions subscriptions;
};
REGISTER_WINDOW(Social, SocialWindow, Page, "Social", "社交界面")

}
