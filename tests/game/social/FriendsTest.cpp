#include "common/records/ChallengeRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "engine/base/Text.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/text/Markup.h"
#include "game/api/FriendRoutes.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/managers/InviteManager.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

const PlayerInfo kAnn{.name = "Ann", .userId = "5", .eloScore = 700}, kBen{.name = "Ben", .userId = "6"};

class FriendsPageTest : public GameWindowTest {
protected:
    void OpenWith(std::vector<PlayerInfo> friends, std::vector<PlayerInfo> requests,
                  std::vector<FriendAwardInfo> gifts = {}) {
        ReplyTo("FriendList", FriendListResponse{50, friends, requests});
        ReplyTo("InviteRefesh", InviteRefreshResponse{InviteData{.receiveUsers = std::move(gifts)}});
        ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
        Open(EWindow::Social);
        TapAndWait(FindText("Friends"));
    }
    Object& Row(const char* name) { return *FindText(name).Parent()->Parent(); }
    bool Reacts(const char* name, const char* button) {
        return NeedDeep(Row(name), button).Need<Button>().IsInteractable();
    }
    void TapIn(const char* name, const char* button) { TapAndWait(NeedDeep(Row(name), button)); }
    FriendDataKeeper& keeper = Friends();
};

TEST_F(FriendsPageTest, ListsRequestsThenTheBestFriends) {
    OpenWith({kBen, kAnn}, {{.name = "Cleo", .userId = "7"}});
    EXPECT_EQ(TextOf("number"), "Friends: 2/50");
    EXPECT_GT(Row("Cleo").Position().y, Row("Ann").Position().y);
    EXPECT_GT(Row("Ann").Position().y, Row("Ben").Position().y);

    ReplyTo("FriendOperation", FriendOperationResponse{}, EErrorCode::FriendReachMaxNum);
    TapIn("Cleo", "accept");
    EXPECT_EQ(Tip(), "This player's friend list is full.");
    EXPECT_TRUE(keeper.IsRequestPlayer("7"));
    ReplyTo("FriendOperation",
            FriendOperationResponse{.playerInfo = PlayerInfo{.name = "Cleo", .userId = "7"}});
    TapIn("Cleo", "accept");
    EXPECT_EQ(TextOf("number"), "Friends: 3/50");
}

TEST_F(FriendsPageTest, ADoubleClickOnAcceptChallengesNobody) {
    const PlayerInfo cleo{.name = "Cleo", .userId = "7"};
    OpenWith({}, {cleo});
    ReplyTo("FriendOperation", FriendOperationResponse{.playerInfo = cleo});
    ReplyTo("Challenge", ChallengeResponse{}, EErrorCode::FriendOffline);
    TapAndWait(NeedDeep(Row("Cleo"), "accept"), 0.2);
    TapIn("Cleo", "challenge");
    EXPECT_EQ(TimesAsked("Challenge"), 0);
    TapIn("Cleo", "challenge");
    EXPECT_EQ(TimesAsked("Challenge"), 1);
}

TEST_F(FriendsPageTest, ASecondClickAnswersNobodyElse) {
    std::vector<PlayerInfo> guests;
    for (int i = 10; i < 16; i++)
        guests.push_back({.name = Concat("Guest ", i), .userId = std::to_string(i)});
    OpenWith({}, guests);
    for (const std::string answer : {"refuse", "accept"}) {
        SCOPED_TRACE(answer);
        // Whoever stands first, after a pause.
        const auto answers = [&](double pause) {
            Run(pause);
            received.clear();
            const PlayerInfo first = keeper.requestPlayerList[0];
            FriendOperationResponse reply;
            if (answer == "accept") reply.playerInfo = first;
            ReplyTo("FriendOperation", reply);
            TapAndWait(NeedDeep(Row(first.name.c_str()), answer), 0.1);
            return TimesAsked("FriendOperation");
        };
        EXPECT_EQ(answers(1), 1);
        for (const double pause : {0.1, 0.2}) // 0.2 and 0.5 after the click
            EXPECT_EQ(answers(pause), 0) << "it is another guest now";
        EXPECT_EQ(answers(0.1), 1) << "whom the player has seen";
    }
}

TEST_F(FriendsPageTest, RequestsKeepTheirPlaces) {
    const PlayerInfo cleo{.name = "Cleo", .userId = "7"}, dan{.name = "Dan", .userId = "8"};
    OpenWith({}, {cleo, dan});
    ReplyTo("FriendList", FriendListResponse{50, {}, std::vector{kBen, dan, cleo}});
    NetworkManager::FriendListRequest({});
    Run(1);
    EXPECT_GT(Row("Cleo").Position().y, Row("Dan").Position().y);
    EXPECT_GT(Row("Dan").Position().y, Row("Ben").Position().y);
}

TEST_F(FriendsPageTest, AFingerStaysOnAFriendWhoseRatingChanges) {
    OpenWith({kAnn}, {});
    ReplyTo("Challenge", ChallengeResponse{}, EErrorCode::FriendOffline);
    const Vec2 place = Canvas::Main().ToScreen(NeedDeep(Row("Ann"), "challenge").Position());
    Input::Press(0, place);
    Run(0);
    keeper.friendList[0].eloScore += 10;
    SignalMgr::Raise<EGameEvent::FriendListRefresh>();
    Run(0);
    Input::Release(0, place);
    Run(1);
    EXPECT_EQ(TimesAsked("Challenge"), 1);
}

TEST_F(FriendsPageTest, IsWhereAMatchWithAFriendLeads) {
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    match.matchType = EMatchType::FriendChallenge;
    match.matchUuid = "one";
    for (const bool isNew : {true, false}) {
        Open(EWindow::Social);
        EXPECT_EQ(IsSeen("giveAll"), isNew);
        Open(EWindow::ChooseLevel);
    }
    match.matchUuid = "another";
    keeper.challengeType = ChallengeType::Club;
    Open(EWindow::Social);
    EXPECT_FALSE(IsSeen("giveAll"));
}

TEST_F(FriendsPageTest, KeepsFriendsInReachOfManyRequests) {
    std::vector<PlayerInfo> strangers;
    for (int i = 0; i < 50; i++)
        strangers.push_back({.name = Concat("Stranger ", i), .userId = std::to_string(100 + i)});
    OpenWith({kAnn}, strangers);
    EXPECT_GT(Row("Stranger 0").Position().y, Row("Ann").Position().y);
    EXPECT_GT(Row("Ann").Position().y, Row("Stranger 3").Position().y);
    EXPECT_TRUE(Reacts("Ann", "challenge"));
}

TEST_F(FriendsPageTest, ShowsNamesAsTheyAreWritten) {
    const std::string name = "<color=red>Ann";
    OpenWith({{.name = name, .userId = "5"}}, {});
    const auto& text = FindText(name).Need<engine::Text>();
    EXPECT_EQ(ParseMarkup(text.Shown(), text.Style()).text, ToUtf16(name));
}

TEST_F(FriendsPageTest, CallsGuestsInTheNewLanguageAtOnce) {
    OpenWith({{.name = "Guest 12", .userId = "5"}, kAnn}, {});
    Preferences::defaultLanguage = "Chinese";
    EXPECT_TRUE(FindText("游客12").IsActive());
    Preferences::defaultLanguage = "English";
    EXPECT_TRUE(FindText("Guest 12").IsActive());
    EXPECT_TRUE(FindText("Ann").IsActive());
}

TEST_F(FriendsPageTest, TheMenuStandsBesideWhomItIsAbout) {
    OpenWith({kAnn, kBen}, {});
    const Object& menu = Find("menu");
    const auto tap = [&](const char* name) {
        TapAndWait(FindText(name));
        return menu.Position().y - Row(name).Position().y;
    };
    const float beside = tap("Ann");
    EXPECT_NEAR(tap("Ben"), beside, 0.01);
}

TEST_F(FriendsPageTest, AsksBeforeAFriendGoes) {
    OpenWith({kAnn}, {});
    ReplyTo("FriendOperation", FriendOperationResponse{});
    for (const char* answer : {"no", "ok"}) {
        ASSERT_TRUE(keeper.IsFriend("5"));
        TapAndWait(FindText("Ann"));
        TapAndWait(NeedDeep(NeedDeep(ui->Owner(), "bubbles"), "remove"));
        TapAndWait(answer);
    }
    EXPECT_FALSE(keeper.IsFriend("5"));
    EXPECT_TRUE(IsSeen("empty"));
}

TEST_F(FriendsPageTest, GivesAndCollectsGifts) {
    OpenWith({kAnn}, {});
    EXPECT_TRUE(Reacts("Ann", "give"));
    EXPECT_FALSE(Reacts("Ann", "receive"));
    ReplyTo("InviteGift", SendInviteInfoResponse{{"5"}, {{1, "5"}}, {}});
    TapIn("Ann", "give");
    EXPECT_EQ(Tip(), "Gift sent.");
    EXPECT_FALSE(Reacts("Ann", "give"));
    EXPECT_TRUE(Reacts("Ann", "receive"));
    EXPECT_EQ(TextOf("gifts"), "Gifts waiting for you: 1");
    ReplyTo("InviteGift", SendInviteInfoResponse{{"5"}, {{2, "5"}}, {}});
    TapAndWait("giveAll");
    EXPECT_EQ(TextOf("gifts"), "Gifts waiting for you: 0");
    EXPECT_FALSE(Find("giveAll").Need<Button>().IsInteractable());
}

TEST_F(FriendsPageTest, CollectsWhatAFormerFriendHasLeft) {
    OpenWith({}, {}, {{InviteManager::kWaits, "5"}});
    const RewardItem coins{.type = ERewardItemType::Coin, .num = 40};
    ReplyTo("InviteGift", SendInviteInfoResponse{{}, {{InviteManager::kCollected, "5"}}, {coins}});
    const std::int64_t before = Player().coin;
    TapAndWait("giveAll");
    EXPECT_EQ(Player().coin, before + 40);
}

TEST_F(FriendsPageTest, FindsOthers) {
    OpenWith({kAnn}, {});
    received.clear();
    Tap("find");
    EXPECT_TRUE(received.empty());
    ReplyTo("FriendSearchPlayer", SearchPlayerResponse{});
    Type("search", "6");
    TapAndWait("find");
    EXPECT_EQ(Tip(), "No other player found.");
    ReplyTo("FriendSearchPlayer", SearchPlayerResponse{{kBen}});
    TapAndWait("find", 4);
    ReplyTo("FriendOperation", FriendOperationResponse{});
    TapIn("Ben", "add");
    EXPECT_EQ(Tip(), "Friend request sent.");
    EXPECT_FALSE(keeper.IsFriend("6"));
    EXPECT_FALSE(Reacts("Ben", "add"));
    keeper.SetFriendList({kAnn}, {}, 50);
    EXPECT_FALSE(Reacts("Ben", "add")) << "he hasn't answered yet";

    keeper.SetFriendList({kAnn}, {kBen}, 50); // who has asked too
    ReplyTo("FriendOperation", FriendOperationResponse{.playerInfo = kBen});
    Run(4);
    TapAndWait(NeedDeep(Find("results"), "add"));
    EXPECT_EQ(Tip(), "You're friends now.");
    EXPECT_TRUE(keeper.IsFriend("6"));
    Back();
    EXPECT_FALSE(IsSeen("results"));
    EXPECT_TRUE(IsSeen("list")) << "the friends behind them stay";
}

TEST_F(FriendsPageTest, TellsWhyNobodyCanBeChallenged) {
    OpenWith({kAnn}, {});
    ReplyTo("Challenge", ChallengeResponse{}, EErrorCode::FriendOffline);
    TapIn("Ann", "challenge");
    EXPECT_EQ(Tip(), "Your friend is offline.");
    EXPECT_FALSE(IsOpen(EWindow::ChallengeWait));
}

}

}
