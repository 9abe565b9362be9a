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
    std::string IdOf(const Client& client) { return std::to_string(servers->store.PlayerOf(client.token)); }
    EErrorCode Operate(Client& client, FriendOperation operation, const std::string& id) {
        return Ask<FriendOperationResponse>(client, "FriendOperation",
                                            FriendOperationRequest{{}, id, operation})
            .status;
    }
    EErrorCode Operate(Client& client, FriendOperation operation) {
        return Operate(client, operation, IdOf(&client == &one ? other : one));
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
            client, "InviteGift", SendInviteInfoRequest{{}, type, IdOf(&client == &one ? other : one)});
    }
    template <class F> void Change(const Client& client, F&& change) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        change(visit);
        visit.Save();
    }

    Client one{"one"}, other{"other"};
    std::int64_t coins = 0;
    int known = 0; // state of the first one's lists
};

TEST_F(FriendsTest, AreThoseWhoHaveBothAgreed) {
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendInfoQueryError) << "nobody asked";
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::None);
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendRequestRepeatSend);
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendInfoQueryError) << "the other has to";
    EXPECT_THAT(List(one).friendList, IsEmpty());
    EXPECT_THAT(List(other).requestFriendList, ElementsAre(Field(&PlayerInfo::userId, IdOf(one))));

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
    for (const std::string& id : {IdOf(one), std::string("99"), std::string("x"), std::string()})
        EXPECT_EQ(Operate(one, AddFriend, id), EErrorCode::FriendInfoQueryError) << id;
}

TEST_F(FriendsTest, AreAskedOnceUntilTheyHaveAnswered) {
    Operate(one, AddFriend);
    EXPECT_THAT(List(one).asked, ElementsAre(IdOf(other)));
    Operate(other, RefuseFriendRequest);
    EXPECT_THAT(List(one).asked, ElementsAre(IdOf(other))) << "nobody reads of a no";
    now += 3600;
    EXPECT_THAT(List(one).asked, IsEmpty());
    Operate(one, AddFriend);
    Operate(other, AcceptFriendRequest);
    Operate(other, Delete);
    EXPECT_THAT(List(one).asked, IsEmpty());

    Operate(one, AddFriend);
    Change(one, [](Visit& visit) { visit.Mine<FriendCircle>().asked.clear(); }); // it made room for others
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendRequestRepeatSend);
    EXPECT_THAT(List(one).asked, ElementsAre(IdOf(other)));
}

TEST_F(FriendsTest, AreNewsInTheNextHeartbeat) {
    const auto hears = [this] {
        return Ask<HeartbeatResponse>(one, "Heartbeat", HeartbeatRequest{}).data->friendState !=
               std::exchange(known, List(one).state);
    };
    hears();
    EXPECT_FALSE(hears());
    Operate(other, AddFriend);
    EXPECT_TRUE(hears());
    Operate(one, AcceptFriendRequest);
    hears();
    Gift(other, EFrendAwardType::Present);
    EXPECT_TRUE(hears());
    EXPECT_FALSE(hears());
    Operate(other, Delete);
    EXPECT_TRUE(hears());
}

TEST_F(FriendsTest, AreNoMoreThanBothListsHold) {
    const int most = List(one).maxFriendNum;
    Client asked{"asked in time"};
    SignIn(asked);
    Operate(one, AddFriend, IdOf(asked));
    for (int i = 0; i < most; i++) {
        Client guest{"guest " + std::to_string(i)};
        SignIn(guest);
        Operate(guest, AddFriend, IdOf(one));
        ASSERT_EQ(Operate(one, AcceptFriendRequest, IdOf(guest)), EErrorCode::None);
    }
    EXPECT_EQ(Operate(one, AddFriend), EErrorCode::FriendReachMaxNum);
    EXPECT_EQ(Operate(other, AddFriend), EErrorCode::None);
    EXPECT_EQ(Operate(one, AcceptFriendRequest), EErrorCode::FriendReachMaxNum);
    EXPECT_EQ(List(one).requestFriendList.size(), 1);
    EXPECT_THAT(List(other).friendList, IsEmpty());
    EXPECT_EQ(Operate(asked, AcceptFriendRequest, IdOf(one)), EErrorCode::FriendReachMaxNum);
    EXPECT_THAT(List(asked).friendList, IsEmpty());
}

TEST_F(FriendsTest, MakeRoomForOthersWhenTheyStayAway) {
    constexpr std::int64_t kDay = 24 * 3600;
    const PlayerId player = servers->store.PlayerOf(one.token);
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

TEST_F(FriendsTest, AreFoundByNumberOrName) {
    Change(other, [](Visit& visit) { visit.Mine<Profile>().name = "Ann's \"Pin\""; });
    for (const std::string& text :
         {IdOf(other), "ID: " + IdOf(other), "Ann's \"Pin\" ID: " + IdOf(other), "ＩＤ：" + IdOf(other),
          "Ann＇s (ID " + IdOf(other) + ")", std::string(" ann's \"PIN\" ")})
        EXPECT_THAT(Search(text), ElementsAre(Field(&PlayerInfo::userId, IdOf(other)))) << text;
    for (const std::string& text :
         {IdOf(one), "David " + IdOf(other), std::string("Ann"), std::string("%"), std::string("")})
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
        EXPECT_THAT(Search(typed), ElementsAre(Field(&PlayerInfo::userId, IdOf(other)))) << typed;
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
    const auto isOther = Field(&PlayerInfo::userId, IdOf(other));
    EXPECT_THAT(Search("Anna"), AllOf(SizeIs(20), Contains(isOther))) << "was here last";
    now += 5;
    crowd("late ", "ANNA");
    EXPECT_THAT(Search("Anna"), Contains(isOther)) << "writes it the same way";
    now += 5;
    crowd("later ", "Anna", 100);
    EXPECT_THAT(Search(IdOf(other)), ElementsAre(isOther));
    Befriend();
    EXPECT_THAT(Search("Anna").front(), isOther) << "a friend";
}

TEST_F(FriendsTest, HearByMailWhatTheOthersDid) {
    Befriend();
    Gift(other, EFrendAwardType::Present);
    now += 24 * 3600;
    Gift(other, EFrendAwardType::Present);
    const auto titles = [&] {
        std::vector<std::string> list;
        const auto mails = Ask<std::vector<Mail>>(one, "InboxList", RequestPlayer{});
        for (const Mail& mail : mails.data.value()) list.push_back(mail.title);
        return list;
    };
    EXPECT_THAT(titles(), ElementsAre(StartsWith("Welcome"), EndsWith(" is your friend now"),
                                      "Gifts from your friends"));
    Ask<EmptyResponse>(one, "UploadSetting", SetLanguageRequest{.language = "Chinese"});
    EXPECT_THAT(titles(), ElementsAre(StartsWith("欢迎"), EndsWith("已成为你的好友"), "好友送来了礼物"));
    Gift(one, EFrendAwardType::All);
    EXPECT_THAT(titles(), Not(Contains("好友送来了礼物"))) << "none waits any more";
}

TEST_F(FriendsTest, AreGuestsInTheReadersLanguage) {
    Change(other, [](Visit& visit) { visit.Mine<Profile>().name = "Guest 4711"; });
    for (const char* language : {"English", "Chinese"}) {
        Ask<EmptyResponse>(one, "UploadSetting", SetLanguageRequest{.language = language});
        for (const char* name : {"guest 4711", "游客4711"}) // as invitations in either language call them
            EXPECT_THAT(Search(name), SizeIs(1)) << name << " in " << language;
    }
    Befriend();
    const auto mails = Ask<std::vector<Mail>>(one, "InboxList", RequestPlayer{}).data.value();
    EXPECT_EQ(mails.back().title, "游客4711已成为你的好友");
}

TEST_F(FriendsTest, GiveEachOtherOneGiftADay) {
    using enum EFrendAwardType;
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::Unfriended);
    Befriend();
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
    EXPECT_EQ(Gift(one, Present).status, EErrorCode::RepeatInvite);
    EXPECT_EQ(Gift(one, Receive).status, EErrorCode::InviteNoReceive);
    const auto all = Gift(other, All);
    ASSERT_EQ(all.data.value().items.size(), 1);
    EXPECT_EQ(Owned(other).coin, coins + all.data->items[0].num);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::RepeatAward);
    EXPECT_THAT(Gift(other, All).data.value().items, IsEmpty());

    now += 24 * 3600;
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::InviteNoReceive);
    EXPECT_EQ(Gift(one, Receive).data.value().items.size(), 1) << "yesterday's waits";
    for (int day = 0; day < 4; day++) {
        EXPECT_EQ(Gift(one, Present).status, EErrorCode::None);
        now += 24 * 3600;
    }
    const int each = all.data->items[0].num;
    const auto first = Gift(other, Receive).data.value();
    EXPECT_EQ(first.items.at(0).num, each);
    EXPECT_THAT(first.receiveUsers, SizeIs(4)) << "the others still wait";
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, 3 * each) << "those of all days have waited";

    for (int day = 0; day < kGiftsADay + 7; day++, now += 24 * 3600) Gift(one, Present);
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, kGiftsADay * each);
    EXPECT_EQ(Gift(other, Receive).status, EErrorCode::AwardCntOver);
    now += 24 * 3600;
    EXPECT_EQ(Gift(other, All).data.value().items.at(0).num, 7 * each);
}

TEST_F(FriendsTest, LeaveTheirGiftsWhenTheyGo) {
    Befriend();
    Gift(one, EFrendAwardType::Present);
    Operate(one, Delete);
    EXPECT_EQ(Gift(other, EFrendAwardType::All).data.value().items.size(), 1);
    EXPECT_THAT(Gift(other, EFrendAwardType::All).data.value().items, IsEmpty());
}

TEST_F(FriendsTest, AreRewardedForGuestsWhoGetOn) {
    const auto state = [&](Client& client) {
        return Ask<InviteRefreshResponse>(client, "InviteRefesh", InviteRefreshRequest{}).data->data.value();
    };
    const auto enter = [&](Client& client, const std::string& code) {
        return Ask<InviteFriendResponse>(client, "InviteFriend",
                                         InviteFriendRequest{{}, EInviteType::InviteCode, {code}})
            .status;
    };
    const auto collect = [&] {
        return Ask<GetInviteAwardResponse>(one, "GetInviteAward", GetInviteAwardRequest{}).status;
    };
    const std::string code = state(one).inviteCode;
    EXPECT_EQ(enter(one, code), EErrorCode::InviteCodeSelf);
    EXPECT_EQ(enter(other, "nothing"), EErrorCode::InviteCodeNoExist);
    EXPECT_EQ(enter(other, code), EErrorCode::None);
    EXPECT_EQ(enter(other, code), EErrorCode::InviteCodeUsed);
    EXPECT_TRUE(state(other).usedInviteCode);
    EXPECT_EQ(collect(), EErrorCode::InviteCntObtain);

    Change(other, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    EXPECT_EQ(state(one).num, 1);
    const std::int64_t cash = Owned(one).cash;
    EXPECT_EQ(collect(), EErrorCode::None);
    EXPECT_EQ(Owned(one).cash, cash + state(one).cash);
    EXPECT_EQ(collect(), EErrorCode::InviteCntObtain);

    Client third{"third"}; // who follows the link
    SignIn(third);
    EXPECT_EQ(Operate(third, DeepLinkAddFriend, IdOf(one)), EErrorCode::None);
    EXPECT_TRUE(state(third).usedInviteCode);
    EXPECT_EQ(Operate(third, DeepLinkAddFriend, IdOf(other)), EErrorCode::None);
    Change(third, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    EXPECT_EQ(state(one).num, 1);
    EXPECT_EQ(state(other).num, 0) << "only the first one counts";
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

TEST_F(FriendsTest, AreSeenHoweverManyStrangersAsk) {
    const auto come = [&](const std::string& device, const std::string& from) {
        Client guest{.device = device, .from = from};
        SignIn(guest);
        EXPECT_EQ(Operate(guest, AddFriend, IdOf(one)), EErrorCode::None);
        return guest;
    };
    const auto first = [&](std::size_t shown) {
        std::vector<std::string> players;
        for (const PlayerInfo& each : List(one).requestFriendList) players.push_back(each.userId);
        players.resize(std::min(players.size(), shown));
        return players;
    };
    const char *router = "203.0.113.5", *elsewhere = "203.0.113.6", *school = "198.51.100.1";
    std::vector<Client> crowd, pupils;
    const Client early = come("early", router);
    for (int i = 0; i < 40; i++) pupils.push_back(come(engine::Concat("pupil ", i), school));
    for (int i = 0; i < 150; i++)
        for (const char* from : {router, elsewhere}) crowd.push_back(come(engine::Concat(from, i), from));
    const Client late = come("late", router), alone = come("alone", "198.51.100.2");
    EXPECT_THAT(first(9), IsSupersetOf({IdOf(early), IdOf(late), IdOf(alone)}));
    EXPECT_THAT(first(999), SizeIs(100));

    int refused = 0;
    for (Client& each : crowd) refused += Operate(each, AddFriend, IdOf(one)) != EErrorCode::None;
    EXPECT_EQ(refused, crowd.size()) << "nobody takes a place back";
    Client invited{.device = "invited", .from = router};
    SignIn(invited);
    const std::string code =
        Ask<InviteRefreshResponse>(one, "InviteRefesh", InviteRefreshRequest{}).data->data->inviteCode;
    Ask<InviteFriendResponse>(invited, "InviteFriend",
                              InviteFriendRequest{{}, EInviteType::InviteCode, {code}});
    Operate(invited, AddFriend, IdOf(one));
    come("later", elsewhere);
    EXPECT_THAT(first(1), ElementsAre(IdOf(invited))) << "who knows the code comes first";

    for (const Client& pupil : pupils)
        EXPECT_EQ(Operate(one, AcceptFriendRequest, IdOf(pupil)), EErrorCode::None);
    const std::string gone = IdOf(crowd[100]); // from the middle of the crowd
    EXPECT_EQ(Operate(one, AcceptFriendRequest, gone), EErrorCode::FriendInfoQueryError);
    EXPECT_EQ(Operate(one, AddFriend, gone), EErrorCode::None);
    EXPECT_THAT(List(one).friendList, SizeIs(41)) << "who found no room is a friend once asked";
}

TEST_F(FriendsTest, BringTheirRewardHoweverManyStrangersCome) {
    Operate(other, DeepLinkAddFriend, IdOf(one));
    for (int i = 0; i < 205; i++) {
        Client guest{engine::Concat("guest ", i)};
        SignIn(guest);
        Operate(guest, DeepLinkAddFriend, IdOf(one));
    }
    Change(other, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    EXPECT_EQ(Ask<GetInviteAwardResponse>(one, "GetInviteAward", GetInviteAwardRequest{}).status,
              EErrorCode::None);
    const auto mails = Ask<std::vector<Mail>>(one, "InboxList", RequestPlayer{}).data.value();
    EXPECT_THAT(mails, SizeIs(Lt(20)));
}

// They could all be one's own accounts.
TEST_F(FriendsTest, BringAFewRewardsADay) {
    constexpr int kGuests = 12;
    for (int i = 0; i < kGuests; i++) {
        Client guest{engine::Concat("guest ", i)};
        SignIn(guest);
        Operate(guest, DeepLinkAddFriend, IdOf(one));
        Change(guest, [](Visit& visit) { visit.Mine<Deeds>().bestScore = 600; });
    }
    std::vector<int> brought;
    for (int day = 0; day < 4; day++, now += 24 * 3600) {
        const std::int64_t before = Owned(one).cash;
        for (int i = 0; i < 2; i++)
            Ask<GetInviteAwardResponse>(one, "GetInviteAward", GetInviteAwardRequest{});
        brought.push_back(int(Owned(one).cash - before) / 10);
    }
    EXPECT_THAT(brought, ElementsAre(5, 5, 2, 0)) << "and none is lost";
}

}

}
