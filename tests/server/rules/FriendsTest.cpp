#include "server/rules/Friends.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/MailRecords.h"
#include "common/rules/Limits.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Turns.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class FriendsTest : public ServerTest {
protected:
    using enum FriendOperation;
    FriendsTest() {
        Open();
        for (Client* client : {&one, &other}) coins = SignIn(*client).data.value().coin;
    }
    EErrorCode Operate(Client& client, FriendOperation operation, const std::string& id) {
        return Ask<FriendOperationResponse>(client, "FriendOperation",
                                            FriendOperationRequest{{}, id, operation})
            .status;
    }
    EErrorCode Operate(Client& client, FriendOperation operation) { // on the other of the two
        return Operate(client, operation, UserIdOf(&client == &one ? other : one));
    }
    struct Lists {
        int maxFriendNum;
        std::vector<PlayerInfo> friendList, requestFriendList;
        std::vector<std::string> asked;
        int state;
    };
    Lists List(Client& client) {
        const auto reply = Ask<FriendListResponse>(client, "FriendList", FriendListRequest{}).data.value();
        return {reply.maxFriendNum, reply.friendList.value(), reply.requestFriendList.value(),
                reply.asked.value(), reply.friendState};
    }
    void Befriend() {
        Operate(one, AddFriend);
        ASSERT_EQ(Operate(other, AcceptFriendRequest), EErrorCode::None);
    }
    std::vector<PlayerInfo> Search(const std::string& text) {
        return Ask<SearchPlayerResponse>(one, "FriendSearchPlayer", SearchPlayerRequest{{}, text})
            .data->searchPlayerList;
    }
    ServerMsg<SendInviteInfoResponse> Gift(Client& client, EFrendAwardType type) {
        return Ask<SendInviteInfoResponse>(
            client, "InviteGift", SendInviteInfoRequest{{}, type, UserIdOf(&client == &one ? other : one)});
    }
    int CoinsOfAGift() { // gives one, lets it be taken, and waits for the next day
        Gift(one, EFrendAwardType::Present);
        const int each = Gift(other, EFrendAwardType::All).data.value().items.at(0).num;
        now += kDay;
        return each;
    }

    // ---- invitations

    auto InvitationsOf(Client& client) {
        return Ask<InviteRefreshResponse>(client, "InviteRefesh", InviteRefreshRequest{}).data->data.value();
    }
    EErrorCode EnterCode(Client& client, const std::string& code) {
        return Ask<InviteFriendResponse>(client, "InviteFriend",
                                         InviteFriendRequest{{}, EInviteType::InviteCode, {code}})
            .status;
    }
    void GetOn(const Client& client) { // as far as counts
        Change(client, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    }
    EErrorCode CollectReward() { // the first one's
        return Ask<GetInviteAwardResponse>(one, "GetInviteAward", GetInviteAwardRequest{}).status;
    }

    Client one{"one"}, other{"other"};
    std::int64_t coins = 0; // of both, at first
};

TEST_F(FriendsTest, AreThoseWhoHaveBothAgreed) {
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendInfoQueryError) << "nobody asked";
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::None);
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendRequestRepeatSend);
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendInfoQueryError) << "the other has to";
    EXPECT_THAT(List(one).friendList, IsEmpty());
    EXPECT_THAT(List(other).requestFriendList, ElementsAre(Field(&PlayerInfo::userId, UserIdOf(one))));

    EXPECT_EQ(Operate(other, RefuseFriendRequest), EErrorCode::None);
    EXPECT_EQ(Operate(other, AcceptFriendRequest), EErrorCode::FriendInfoQueryError);
    EXPECT_EQ(Operate(other, AddFriend), EErrorCode::None) << "who has been asked agrees by asking";
    for (Client* client : {&one, &other}) {
        EXPECT_EQ(List(*client).friendList.size(), 1);
        EXPECT_THAT(List(*client).requestFriendList, IsEmpty());
    }
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::AlreadyFriended);
    EXPECT_EQ(Operate(other, Delete), EErrorCode::None);
    EXPECT_THAT(List(one).friendList, IsEmpty());
    for (const std::string& id : {UserIdOf(one), std::string("99"), std::string("x"), std::string()})
        EXPECT_EQ(Operate(one, AddFriend, id), EErrorCode::FriendInfoQueryError) << id;
}

TEST_F(FriendsTest, AreAskedOnceUntilTheyHaveAnswered) {
    Operate(one, AddFriend);
    EXPECT_THAT(List(one).asked, ElementsAre(UserIdOf(other)));
    Operate(other, RefuseFriendRequest);
    EXPECT_THAT(List(one).asked, ElementsAre(UserIdOf(other))) << "nobody reads of a no";
    now += 3600;
    EXPECT_THAT(List(one).asked, IsEmpty());
    Operate(one, AddFriend);
    Operate(other, AcceptFriendRequest);
    Operate(other, Delete);
    EXPECT_THAT(List(one).asked, IsEmpty());

    Operate(one, AddFriend);
    Change(one, [](Visit& visit) { visit.Mine<FriendCircle>().asked.clear(); }); // it made room for others
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendRequestRepeatSend);
    EXPECT_THAT(List(one).asked, ElementsAre(UserIdOf(other)));
}

TEST_F(FriendsTest, AreNewsInTheNextHeartbeat) {
    int known = 0; // the state of the lists that the game has seen
    const auto hearsNews = [&] {
        const int state = Ask<HeartbeatResponse>(one, "Heartbeat", HeartbeatRequest{}).data->friendState;
        const bool isNew = state != known;
        known = List(one).state;
        return isNew;
    };
    hearsNews();
    EXPECT_FALSE(hearsNews());
    Operate(other, AddFriend);
    EXPECT_TRUE(hearsNews());
    Operate(one, AcceptFriendRequest);
    hearsNews();
    Gift(other, EFrendAwardType::Present);
    EXPECT_TRUE(hearsNews());
    EXPECT_FALSE(hearsNews());
    Operate(other, Delete);
    EXPECT_TRUE(hearsNews());
}

TEST_F(FriendsTest, AreNoMoreThanBothListsHold) {
    const int most = List(one).maxFriendNum;
    Client asked{"asked in time"};
    SignIn(asked);
    Operate(one, AddFriend, UserIdOf(asked));
    for (int i = 0; i < most; i++) {
        Client guest{"guest " + std::to_string(i)};
        SignIn(guest);
        Operate(guest, AddFriend, UserIdOf(one));
        ASSERT_EQ(Operate(one, AcceptFriendRequest, UserIdOf(guest)), EErrorCode::None);
    }
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendReachMaxNum);
    EXPECT_EQ(Operate(other, AddFriend), EErrorCode::None);
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendReachMaxNum);
    EXPECT_EQ(List(one).requestFriendList.size(), 1);
    EXPECT_THAT(List(other).friendList, IsEmpty());
    EXPECT_EQ(Operate(asked, AcceptFriendRequest, UserIdOf(one)), EErrorCode::FriendReachMaxNum);
    EXPECT_THAT(List(asked).friendList, IsEmpty());
}

TEST_F(FriendsTest, StayAwayForAWhileAfterANo) {
    Operate(one, AddFriend);
    Operate(other, RefuseFriendRequest);
    for (FriendOperation operation : {AddFriend, DeepLinkAddFriend}) {
        EXPECT_EQ(Operate(one, operation), EErrorCode::FriendRequestRepeatSend);
        EXPECT_THAT(List(other).requestFriendList, IsEmpty());
        Open(); // the server was started anew
    }
    now += 3600;
    EXPECT_EQ(Operate(one, DeepLinkAddFriend), EErrorCode::None);
    EXPECT_THAT(List(one).friendList, IsEmpty()) << "a link asks too";
    EXPECT_THAT(List(other).requestFriendList, SizeIs(1));
}

TEST_F(FriendsTest, MakeRoomForOthersWhenTheyStayAway) {
    const PlayerId player = IdOf(one);
    const auto gone = [&] {
        Open(); // and nobody has been seen since
        Visit visit(servers->store, {});
        return WhoMakesRoom(visit, {player}, 7 * kDay);
    };
    for (int day = 0; day < 8; day++, now += kDay) // the game is never closed
        Ask<HeartbeatResponse>(one, "Heartbeat", HeartbeatRequest{});
    EXPECT_EQ(gone(), 0);
    now += 7 * kDay;
    EXPECT_EQ(gone(), player);

    servers->store.keyPin = "key"; // others play there, too
    servers->game.Step();
    now += 7 * kDay;
    servers->game.Step();
    Visit visit(servers->store, {});
    EXPECT_EQ(WhoMakesRoom(visit, {player}, 14 * kDay), 0) << "nobody could come meanwhile";
}

// ---- how they are found

TEST_F(FriendsTest, AreFoundByNumberOrName) {
    Change(other, [](Visit& visit) { visit.Mine<Profile>().name = "Ann's \"Pin\""; });
    for (const std::string& text :
         {UserIdOf(other), "ID: " + UserIdOf(other), "Ann's \"Pin\" ID: " + UserIdOf(other),
          "ＩＤ：" + UserIdOf(other), "Ann＇s (ID " + UserIdOf(other) + ")", std::string(" ann's \"PIN\" ")})
        EXPECT_THAT(Search(text), ElementsAre(Field(&PlayerInfo::userId, UserIdOf(other)))) << text;
    for (const std::string& text :
         {UserIdOf(one), "David " + UserIdOf(other), std::string("Ann"), std::string("%"), std::string("")})
        EXPECT_THAT(Search(text), IsEmpty()) << text;
}

TEST_F(FriendsTest, AreFoundByNameInEveryLanguage) {
    const struct {
        const char *name, *typed;
    } players[] = {{"Иван", "иван"},
                   {"МаРия Å", "мария å"},
                   {"Åsa", "åsa"},
                   {"José", "jose\u0301"},
                   {"Zoe\u0308", "ZOË"},
                   {"İlker Işık", "ilker ışık"},
                   {"علی\u200cرضا", "علی\u200cرضا"},
                   {"Ｔｏｍ　2", "tom 2"},
                   {"Σοφία", "ΣΟΦΊΑ"},
                   {"小明", "小明"},
                   {"游客888", "游客888"},
                   {"\u095eरहान", "\u095eरहान"},
                   {"\u095eरहान", "फ\u093cरहान"},
                   {"Tiê\u0301n", "Tiê\u0301n"},
                   {"Tiê\u0301n", "TI\u1ebeN"},
                   {"\uf914天", "樂天"},
                   {"محم\u0651\u064eد", "محم\u0651\u064eد"}};
    for (const auto& [name, typed] : players) {
        Ask<EmptyResponse>(other, "UserUpdateName", UploadFacebookInfoRequest{.facebookName = name});
        EXPECT_THAT(Search(typed), ElementsAre(Field(&PlayerInfo::userId, UserIdOf(other)))) << typed;
    }
}

TEST_F(FriendsTest, AreFoundAmongManyOfTheSameName) {
    const auto call = [&](const Client& client, const char* name) {
        Change(client, [&](Visit& visit) { visit.Mine<Profile>().name = name; });
    };
    const auto crowd = [&](const std::string& device, const char* name, int size = 25) {
        for (int i = 0; i < size; i++) {
            Client guest{engine::Concat(device, i)};
            SignIn(guest);
            call(guest, name);
        }
    };
    crowd("early ", "Anna");
    now += 5;
    SignIn(other);
    call(other, "Anna");
    List(other);
    const auto isOther = Field(&PlayerInfo::userId, UserIdOf(other));
    EXPECT_THAT(Search("Anna"), AllOf(SizeIs(20), Contains(isOther))) << "was here last";
    now += 5;
    crowd("late ", "ANNA");
    EXPECT_THAT(Search("Anna"), Contains(isOther)) << "writes it the same way";
    now += 5;
    crowd("later ", "Anna", 100);
    EXPECT_THAT(Search(UserIdOf(other)), ElementsAre(isOther));
    Befriend();
    EXPECT_THAT(Search("Anna").front(), isOther) << "a friend";
}

TEST_F(FriendsTest, AreGuestsInTheReadersLanguage) {
    Change(other, [](Visit& visit) { visit.Mine<Profile>().name = "Guest 4711"; });
    for (const char* language : {"English", "Chinese"}) {
        Ask<EmptyResponse>(one, "UploadSetting", SetLanguageRequest{.language = language});
        for (const char* name : {"guest 4711", "游客4711"}) // as invitations in either language call them
            EXPECT_THAT(Search(name), SizeIs(1)) << name << " in " << language;
    }
    Befriend();
    EXPECT_EQ(MailsOf(one).back().title, "游客4711已成为你的好友");
}

TEST_F(FriendsTest, AreSeenHoweverManyStrangersAsk) {
    const char *router = "203.0.113.5", *elsewhere = "203.0.113.6", *school = "198.51.100.1";
    const auto askFrom = [&](const char* address, const std::string& device) {
        Client guest{.device = device, .from = address};
        SignIn(guest);
        EXPECT_EQ(Operate(guest, AddFriend, UserIdOf(one)), EErrorCode::None);
        return guest;
    };
    const auto firstInList = [&](std::size_t most) {
        std::vector<std::string> players;
        for (const PlayerInfo& each : List(one).requestFriendList) players.push_back(each.userId);
        players.resize(std::min(players.size(), most));
        return players;
    };
    std::vector<Client> crowd, pupils;
    const Client early = askFrom(router, "early");
    for (int i = 0; i < 40; i++) pupils.push_back(askFrom(school, engine::Concat("pupil ", i)));
    for (int i = 0; i < 150; i++)
        for (const char* from : {router, elsewhere}) crowd.push_back(askFrom(from, engine::Concat(from, i)));
    const Client late = askFrom(router, "late"), alone = askFrom("198.51.100.2", "alone");
    EXPECT_THAT(firstInList(9), IsSupersetOf({UserIdOf(early), UserIdOf(late), UserIdOf(alone)}));
    EXPECT_THAT(firstInList(999), SizeIs(100));

    for (Client& each : crowd)
        EXPECT_NE(Operate(each, AddFriend, UserIdOf(one)), EErrorCode::None) << "nobody takes a place back";
    Client invited{.device = "invited", .from = router};
    SignIn(invited);
    EnterCode(invited, InvitationsOf(one).inviteCode);
    Operate(invited, AddFriend, UserIdOf(one));
    askFrom(elsewhere, "later");
    EXPECT_THAT(firstInList(1), ElementsAre(UserIdOf(invited))) << "who knows the code comes first";

    for (const Client& pupil : pupils)
        EXPECT_EQ(Operate(one, AcceptFriendRequest, UserIdOf(pupil)), EErrorCode::None);
    const std::string gone = UserIdOf(crowd[100]); // from the middle of the crowd
    EXPECT_EQ(Operate(one, AcceptFriendRequest, gone), EErrorCode::FriendInfoQueryError);
    EXPECT_EQ(Operate(one, AddFriend, gone), EErrorCode::None);
    EXPECT_THAT(List(one).friendList, SizeIs(41)) << "who found no room is a friend once asked";
}

// ---- gifts

TEST_F(FriendsTest, HearByMailWhatTheOthersDid) {
    Befriend();
    Gift(other, EFrendAwardType::Present);
    now += kDay;
    Gift(other, EFrendAwardType::Present);
    EXPECT_THAT(TitlesOfMails(one), ElementsAre(StartsWith("Welcome"), EndsWith(" is your friend now"),
                                                "Gifts from your friends"));
    Ask<EmptyResponse>(one, "UploadSetting", SetLanguageRequest{.language = "Chinese"});
    EXPECT_THAT(TitlesOfMails(one),
                ElementsAre(StartsWith("欢迎"), EndsWith("已成为你的好友"), "好友送来了礼物"));
    Gift(one, EFrendAwardType::All);
    EXPECT_THAT(TitlesOfMails(one), Not(Contains("好友送来了礼物"))) << "none waits any more";
}

TEST_F(FriendsTest, GiveEachOtherOneGiftADay) {
    using enum EFrendAwardType;
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::Unfriended);
    Befriend();
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::RepeatInvite);
    EXPECT_EQ(Gift(one, Receive).status, EErrorCode::InviteNoReceive);
    const auto all = Gift(other, All).data.value(); // takes all, and gives one back
    ASSERT_EQ(all.items.size(), 1);
    EXPECT_EQ(Owned(other).coin, coins + all.items[0].num);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::RepeatAward);
    EXPECT_THAT(Gift(other, All).data.value().items, IsEmpty());

    now += kDay;
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::InviteNoReceive);
    EXPECT_EQ(Gift(one, Receive).data.value().items.size(), 1) << "yesterday's waits";
}

TEST_F(FriendsTest, KeepTheirGiftsUntilTheyAreTaken) {
    using enum EFrendAwardType;
    Befriend();
    const int each = CoinsOfAGift();
    for (int day = 0; day < 4; day++, now += kDay) EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
    const auto first = Gift(other, Receive).data.value();
    EXPECT_EQ(first.items.at(0).num, each);
    EXPECT_THAT(first.receiveUsers, SizeIs(4)) << "the others still wait";
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, 3 * each) << "those of all days have waited";
}

TEST_F(FriendsTest, TakeSoManyGiftsADay) {
    using enum EFrendAwardType;
    Befriend();
    const int each = CoinsOfAGift();
    for (int day = 0; day < kGiftsADay + 7; day++, now += kDay) Gift(one, Present);
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, kGiftsADay * each);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::AwardCntOver);
    now += kDay;
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, 7 * each);
}

TEST_F(FriendsTest, LeaveTheirGiftsWhenTheyGo) {
    Befriend();
    Gift(one, EFrendAwardType::Present);
    Operate(one, Delete);
    EXPECT_EQ(Gift(other, EFrendAwardType::All).data.value().items.size(), 1);
    EXPECT_THAT(Gift(other, EFrendAwardType::All).data.value().items, IsEmpty());
}

// ---- guests who come by an invitation

TEST_F(FriendsTest, AreRewardedForGuestsWhoGetOn) {
    const std::string code = InvitationsOf(one).inviteCode;
    EXPECT_EQ(EnterCode(one, code), EErrorCode::InviteCodeSelf);
    EXPECT_EQ(EnterCode(other, "nothing"), EErrorCode::InviteCodeNoExist);
    EXPECT_EQ(EnterCode(other, code), EErrorCode::None);
    EXPECT_EQ(EnterCode(other, code), EErrorCode::InviteCodeUsed);
    EXPECT_TRUE(InvitationsOf(other).usedInviteCode);
    EXPECT_EQ(CollectReward(), EErrorCode::InviteCntObtain);

    GetOn(other);
    EXPECT_EQ(InvitationsOf(one).num, 1);
    const std::int64_t cash = Owned(one).cash;
    EXPECT_EQ(CollectReward(), EErrorCode::None);
    EXPECT_EQ(Owned(one).cash, cash + InvitationsOf(one).cash);
    EXPECT_EQ(CollectReward(), EErrorCode::InviteCntObtain);
}

TEST_F(FriendsTest, AreRewardedForWhoFollowsTheirLinkFirst) {
    Client guest{"guest"};
    SignIn(guest);
    EXPECT_EQ(Operate(guest, DeepLinkAddFriend, UserIdOf(one)), EErrorCode::None);
    EXPECT_TRUE(InvitationsOf(guest).usedInviteCode);
    EXPECT_EQ(Operate(guest, DeepLinkAddFriend, UserIdOf(other)), EErrorCode::None);
    GetOn(guest);
    EXPECT_EQ(InvitationsOf(one).num, 1);
    EXPECT_EQ(InvitationsOf(other).num, 0);
}

TEST_F(FriendsTest, BringTheirRewardHoweverManyStrangersCome) {
    Operate(other, DeepLinkAddFriend, UserIdOf(one));
    for (int i = 0; i < 205; i++) {
        Client guest{engine::Concat("guest ", i)};
        SignIn(guest);
        Operate(guest, DeepLinkAddFriend, UserIdOf(one));
    }
    GetOn(other);
    EXPECT_EQ(CollectReward(), EErrorCode::None);
    EXPECT_THAT(MailsOf(one), SizeIs(Lt(20)));
}

// They could all be one's own accounts.
TEST_F(FriendsTest, BringAFewRewardsADay) {
    constexpr int kGuests = 12, kCashEach = 10;
    for (int i = 0; i < kGuests; i++) {
        Client guest{engine::Concat("guest ", i)};
        SignIn(guest);
        Operate(guest, DeepLinkAddFriend, UserIdOf(one));
        GetOn(guest);
    }
    std::vector<int> brought;
    for (int day = 0; day < 4; day++, now += kDay) {
        const std::int64_t before = Owned(one).cash;
        for (int i = 0; i < 2; i++) CollectReward();
        brought.push_back(int(Owned(one).cash - before) / kCashEach);
    }
    EXPECT_THAT(brought, ElementsAre(5, 5, 2, 0)) << "and none is lost";
}

}

}
