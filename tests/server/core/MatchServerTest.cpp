#include "common/lane/ThrowUtil.h"
#include "common/rules/BallAttributes.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Matches.h"
#include "tests/server/ServerTest.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace testing;

namespace game::server {

namespace {

constexpr int kAll = 0x3ff;
constexpr engine::Vec3 kStart{0, 0.1f, -5.3f};
constexpr float kSpeed = 5;
constexpr double kFirstRound = 200; // when nobody throws

class MatchServerTest : public ServerTest {
protected:
    MatchServerTest() { Open(); }

    template <class T = MatchUuidRequestData> void Send(ConnectionId connection, const char* action,
                                                        T data = {}, int requestId = 7,
                                                        std::optional<std::string> record = {}) {
        if constexpr (requires { data.matchUuid; }) data.matchUuid = match;
        const RequestWrapper request{.action = action,
                                     .requestId = requestId,
                                     .data = NetMsgHelper::SerializeAndEncrypt(data),
                                     .extraData = std::move(record)};
        servers->match.OnReceived(connection, engine::WriteJson(request));
    }
    void Search(ConnectionId connection, int requestId = 7, int hall = 0) {
        Send(connection, "MatchSearch", MatchSearchRequestData{.sceneId = hall}, requestId);
    }
    // What a connection has heard since the last time: its actions, joined.
    std::string Heard(ConnectionId connection) {
        std::string heard;
        std::erase_if(sent, [&](const Frame& frame) {
            if (frame.connection != connection) return false;
            last[frame.content.action] = frame.content;
            heard += (heard.empty() ? "" : " ") + frame.content.action;
            return true;
        });
        return heard;
    }
    template <class T> T Last(const char* action) {
        return NetMsgHelper::GetResponseData<T>(last.at(action)).value();
    }
    int LettersTo(const Client& client, Letter letter) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token)});
        return int(std::ranges::count(visit.Mine<Mailbox>().mails, int(letter), &KeptMail::letter));
    }
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= 1) {
            now += 1;
            servers->match.Step();
        }
    }

    void Come() {
        for (ConnectionId each : {first, second}) Send(each, "SyncMatchData", SyncMatchDataRequestData{});
        Heard(first), Heard(second);
    }
    // Connection 1 begins.
    void Begin() {
        for (Client& client : clients) SignIn(client);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
        Search(1);
        Search(2);
        Heard(1);
        auto found = Last<MatchSearchResponseData>("MatchSearch");
        match = found.uuid;
        if (!found.firstThrow) {
            std::swap(clients[0], clients[1]);
            for (ConnectionId id : {3, 4}) servers->match.OnOpened(id, clients[id - 3].token);
            first = 3, second = 4;
        }
        sent.clear();
    }
    void Enter(int round = 1, int throwIndex = 1) {
        Send(second, "RemoteRoundEnter",
             RemoteRoundRequestData{.roundIndex = round, .throwIndex = throwIndex});
        Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = round, .throwIndex = throwIndex});
        Wait(4); // no turn is shorter
    }
    // Straight along the middle.
    void Throw(int throwIndex = 1) {
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = 1,
                                  .throwIndex = throwIndex,
                                  .releaseTime = released,
                                  .throwPos = kStart,
                                  .throwParam = {.velocityZ = kSpeed}});
    }
    // Any pins may have fallen by that.
    std::string Record(int mask, float finishTime) {
        const ServerTables& tables = servers->store.tables;
        const auto& row = *tables.Find<EquipmentData>(tables.Global().initBallId.at(0));
        const auto ball = ComputeAttributes(row, row.baseLevel, 0, AttributeScales::Of(tables.Global()));
        const engine::Vec3 place{0, 0, kRackCentre.z - 0.4f};
        PlaybackData record;
        record.releaseTime = released;
        record.throwTime = released + 1;
        record.finishTime = finishTime;
        record.veloctyZ = kSpeed;
        record.ballThrowPos = kStart;
        record.ballRadius = kBallRadius * GameUtil::GetBallSize(ball.RealSize());
        record.pinStatus = mask;
        const float hit = record.throwTime + (place.z - kStart.z) / kSpeed;
        record.ballMoveData = {{place, hit}};
        for (int i = 0; i < kPinCount; i++) {
            if (!GameUtil::IsBitMasked(mask, i)) continue;
            SimulatePinMovementData& pin = record.pinMovementData[std::size_t(i)].emplace(i);
            pin.RecordPositionData(GameUtil::GetPinPosition(kRackCentre, {}, i, kPinGap), hit);
            pin.RecordRotationData(engine::Quat::Euler({90, 0, 0}), hit);
        }
        return engine::ToBase64(GameUtil::PackThrowData(record));
    }
    void Upload(int mask, int score, int throwIndex = 1, float finishTime = 6, int round = 1) {
        finishTime += released;
        Send(first, "UploadThrowData",
             UploadThrowDataRequestData{.roundIndex = round,
                                        .throwIndex = throwIndex,
                                        .pinStatus = mask,
                                        .score = score,
                                        .finishTime = finishTime},
             7, Record(mask, finishTime));
    }
    int Rating(int client) { return Owned(clients[std::size_t(client)]).eloScore; }
    std::int64_t Coins(int client) { return Owned(clients[std::size_t(client)]).coin; }
    void Change(int client, int rating, std::int64_t coins) {
        Visit visit(servers->store, {servers->store.PlayerOf(clients[std::size_t(client)].token)});
        visit.Mine<Profile>().eloScore = rating;
        visit.Mine<Profile>().matchCount = 10; // which open all
        visit.Mine<Wallet>().coin = coins;
        visit.Save();
    }

    std::array<Client, 2> clients{Client{"one"}, Client{"other"}};
    ConnectionId first = 1, second = 2;
    float released = 0; // of a turn's seconds
    std::string match;
    std::map<std::string, ResponseWrapper> last;
};

TEST_F(MatchServerTest, AnswersWhoIsSignedIn) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, "a guess");
    EXPECT_THAT(closed, ElementsAre(1));
    Search(1);
    EXPECT_THAT(sent, IsEmpty());
    servers->match.OnOpened(2, clients[0].token);
    servers->match.OnReceived(2, "{");
    Send(2, "No such action");
    EXPECT_EQ(Heard(2), "No such action");
    EXPECT_EQ(last["No such action"].status, EErrorCode::MatchOver);
}

TEST_F(MatchServerTest, GivesTheSeatToTheNewestConnection) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, clients[0].token);
    servers->match.OnOpened(2, clients[0].token);
    EXPECT_THAT(closed, ElementsAre(1));
    servers->match.OnClosed(1); // late, and of no meaning
    Search(1);
    EXPECT_THAT(sent, IsEmpty());
    Search(2);
    EXPECT_THAT(sent, ElementsAre(Field(&Frame::connection, 2)));
    servers->match.OnOpened(3, clients[0].token);
    SignIn(clients[1]);
    servers->match.OnOpened(4, clients[1].token);
    Search(4);
    Heard(4);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching)
        << "a game that began anew pays nothing";
}

TEST_F(MatchServerTest, PairsThoseWhoSearch) {
    for (Client& client : clients) SignIn(client);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    for (int i = 0; i < 20; i++) {
        Search(1);
        EXPECT_EQ(Heard(1), "MatchSearch");
        EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
        Wait(3);
    }
    Search(2);
    EXPECT_EQ(Heard(1), "MatchSearch");
    const auto found = Last<MatchSearchResponseData>("MatchSearch");
    EXPECT_EQ(found.ballItem.size(), 6);
    EXPECT_TRUE(found.pinItem);
    EXPECT_EQ(Heard(2), "MatchSearch");
    EXPECT_NE(Last<MatchSearchResponseData>("MatchSearch").firstThrow, found.firstThrow);
    Search(1, 8); // the answer was lost with its window
    Heard(1);
    EXPECT_EQ(Last<MatchSearchResponseData>("MatchSearch").uuid, found.uuid);
    match = found.uuid;
    Send(1, "SyncMatchData", SyncMatchDataRequestData{});
    Send(1, "MatchSearchCancel", MatchSearchCancelRequestData{});
    Heard(1);
    EXPECT_FALSE(Last<MatchSearchCancelResponseData>("MatchSearchCancel").cancelSuccess) << "it has begun";
}

TEST_F(MatchServerTest, EndsSearchesForAMatchThatCannotBeKept) {
    for (Client& client : clients) SignIn(client);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    Search(1);
    Heard(1);
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit sizes{};
    getrlimit(RLIMIT_FSIZE, &sizes);
    const rlimit full{1000, sizes.rlim_max}; // bytes of a file
    setrlimit(RLIMIT_FSIZE, &full);
    Search(2);
    setrlimit(RLIMIT_FSIZE, &sizes);
    for (ConnectionId id : {1, 2}) {
        EXPECT_EQ(Heard(id), "MatchSearch");
        EXPECT_EQ(last["MatchSearch"].status, EErrorCode::ServerInnerError);
    }
    Search(1);
    Search(2);
    EXPECT_FALSE((Heard(2), Last<MatchSearchResponseData>("MatchSearch").uuid).empty())
        << "there is room again";
}

TEST_F(MatchServerTest, KeepsNoSchoolFromPeople) {
    std::array<Client, 3> players{Client{"pupil"}, Client{"classmate"}, Client{"stranger"}};
    std::array<PlayerId, 3> ids{};
    for (std::size_t i = 0; i < ids.size(); i++) {
        SignIn(players[i]);
        ids[i] = servers->store.PlayerOf(players[i].token);
        servers->store.lobby.addresses[ids[i]] = i < 2 ? "school" : "elsewhere";
    }
    const auto mayMeet = [&](std::size_t one, std::size_t other) {
        return MayMeet(servers->store, ids[one], ids[other], EMatchType::Solo);
    };
    const MatchPlan plan{.type = EMatchType::Solo, .players = {ids[0], ids[2]}};
    const auto leave = [&](MatchPlan left) {
        NotePresence(servers->store, left, {.isAbsent = {true}, .reason = {EMatchEndReason::PlayerLeave}});
    };
    EXPECT_TRUE(mayMeet(0, 2));
    for (PlayerId leaver = 1001; leaver <= 1005; leaver++) {
        servers->store.lobby.addresses[leaver] = "school";
        leave({.type = EMatchType::Solo, .players = {leaver, ids[2]}});
    }
    EXPECT_FALSE(mayMeet(0, 2));
    EXPECT_TRUE(mayMeet(0, 1)) << "at the same address";
    EXPECT_FALSE(LetsOthersWait(servers->store, ids[0])) << "and may have a sparring partner";
    for (int match = 0; match < 4; match++) NotePresence(servers->store, plan, {.winner = 0});
    EXPECT_TRUE(mayMeet(0, 2)) << "most of them come";
    EXPECT_FALSE(LetsPartnersWait(servers->store, ids[0]));
}

TEST_F(MatchServerTest, KeepsFromPeopleWhoLetsThemWait) {
    for (Client& client : clients) SignIn(client);
    const PlayerId player = servers->store.PlayerOf(clients[0].token),
                   other = servers->store.PlayerOf(clients[1].token);
    const struct {
        const char* whom;
        EMatchType type;
        PlayerId partner;
        bool mayMeet, findsPartner;
    } cases[] = {{"friends", EMatchType::FriendChallenge, 0, true, true},
                 {"a sparring partner", EMatchType::Solo, other, true, false},
                 {"strangers", EMatchType::Solo, 0, false, false}};
    for (const auto& [whom, type, partner, mayMeet, findsPartner] : cases) {
        SCOPED_TRACE(whom);
        for (int i = 0; i < 3; i++)
            NotePresence(servers->store, {.type = type, .players = {player, other}, .partner = partner},
                         {.isAbsent = {true}, .reason = {EMatchEndReason::PlayerLeave}});
        EXPECT_EQ(MayMeet(servers->store, player, other, EMatchType::Solo), mayMeet);
        EXPECT_EQ(LetsPartnersWait(servers->store, player), !findsPartner);
        EXPECT_EQ(LettersTo(clients[0], Letter::LetOthersWait), !mayMeet)
            << "who is held back reads so, once";
    }
    now += 3601;
    servers->match.Step();
    EXPECT_TRUE(MayMeet(servers->store, player, other, EMatchType::Solo));
    EXPECT_FALSE(LetsPartnersWait(servers->store, player));
}

// What is limited elsewhere doesn't count on the ladder, and the other way round.
TEST_F(MatchServerTest, KeepsFromPeopleWhoIsFarAhead) {
    for (Client& client : clients) SignIn(client);
    const PlayerId player = servers->store.PlayerOf(clients[0].token),
                   other = servers->store.PlayerOf(clients[1].token);
    const auto win = [&](EMatchType type, int times) {
        Visit visit(servers->store, {player});
        for (int i = 0; i < times; i++) NoteVictory(visit, {.type = type, .players = {player, other}}, 0);
        visit.Save();
    };
    const auto expect = [&](bool onLadder, bool inBets) {
        EXPECT_EQ(MayMeet(servers->store, player, other, EMatchType::Solo), onLadder);
        EXPECT_EQ(MayMeet(servers->store, player, other, EMatchType::BigWin), inBets);
        EXPECT_EQ(MayMeet(servers->store, player, other, EMatchType::Tournament), inBets);
        EXPECT_EQ(LettersTo(clients[0], Letter::FarAhead), !onLadder);
        EXPECT_EQ(LettersTo(clients[0], Letter::FarAheadInStakes), !inBets);
    };
    win(EMatchType::FriendChallenge, 20);
    win(EMatchType::BigWin, 4);
    win(EMatchType::Solo, 14);
    expect(true, true);
    win(EMatchType::Tournament, 1);
    expect(true, false);
    win(EMatchType::Solo, 1);
    expect(false, false);
    now += 3600;
    EXPECT_TRUE(MayMeet(servers->store, player, other, EMatchType::Solo));
    EXPECT_TRUE(MayMeet(servers->store, player, other, EMatchType::BigWin));
    win(EMatchType::Solo, 15);
    EXPECT_FALSE(MayMeet(servers->store, player, other, EMatchType::Solo));
    const auto toldAt = [&] {
        Visit visit(servers->store, {player});
        return std::ranges::find(visit.Mine<Mailbox>().mails, int(Letter::FarAhead), &KeptMail::letter)
            ->sendTime;
    };
    EXPECT_EQ(toldAt(), now - 3600) << "who goes on winning knows why";
    now += 24 * 3600;
    win(EMatchType::Solo, 15);
    EXPECT_EQ(toldAt(), now);
}

TEST_F(MatchServerTest, TellsFriendsWhenPlayBringsThemTogetherNoMore) {
    for (Client& client : clients) SignIn(client);
    const PlayerId one = servers->store.PlayerOf(clients[0].token),
                   other = servers->store.PlayerOf(clients[1].token);
    for (const bool areFriends : {false, true}) {
        Visit visit(servers->store, {one});
        if (areFriends) {
            visit.Mine<FriendCircle>().friends.push_back(other);
            visit.Of<FriendCircle>(other).friends.push_back(one);
        }
        for (int match = 0; match < 5; match++) {
            EXPECT_TRUE(MayMeet(servers->store, one, other, EMatchType::Solo));
            NoteMeeting(visit, {.type = EMatchType::Solo, .players = {one, other}});
            visit.Save();
        }
        EXPECT_FALSE(MayMeet(servers->store, one, other, EMatchType::Solo));
        for (const Client& client : clients) EXPECT_EQ(LettersTo(client, Letter::MetEnough), areFriends);
        now += 24 * 3600;
    }
}

TEST_F(MatchServerTest, LooksForNobodyWithOtherTables) {
    SignIn(clients[0]);
    servers->match.OnOpened(1, clients[0].token);
    MatchSearchRequestData search;
    search.requestPlayer.configVersion = "former";
    Send(1, "MatchSearch", search);
    EXPECT_EQ(Heard(1), "MatchSearch");
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::ConfigChanged);
}

TEST_F(MatchServerTest, PairsWithinAHallOfThosePaying) {
    constexpr int kHall = 1;
    const auto& hall = *servers->store.tables.Find<SceneConfigData>(kHall);
    const auto searching = [&](ConnectionId connection, int wanted) {
        Search(connection, 7, wanted);
        Heard(connection);
        return last["MatchSearch"].status;
    };
    for (Client& client : clients) SignIn(client);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    EXPECT_EQ(searching(1, kHall), EErrorCode::ItemLocked);
    EXPECT_EQ(searching(1, -1), EErrorCode::ItemLocked);
    Change(0, hall.unlock, hall.enterFee - 1);
    EXPECT_EQ(searching(1, kHall), EErrorCode::CoinNotEnough);
    Change(0, hall.unlock, 1000);
    Change(1, hall.unlock, 1000);
    EXPECT_EQ(searching(1, kHall), EErrorCode::MatchSearching);
    EXPECT_EQ(searching(2, 0), EErrorCode::MatchSearching) << "elsewhere";
    Change(0, hall.unlock, 0);
    EXPECT_EQ(searching(2, kHall), EErrorCode::MatchSearching) << "the other one has spent it all";
    Change(0, hall.unlock, 1000);
    EXPECT_EQ(searching(1, kHall), EErrorCode::None);
    const auto found = Last<MatchSearchResponseData>("MatchSearch");
    EXPECT_EQ(servers->store.tables.Find<EloData>(found.matchConfigId)->sceneId, kHall);
    EXPECT_EQ(found.currentCoin, 1000 - hall.enterFee);
    EXPECT_EQ(Coins(1), 1000 - hall.enterFee);

    match = found.uuid;
    Come();
    Wait(kFirstRound);
    Send(2, "LeaveMatch");
    Heard(1);
    EXPECT_EQ(Coins(0), 1000 + hall.enterFee + hall.housePrize);
    EXPECT_EQ(Coins(1), 1000 - hall.enterFee);
    const auto end = Last<MatchEndResponseData>("MatchEnd");
    EXPECT_EQ(end.soloRewardInfo->winNum, 2 * hall.enterFee + hall.housePrize);
    for (int id : {0, kHall}) EXPECT_EQ(end.eloSceneList->at(id).score, hall.unlock + hall.winAdd);
    EXPECT_EQ(Rating(1), hall.unlock - hall.loseCut);
    Change(0, 0, 1000);
    EXPECT_TRUE(SignIn(clients[0]).data->eloSceneList.at(kHall).isUnlock) << "whatever was lost since";
}

TEST_F(MatchServerTest, ReturnsTheFeesOfMatchesThatNeverBegin) {
    Begin();
    const std::int64_t before = Coins(0) + servers->store.tables.Find<SceneConfigData>(0)->enterFee;
    for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
    Wait(50);
    EXPECT_EQ(Coins(0), before);
    EXPECT_EQ(Coins(1), before);
    EXPECT_EQ(Rating(0) + Rating(1), 0);

    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    Search(1);
    Search(2);
    EXPECT_LT(Coins(1), before);
    Open(2); // the match is still there, but nobody comes back to it
    Wait(50);
    EXPECT_EQ(Coins(0), before);
    EXPECT_EQ(Coins(1), before);
}

TEST_F(MatchServerTest, ReturnsBetsUnlessBothHavePlayed) {
    constexpr std::int64_t kCoins = 5000, kBet = 2000;
    const auto bet = [&](ConnectionId connection) {
        Send(connection, "MatchSearch",
             MatchSearchRequestData{.matchType = EMatchType::BigWin, .betCoin = kBet});
    };
    const auto begin = [&] {
        servers->store.lobby.absences.Clear(); // else they met no more
        for (int client : {0, 1}) Change(client, 0, kCoins);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[std::size_t(id - 1)].token);
        bet(1);
        bet(2);
        EXPECT_EQ(Coins(0), kCoins - kBet);
        Heard(1);
        match = Last<MatchSearchResponseData>("MatchSearch").uuid;
        Send(1, "SyncMatchData", SyncMatchDataRequestData{});
    };
    for (Client& client : clients) SignIn(client);
    begin();
    servers->match.OnClosed(2); // before it heard of the match
    Wait(50);
    EXPECT_EQ(Coins(0), kCoins);
    EXPECT_EQ(Coins(1), kCoins);

    begin();
    Search(2); // for the ladder, as if there were no match
    Heard(2);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
    EXPECT_EQ(Coins(0), kCoins);
    EXPECT_EQ(Coins(1), kCoins);

    begin();
    Send(2, "SyncMatchData", SyncMatchDataRequestData{});
    Wait(2 * kFirstRound);
    EXPECT_EQ(Coins(0), kCoins) << "nobody threw";
    EXPECT_EQ(Coins(1), kCoins);

    begin();
    Send(2, "LeaveMatch");
    EXPECT_EQ(Coins(0), kCoins) << "nothing is won yet";
    EXPECT_EQ(Coins(1), kCoins - kBet) << "who knows of it and leaves has lost";

    begin();
    Send(2, "SyncMatchData", SyncMatchDataRequestData{});
    Wait(kFirstRound);
    Send(2, "LeaveMatch");
    EXPECT_EQ(Coins(0), kCoins + kBet);
    EXPECT_EQ(Coins(1), kCoins - kBet);

    now += 24 * 3600; // else it is too much for one day
    begin();
    Send(2, "SyncMatchData", SyncMatchDataRequestData{});
    Wait(kFirstRound);
    servers->match.OnClosed(1);
    Send(2, "LeaveMatch");
    EXPECT_EQ(Coins(0), kCoins + kBet);
    const auto mails = Ask<std::vector<Mail>>(clients[0], "InboxList", RequestPlayer{}).data.value();
    EXPECT_THAT(mails.back().title, StartsWith("You won against"));
    EXPECT_THAT(mails.back().reward, ElementsAre(Field(&Item::num, 2 * kBet)));
}

TEST_F(MatchServerTest, IsOverWhenAPlayersGameBeginsAnew) {
    constexpr int kRating = 300;
    constexpr std::int64_t kCoins = 5000;
    for (bool hasHeard : {true, false}) {
        SCOPED_TRACE(hasHeard);
        for (Client& client : clients) SignIn(client);
        for (int client : {0, 1}) Change(client, kRating, kCoins);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[std::size_t(id - 1)].token);
        Search(1);
        Search(2);
        Heard(1);
        match = Last<MatchSearchResponseData>("MatchSearch").uuid;
        Send(1, "SyncMatchData", SyncMatchDataRequestData{});
        if (hasHeard) Send(2, "SyncMatchData", SyncMatchDataRequestData{});
        servers->match.OnClosed(2);
        const LoginResponse back = SignIn(clients[1]).data.value();
        EXPECT_EQ(back.eloScore < kRating, hasHeard);
        EXPECT_EQ(Coins(1) < kCoins, hasHeard);
        EXPECT_THAT(Heard(1), HasSubstr("MatchEnd"));
        const auto mails = Ask<std::vector<Mail>>(clients[1], "InboxList", RequestPlayer{}).data.value();
        EXPECT_EQ(
            std::ranges::count_if(mails, [](const Mail& mail) { return mail.title.ends_with("is lost"); }), 1)
            << "only of the one that it knew of";
    }
}

TEST_F(MatchServerTest, ALetterExplainsWhatAShutdownHasCost) {
    for (const bool isShutDown : {false, true}) {
        Begin();
        Come();
        Send(2, "LeaveMatch", LeaveMatchRequestData{.isShutDown = isShutDown});
        const auto mails = Ask<std::vector<Mail>>(clients[1], "InboxList", RequestPlayer{}).data.value();
        const auto isLetter = [](const Mail& mail) { return mail.title.ends_with("is lost"); };
        EXPECT_EQ(std::ranges::count_if(mails, isLetter), isShutDown) << "others were asked";
    }
}

TEST_F(MatchServerTest, IsLostOnlyToWhoWasThere) {
    constexpr int kRating = 300;
    constexpr std::int64_t kCoins = 5000;
    std::string pin; // none: the server is a player's own
    const auto restart = [&] {
        Open(2);
        servers->store.keyPin = pin;
    };
    const auto come = [this](int client) {
        servers->match.OnOpened(5 + client, clients[std::size_t(client)].token);
    };
    const auto comeAnew = [&] {
        restart();
        come(0);
        SignIn(clients[1]);
    };
    const struct {
        const char* what;
        std::function<void()> happens;
        bool isLost; // by clients[1]
        const char* pin = "key";
    } cases[] = {
        {"a router fails",
         [&] {
             servers->match.OnClosed(second);
             Wait(7);
             servers->match.OnClosed(first);
             Wait(60);
         },
         false},
        {"a plug is pulled while the other line is down",
         [&] {
             servers->match.OnClosed(first);
             Wait(5);
             servers->match.OnClosed(second);
             Wait(30);
             come(0);
             Wait(50);
         },
         true},
        {"both lines are down, and one begins the game anew",
         [&] {
             for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
             Wait(20);
             SignIn(clients[1]);
         },
         false},
        {"who hosts the server restarts it, and only one comes back",
         [&] {
             restart();
             come(0);
             Wait(50);
         },
         false},
        {"who comes back has begun the game anew", comeAnew, false},
        {"both come back, and then one leaves",
         [&] {
             restart();
             come(0), come(1);
             Send(6, "LeaveMatch");
         },
         true},
        {"a player's own server ends with the game", comeAnew, true, ""},
    };
    for (const auto& [what, happens, isLost, itsPin] : cases) {
        SCOPED_TRACE(what);
        now += 24 * 3600; // else they have met often enough
        pin = itsPin;
        restart();
        first = 1, second = 2;
        for (Client& client : clients) SignIn(client);
        for (int client : {0, 1}) Change(client, kRating, kCoins);
        Begin();
        Come();
        Enter();
        happens();
        const PlayerId loser = servers->store.PlayerOf(clients[1].token);
        EXPECT_FALSE(servers->match.Playing(loser));
        EXPECT_EQ(Rating(1) < kRating, isLost);
        EXPECT_EQ(Coins(1) < kCoins, isLost);
        EXPECT_EQ(Coins(0), kCoins) << "nothing was won yet";
        EXPECT_EQ(servers->store.lobby.absences.Of(loser), isLost);
    }
}

// Also turns wait for whoever comes back.
TEST_F(MatchServerTest, StandsStillWhileNobodyIsThere) {
    Begin();
    Enter();
    for (int outage = 0; outage < 3; outage++) {
        for (ConnectionId id : {first, second}) servers->match.OnClosed(id);
        Wait(40);
        servers->match.OnOpened(second = 20 + outage, clients[1].token);
        Wait(3);
        servers->match.OnOpened(first = 10 + outage, clients[0].token);
    }
    Send(first, "SyncMatchData", SyncMatchDataRequestData{});
    Heard(first);
    EXPECT_NEAR(Last<SyncMatchDataResponseData>("SyncMatchData").turnTime.value(), 13, 1);
    Throw();
    EXPECT_EQ(Heard(first), "ThrowBall");
    EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, CostsNothingWhoNeverHeardOfIt) {
    constexpr int kRating = 300;
    constexpr std::int64_t kCoins = 5000;
    for (Client& client : clients) SignIn(client);
    for (int client : {0, 1}) Change(client, kRating, kCoins);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    Search(1);
    Search(2);
    Heard(1);
    match = Last<MatchSearchResponseData>("MatchSearch").uuid;
    servers->match.OnClosed(2);
    Send(1, "SyncMatchData", SyncMatchDataRequestData{});
    Wait(50);
    EXPECT_THAT(Heard(1), EndsWith("MatchEnd"));
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").win);
    for (int client : {0, 1}) {
        EXPECT_EQ(Coins(client), kCoins);
        EXPECT_EQ(Rating(client), kRating);
    }
}

TEST_F(MatchServerTest, CostsNobodyAnythingWhenASearchIsCancelledAsItEnds) {
    constexpr std::int64_t kCoins = 5000;
    for (Client& client : clients) SignIn(client);
    for (int client : {0, 1}) Change(client, 300, kCoins);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    Search(1);
    Search(2);
    EXPECT_LT(Coins(0), kCoins);
    Send(1, "MatchSearchCancel", MatchSearchCancelRequestData{});
    Search(1); // that was on its way
    Heard(1);
    EXPECT_TRUE(Last<MatchSearchCancelResponseData>("MatchSearchCancel").cancelSuccess);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
    EXPECT_THAT(servers->match.WaitingFor(0), IsEmpty());
    EXPECT_THAT(Heard(2), EndsWith("MatchEnd"));
    EXPECT_FALSE(Last<MatchEndResponseData>("MatchEnd").counts);
    for (int client : {0, 1}) {
        EXPECT_EQ(Coins(client), kCoins);
        EXPECT_EQ(Rating(client), 300);
    }
}

TEST_F(MatchServerTest, TakesUpNoSearchThatWasCancelled) {
    for (Client& client : clients) SignIn(client);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[std::size_t(id - 1)].token);
    Search(1, 7);
    Send(1, "MatchSearchCancel");
    Search(1, 7); // games repeat it until they have heard
    Search(2);
    Heard(2);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
    Search(1, 8);
    Heard(2);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::None);
}

TEST_F(MatchServerTest, ForgetsWhoeverFallsSilentWhileSearching) {
    for (Client& client : clients) SignIn(client);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    Search(1);
    Wait(20);
    Search(2);
    Heard(2);
    EXPECT_EQ(last["MatchSearch"].status, EErrorCode::MatchSearching);
}

TEST_F(MatchServerTest, PassesOnWhatIsThrownAndChecksIt) {
    Begin();
    Send(first, "RoundEnter",
         RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1, .ballIndexList = {2, 2, 9, 0}});
    EXPECT_EQ(Heard(first), "") << "the other game is still on its way";
    Send(second, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(first), "RoundEnter");
    EXPECT_EQ(Heard(second), "RemoteRoundEnter");
    EXPECT_THAT(Last<RemoteRoundEnterResponseData>("RemoteRoundEnter").ballIndexList, ElementsAre(2, 0));

    const auto move = [&](ConnectionId who, int ball) {
        Send(
            who, "BallOperation",
            BallOperationRequestData{.ballOperation = {.ballIndex = ball, .roundIndex = 1, .throwIndex = 1}});
    };
    move(second, 1);
    move(first, 6);
    EXPECT_THAT(sent, IsEmpty());
    move(first, 1);
    EXPECT_EQ(Heard(second), "BallOperation");

    Upload(1, 1);
    EXPECT_EQ(Heard(first), "") << "not thrown yet";
    Throw();
    Throw(); // sent again
    EXPECT_EQ(Heard(first), "ThrowBall ThrowBall");
    EXPECT_EQ(Heard(second), "RemoteThrowBall");
    Upload(0b111, 9);
    Upload(0x7ff, 10);
    EXPECT_EQ(Heard(first), "") << "no such pins";
    Upload(0b111, 3);
    Upload(kAll, 10); // too late to think better of it
    EXPECT_EQ(Heard(first), "UploadThrowData UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");
    EXPECT_EQ(Last<TransmitThrowDataResponseData>("TransmitThrowData").pinStatus, 0b111);

    Enter(1, 2);
    Throw(2);
    Heard(first), Heard(second);
    Upload(0b1, 1, 2);
    EXPECT_EQ(Heard(first), "") << "it lies already";
    Upload(0b1000, 1, 2);
    EXPECT_EQ(Heard(first), "UploadThrowData");
}

TEST_F(MatchServerTest, TellsOfTheTurnThatBeginsWhateverElseIsAsked) {
    Begin();
    Enter();
    Throw();
    Upload(kAll, 10);
    Send(first, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
    Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1}); // the last turn, late
    Heard(first);
    Send(second, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1, .ballIndexList = {3}});
    Wait(4); // no turn is shorter
    EXPECT_THAT(Heard(first), StartsWith("RemoteRoundEnter"));
    EXPECT_THAT(Last<RemoteRoundEnterResponseData>("RemoteRoundEnter").ballIndexList, ElementsAre(3));
}

TEST_F(MatchServerTest, TellsAgainWhatWasLostWithAConnection) {
    Begin();
    Enter();
    servers->match.OnClosed(second);
    Throw();
    Upload(0b111, 3);
    servers->match.OnOpened(9, clients[1].token);
    Send(9, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(9), "SyncMatchData RemoteThrowBall TransmitThrowData");

    second = 9;
    Enter(1, 2);
    Throw(2);
    Upload(0b1000, 1, 2);
    Send(9, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1});
    Heard(9);
    Send(9, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(9), "SyncMatchData") << "the throw would be taken for one after a tie";
}

TEST_F(MatchServerTest, GoesOnAfterARestart) {
    const auto restart = [&] {
        Open(2);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
        first = 1, second = 2;
        sent.clear();
    };
    Begin();
    Enter();
    Throw();
    restart();
    Send(second, "SyncMatchData", SyncMatchDataRequestData{.roundIndex = 1, .throwIndex = 1});
    EXPECT_EQ(Heard(second), "SyncMatchData RemoteThrowBall");
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");
    restart();
    Enter(1, 2);
    Throw(2);
    Upload(0b111, 3, 2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "they lie already";
    restart();
    Wait(60);
    Heard(first);
    EXPECT_FALSE(last.contains("MatchEnd"));
    servers->match.OnClosed(second);
    Wait(50);
    Heard(first);
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::OpponentDisconnected);
    const int rating = Rating(0);
    restart();
    Wait(60);
    EXPECT_EQ(Rating(0), rating) << "paid once";
}

TEST_F(MatchServerTest, NobodyPaysForAMatchThatTheClosedServerEnds) {
    for (Client& client : clients) SignIn(client);
    const std::int64_t coins = Coins(0);
    Begin();
    EXPECT_LT(Coins(0), coins);
    ServerWorld world = servers->store.world;
    world.closedNotice = "Back at noon.";
    servers.reset();
    servers.emplace(world, Wire{.send = [](auto&&...) {}, .close = [&](auto id) { closed.push_back(id); }});
    servers->match.OnOpened(5, clients[0].token);
    EXPECT_THAT(closed, Contains(5));
    Wait(60);
    Open();
    for (int client : {0, 1}) EXPECT_EQ(Coins(client), coins);
}

TEST_F(MatchServerTest, GoesOnAfterItWasKilled) {
    durability = Durability::PowerCut;
    const auto open = [&](std::uint64_t seed) {
        Open(seed);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
        first = 1, second = 2;
        Heard(first);
    };
    Begin();
    servers.reset();
    const pid_t child = fork();
    if (child == 0) {
        open(2);
        Enter();
        Throw();
        Upload(0b111, 3);
        kill(getpid(), SIGKILL);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    open(3);
    Enter(1, 2);
    Throw(2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "after the first throw";
    Upload(0b111, 3, 2);
    EXPECT_EQ(Heard(first), "") << "they lie already";
    Upload(0b11000, 2, 2);
    EXPECT_EQ(Heard(first), "UploadThrowData");
}

TEST_F(MatchServerTest, CountsAThrowThatWasBegunBeforeARestart) {
    Begin();
    Enter();
    Wait(8);
    Open(2);
    for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
    first = 1, second = 2;
    sent.clear();
    released = 12;
    Throw();
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "ThrowBall UploadThrowData");
}

TEST_F(MatchServerTest, GoesOnByAnotherClock) {
    for (const double jump : {-7200., 7200.}) {
        first = 1, second = 2;
        Begin();
        Enter();
        now += jump;
        Open(2);
        for (ConnectionId id : {1, 2}) servers->match.OnOpened(id, clients[id - 1].token);
        first = 1, second = 2;
        sent.clear();
        Wait(1);
        Throw();
        Upload(0b111, 3);
        Enter(1, 2);
        Throw(2);
        EXPECT_EQ(Heard(first), "ThrowBall UploadThrowData RoundEnter ThrowBall");
        EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
        Send(first, "LeaveMatch");
    }
}

TEST_F(MatchServerTest, LosesNoThrowToAFullDisk) {
    const auto fill = [&] {
        servers->store.database.Run("CREATE TRIGGER full BEFORE INSERT ON turn BEGIN"
                                    " SELECT RAISE(ABORT, 'full'); END");
    };
    const auto empty = [&] { servers->store.database.Run("DROP TRIGGER full"); };
    Begin();
    Enter();
    Heard(first), Heard(second);
    fill();
    Throw();
    EXPECT_EQ(Heard(first) + Heard(second), "");
    empty();
    Throw();
    EXPECT_EQ(Heard(second), "RemoteThrowBall");
    fill();
    Upload(0b111, 3);
    empty();
    Heard(first);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_EQ(Heard(second), "TransmitThrowData");
    Enter(1, 2);
    Throw(2);
    EXPECT_EQ(Heard(first), "RoundEnter ThrowBall") << "the match has gone on";
}

TEST_F(MatchServerTest, LosesNoVictoryToAFullDisk) {
    Begin();
    Come();
    const auto coins = Coins(1);
    servers->store.database.Run("CREATE TRIGGER full BEFORE UPDATE ON player BEGIN"
                                " SELECT RAISE(ABORT, 'full'); END");
    EXPECT_EQ(SignIn(clients[0]).status, EErrorCode::ServerInnerError);
    servers->store.database.Run("DROP TRIGGER full");
    Wait(1);
    EXPECT_GT(Coins(1), coins);
}

// Though neither player comes back.
TEST_F(MatchServerTest, LosesNoVictoryToARestart) {
    Begin();
    Come();
    const int rating = Rating(0);
    Database& database = servers->store.database;
    database.Run("CREATE TRIGGER full BEFORE INSERT ON state BEGIN SELECT RAISE(ABORT, 'full'); END");
    const PlayerId winner = servers->store.PlayerOf(clients[0].token);
    while (const Match* running = servers->match.Playing(winner)) {
        const MatchStep step = running->Progress().Now();
        if (step.player == 1) std::swap(first, second);
        Enter(step.roundIndex, step.throwIndex);
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = step.roundIndex,
                                  .throwIndex = step.throwIndex,
                                  .throwPos = kStart,
                                  .throwParam = {.velocityZ = kSpeed}});
        const bool hits = step.player == 0 && step.throwIndex == 1;
        Upload(hits ? 0b111 : 0, hits ? 3 : 0, step.throwIndex, 6, step.roundIndex);
        if (step.player == 1) std::swap(first, second);
    }
    database.Run("DROP TRIGGER full");
    Open(2);
    servers->store.keyPin = "key";
    Wait(50);
    EXPECT_GT(Rating(0), rating);
}

TEST_F(MatchServerTest, CountsNothingForWhoeverDoesNotThrow) {
    Begin();
    Enter();
    Wait(25);
    EXPECT_EQ(Heard(second), "RemoteRoundEnter RemoteThrowBall");
    EXPECT_TRUE(Last<RemoteThrowResponseData>("RemoteThrowBall").isTimeout);
    Throw();
    Heard(first);
    EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, GoesOnWithWhoeverThrowsNowAndThen) {
    Begin();
    for (int round : {1, 2, 3})
        for (int player = 0; player < 2; player++, std::swap(first, second))
            for (int throwIndex : {1, 2}) {
                const bool isThrown = round == 2 && throwIndex == 1;
                Enter(round, throwIndex);
                Send(first, "ThrowBall",
                     ThrowBallRequestData{.roundIndex = round,
                                          .throwIndex = throwIndex,
                                          .isTimeout = !isThrown,
                                          .throwPos = kStart,
                                          .throwParam = {.velocityZ = kSpeed}});
                if (isThrown) Upload(0, 0, throwIndex, 6, round);
            }
    EXPECT_THAT(Heard(first) + Heard(second), Not(HasSubstr("MatchEnd")));
    EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
}

TEST_F(MatchServerTest, WarnsBeforeMissedTurnsLoseTheMatch) {
    Begin();
    const auto isWarned = [this](int round, int throwIndex) {
        Enter(round, throwIndex);
        Heard(first);
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = round, .throwIndex = throwIndex, .isTimeout = true});
        return Last<RoundEnterResponseData>("RoundEnter").isLastChance;
    };
    for (int player : {0, 1}) {
        EXPECT_FALSE(isWarned(1, 1)) << player;
        EXPECT_FALSE(isWarned(1, 2)) << player;
        std::swap(first, second);
    }
    EXPECT_FALSE(isWarned(2, 1));
    EXPECT_THAT(Heard(first), Not(HasSubstr("MatchEnd")));
    EXPECT_TRUE(isWarned(2, 2));
    EXPECT_THAT(Heard(first), HasSubstr("MatchEnd"));
}

TEST_F(MatchServerTest, WaitsForAThrowThatMayBeHeldUp) {
    for (const bool isClosed : {true, false}) {
        SCOPED_TRACE(isClosed);
        first = 1, second = 2;
        Begin();
        Enter();
        if (isClosed) servers->match.OnClosed(first);
        heardAt = now; // nobody knows yet that the connection is dead
        Wait(30);
        servers->match.OnOpened(9, clients[0].token);
        first = 9;
        Throw();
        EXPECT_EQ(Heard(first), "ThrowBall");
        EXPECT_FALSE(Last<ThrowBallResponseData>("ThrowBall").isTimeout);
        Upload(0b111, 3);
        heardAt.reset();
        Enter(1, 2);
        Heard(first);
        heardAt = now;
        Wait(45);
        Throw(2);
        Heard(first);
        EXPECT_TRUE(Last<ThrowBallResponseData>("ThrowBall").isTimeout) << "but not for ever";
        heardAt.reset();
        Send(first, "LeaveMatch");
    }
}

TEST_F(MatchServerTest, MayBeLeftWhenTheOtherOneHoldsItUp) {
    for (const auto& [hasCome, wait] : {std::pair(true, 22), {true, 40}, {false, 22}}) {
        SCOPED_TRACE(wait);
        first = 1, second = 2;
        servers->store.lobby.absences.Clear();
        for (Client& client : clients) SignIn(client);
        const std::int64_t before[] = {Coins(0), Coins(1)};
        Begin();
        Send(second, "RemoteRoundEnter", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
        if (hasCome) Send(first, "SyncMatchData", SyncMatchDataRequestData{});
        Wait(wait); // for who has to begin
        Heard(second);
        EXPECT_TRUE(Last<OpponentAwayResponseData>("OpponentAway").mayLeave);
        Send(second, "LeaveMatch");
        EXPECT_EQ(Coins(0) + Coins(1), before[0] + before[1]);
        EXPECT_EQ(Coins(0), Coins(1));
    }
}

TEST_F(MatchServerTest, TellsWhenLeavingCostsAgain) {
    Begin();
    Come();
    Wait(22);
    Heard(second);
    EXPECT_TRUE(Last<OpponentAwayResponseData>("OpponentAway").mayLeave);
    Enter();
    Heard(second);
    EXPECT_FALSE(Last<OpponentAwayResponseData>("OpponentAway").mayLeave);
    const std::int64_t before = Coins(1);
    Send(second, "LeaveMatch");
    EXPECT_EQ(Coins(1), before);
}

TEST_F(MatchServerTest, CostsNothingToLeaveUntilBothAreBackAfterARestart) {
    Begin();
    Come();
    Enter();
    Open(2);
    servers->store.keyPin = "key"; // others play there, too
    for (int client : {1, 0}) {
        servers->match.OnOpened(5 + client, clients[std::size_t(client)].token);
        Wait(1);
        Heard(6);
        EXPECT_EQ(Last<OpponentAwayResponseData>("OpponentAway").mayLeave, client == 1);
    }
}

// Both may still show what the first one did last, when the next turn is already prepared.
TEST_F(MatchServerTest, HasBeenLeftWhateverIsShown) {
    const auto throwSlowly = [this] {
        Throw();
        Upload(0, 0, 1, 10);
    };
    const auto skip = [this](int throwIndex) {
        Send(first, "ThrowBall",
             ThrowBallRequestData{.roundIndex = 1, .throwIndex = throwIndex, .isTimeout = true});
    };
    const auto enter = [this] {
        Send(first, "RoundEnter", RoundEnterRequestData{.roundIndex = 1, .throwIndex = 2});
    };
    const std::function<void()> tricks[] = {[&] { throwSlowly(), enter(); }, [&] { skip(1), enter(); },
                                            [&] { // then it is the other one's turn
                                                skip(1);
                                                Enter(1, 2);
                                                skip(2);
                                            },
                                            [&] { // who has come, and waits to be watched
                                                skip(1);
                                                Enter(1, 2);
                                                skip(2);
                                                Send(second, "RoundEnter",
                                                     RoundEnterRequestData{.roundIndex = 1, .throwIndex = 1});
                                            }};
    for (const auto& trick : tricks)
        for (int seconds = 8; seconds <= 22; seconds += 2) {
            SCOPED_TRACE(testing::Message() << &trick - tricks << " after " << seconds);
            Open();
            first = 1, second = 2;
            clients = {Client{engine::Concat("one", now)}, Client{engine::Concat("other", now)}};
            Begin();
            for (int client : {0, 1}) Change(client, 100, 1000);
            Come();
            Enter();
            trick();
            for (double left = seconds; left > 0; left -= 0.25) {
                now += 0.25;
                servers->match.Step();
            }
            now += 0.1; // in between
            Send(first, "LeaveMatch");
            EXPECT_LT(Rating(0), 100);
        }
}

TEST_F(MatchServerTest, EndsSoonWithoutWhoNeverComes) {
    Begin();
    Send(second, "SyncMatchData", SyncMatchDataRequestData{});
    Heard(second);
    Wait(50);
    EXPECT_THAT(Heard(second), HasSubstr("MatchEnd"));
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").win);
}

// A game that waits for it asks every second, which is less than a slow line takes.
TEST_F(MatchServerTest, SendsNoThrowAgainThatIsUnderWay) {
    Begin();
    Enter();
    Throw();
    Upload(0b111, 3);
    Heard(second);
    const auto ask = [&] {
        Send(second, "RemoteRoundCheck", RemoteRoundRequestData{.roundIndex = 1, .throwIndex = 1});
        return Heard(second);
    };
    for (int i = 0; i < 3; i++) EXPECT_EQ(ask(), "RemoteRoundCheck");
    Wait(5);
    EXPECT_EQ(ask(), "RemoteRoundCheck RemoteThrowBall TransmitThrowData") << "it may be lost";
}

TEST_F(MatchServerTest, CrowdsNobodysLine) {
    Begin();
    Enter();
    Heard(second);
    const auto count = [&] { return std::ranges::count(sent, second, &Frame::connection); };
    for (int i = 0; i < 500; i++) {
        Send(first, "BallOperation",
             BallOperationRequestData{.ballOperation = {.roundIndex = 1, .throwIndex = 1}});
        Send(first, "SendEmoji", EmojiRequestData{.emojiId = 1});
    }
    EXPECT_THAT(count(), AllOf(Gt(20), Lt(150)));
}

TEST_F(MatchServerTest, LooksAtFewRecordsOfOneThrow) {
    Begin();
    Enter();
    Throw();
    Heard(first);
    for (int i = 0; i < 10; i++) Upload(0x7ff, 10);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "") << "a sound one comes too late";
    Wait(6);
    Upload(0b111, 3);
    EXPECT_EQ(Heard(first), "UploadThrowData");
    EXPECT_TRUE(Last<UploadThrowDataResponseData>("UploadThrowData").isTimeout);
}

TEST_F(MatchServerTest, EndsWhenOneLeaves) {
    Begin();
    Come();
    Wait(kFirstRound);
    Heard(first), Heard(second);
    Send(first, "LeaveMatch");
    EXPECT_EQ(Heard(first), "LeaveMatch MatchEnd");
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::PlayerLeave);
    const std::vector<int> scores = Last<MatchEndResponseData>("MatchEnd").scores;
    EXPECT_EQ(Heard(second), "MatchEnd");
    const auto end = Last<MatchEndResponseData>("MatchEnd");
    EXPECT_EQ(end.scores, std::vector<int>(scores.rbegin(), scores.rend()));
    EXPECT_EQ(end.reason, EMatchEndReason::OpponentLeave);
    EXPECT_TRUE(end.win);
    EXPECT_EQ(end.counts, end.soloRewardInfo->winScore > 0);
    const int rating = Rating(1);
    EXPECT_EQ(rating, end.soloRewardInfo->winScore);
    for (int i = 0; i < 2; i++) Send(second, "MatchResult");
    Throw();
    EXPECT_EQ(Heard(second), "MatchResult MatchResult");
    EXPECT_EQ(Rating(1), rating) << "paid once";
    for (Client& client : clients) EXPECT_EQ(Owned(client).matchCount, 1);
    Open(2); // the result outlives the match
    servers->match.OnOpened(1, clients[1].token);
    Send(1, "MatchResult");
    EXPECT_TRUE((Heard(1), Last<MatchResultResponseData>("MatchResult").win));
    match = "another";
    Send(1, "MatchResult");
    Heard(1);
    EXPECT_EQ(last["MatchResult"].status, EErrorCode::ServerInnerError);
}

TEST_F(MatchServerTest, EndsWhenOneStaysAway) {
    Begin();
    Enter();
    const auto isAway = [&] { return Last<OpponentAwayResponseData>("OpponentAway").isAway; };
    servers->match.OnClosed(first);
    Heard(second);
    EXPECT_TRUE(isAway());
    Send(second, "SyncMatchData", SyncMatchDataRequestData{});
    Heard(second);
    EXPECT_TRUE(Last<SyncMatchDataResponseData>("SyncMatchData").isOpponentAway);
    Wait(20);
    servers->match.OnOpened(8, clients[0].token);
    Heard(second);
    EXPECT_FALSE(isAway());
    Wait(30);
    Heard(second);
    EXPECT_FALSE(last.contains("MatchEnd"));
    servers->match.OnClosed(8);
    Wait(50);
    Heard(second);
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::OpponentDisconnected);
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").isShort);
    servers->match.OnOpened(9, clients[0].token);
    Send(9, "SyncMatchData", SyncMatchDataRequestData{});
    EXPECT_EQ(Heard(9), "MatchEnd");
    EXPECT_EQ(Last<MatchEndResponseData>("MatchEnd").reason, EMatchEndReason::PlayerDisconnected);
    EXPECT_TRUE(Last<MatchEndResponseData>("MatchEnd").isShort) << "both tell the same";
}

}

}
