#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "game/core/providers/NativeServices.h"
#include "game/makers/services/TestSocialNetwork.h"
#include "game/net/Session.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

using InvitationsTest = GameWindowTest;

TEST_F(InvitationsTest, AreSharedAndRewarded) {
    ReplyTo("InviteRefesh", InviteRefreshResponse{InviteData{.cash = 10, .num = 3}});
    ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
    Open(EWindow::Social);
    Run(1);
    TapAndWait(FindText("Invite"));
    EXPECT_EQ(TextOf("rewards"), "x3");
    TapAndWait("invite");
    EXPECT_TRUE(Tip().starts_with("It's copied.")) << "this device can't share";

    const std::int64_t cash = Player().cash;
    const RewardItem reward{.type = ERewardItemType::Cash, .num = 30};
    ReplyTo("GetInviteAward", GetInviteAwardResponse{{reward}, 0});
    TapAndWait("collect");
    EXPECT_EQ(Player().cash, cash + 30);
    EXPECT_FALSE(NeedDeep(ui->Owner(), "reward").IsActive());
}

TEST_F(InvitationsTest, LeadToTheServerIfOthersCanReachIt) {
    static std::string shared;
    struct Phone final : NativeServices {
        bool Share(const std::string& title, const std::string&) override {
            shared = title;
            return true;
        }
    };
    NativeServices::Provide(std::make_unique<Phone>());
    ReplyTo("InviteRefesh",
            InviteRefreshResponse{InviteData{.inviteCodeSwith = true, .inviteCode = "K7QM2PA"}});
    ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
    ReplyTo("InviteFriend", InviteFriendResponse{});
    const ChangedValue before(Session::named, "");
    for (const std::string address : {"http://localhost:7421", "https://10.0.0.2:7421#sha256//Ab+c="}) {
        const bool isShared = address.starts_with("https");
        Session::named = address;
        Open(EWindow::Setting);
        for (const char* part : {"contact", "enterCode"}) EXPECT_EQ(IsSeen(part), isShared) << part;
        Back();
        Open(EWindow::Social);
        Run(1);
        EXPECT_EQ(Find("pageTabs").Children().at(1)->IsActive(), isShared);
    }
    Player().guestName = "D'Arcy $(ls)";
    TapAndWait(FindText("Invite"));
    Tap("invite");
    EXPECT_THAT(shared, testing::HasSubstr("LANECREST_SERVER='https://10.0.0.2:7421#sha256//Ab+c='"));
    EXPECT_THAT(shared, testing::HasSubstr(" D＇Arcy ＄（ls） (ID " + Player().userId))
        << "whom to search for; a terminal obeys no name";
    Open(EWindow::Setting);
    Type("friendsCode", shared);
    TapAndWait("send");
    EXPECT_THAT(received.back().json, testing::HasSubstr(R"(["K7QM2PA"])"));
}

TEST_F(InvitationsTest, GoToFriendsOnTheSocialNetworkToo) {
    SocialNetwork::Provide(std::make_unique<TestSocialNetwork>("Ada"));
    SocialNetwork::Instance().Login({}, [](const SocialNetwork::Error&) {});
    Player().loginType = ELoginType::Facebook;
    ReplyTo("InviteRefesh", InviteRefreshResponse{InviteData{}});
    ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
    ReplyTo("FriendList", FriendListResponse{50, std::vector<PlayerInfo>{}, std::vector<PlayerInfo>{}});
    ReplyTo("InviteFriend", InviteFriendResponse{});
    Open(EWindow::Social);
    Run(1);
    for (const auto& [page, button] : {std::pair("Invite", "account"), std::pair("Friends", "network")}) {
        TapAndWait(FindText(page), 4);
        TapAndWait(button);
        EXPECT_EQ(received.back().route, "InviteFriend");
        EXPECT_THAT(received.back().json, testing::HasSubstr(R"("type":0,"inviteId":["test-Bea"])"));
        EXPECT_EQ(Tip(), "Invitation sent.");
    }
    ReplyTo("FriendSearchPlayer",
            SearchPlayerResponse{{{.name = "Guest 7", .userId = "7", .facebookId = "test-Bea"}}});
    Type("search", "7");
    TapAndWait("find");
    EXPECT_TRUE(FindText("test-Bea").IsActive()) << "as the network calls them";
}

}
