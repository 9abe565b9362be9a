// Who becomes a friend, and how friends find each other.
#include "tests/server/rules/FriendsTest.h"

#include "common/records/MailRecords.h"
#include "server/rules/Turns.h"

using namespace testing;

namespace game::server {

namespace {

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
    Client asked = SignedIn("asked in time");
    Operate(one, AddFriend, UserIdOf(asked));
    for (int i = 0; i < most; i++) {
        Client guest = SignedIn("guest " + std::to_string(i));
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

    LetOthersIn();
    servers->game.Step();
    now += 7 * kDay;
    servers->game.Step();
    Visit visit(servers->store, {});
    EXPECT_EQ(WhoMakesRoom(visit, {player}, 14 * kDay), 0) << "nobody could come meanwhile";
}

// ---- how they are found

TEST_F(FriendsTest, AreFoundByNumberOrName) {
    Set(other, &Profile::name, "Ann's \"Pin\"");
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
    const auto crowd = [&](const std::string& device, const char* name, int size = 25) {
        for (int i = 0; i < size; i++) {
            Client guest = SignedIn(engine::Concat(device, i));
            Set(guest, &Profile::name, name);
        }
    };
    crowd("early ", "Anna");
    now += 5;
    SignIn(other);
    Set(other, &Profile::name, "Anna");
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
    Set(other, &Profile::name, "Guest 4711");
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
        Client guest = SignedIn(device, address);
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
    Client invited = SignedIn("invited", router);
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

}

}
