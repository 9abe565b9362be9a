// Sparring partners play whole matches in one thread: with each other, and with whoever is alone.
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/RewardRecords.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Friends.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

// Whoever is given a hall here gives its address to the servers, and time passes only when a test
// steps them or moves the clock. Players and their tokens outlast a restart, which the tests use
// to go on with the same client.
class SparringTest : public PairTest {
protected:
    // Starts the servers anew, with other guests.
    void OpenAnew(std::optional<SparringHall>& hall) {
        // The old servers were opened with the address of the old hall, so they have to go before
        // it is replaced.
        servers.reset();
        hall.emplace(WorkAtOnce);
        Open(1, &*hall);
    }
    // Clock and hall advance in steps of a tenth: 20 is about 200 steps. The servers themselves
    // aren't stepped, so this suits what partners do outside matches.
    void Run(SparringHall& hall, double seconds) { // only the hall
        for (; seconds > 0; seconds -= 0.1) {
            now += 0.1;
            hall.Step(*servers);
        }
    }
    std::string FindPartner(Player& player) {
        const auto found = Ask<SearchPlayerResponse>(player.client, "FriendSearchPlayer",
                                                     SearchPlayerRequest{.searchName = "Mia"});
        // The hall must have run before, or there is no partner to find. An empty list fails here,
        // and then at() throws.
        EXPECT_THAT(found.data->searchPlayerList, SizeIs(1));
        return found.data->searchPlayerList.at(0).userId;
    }

    EErrorCode Befriend(Client& client, const std::string& partner) {
        // This only asks. The partner answers when the hall runs next.
        const FriendOperationRequest add{.friendUserId = partner, .operation = FriendOperation::AddFriend};
        return StatusOf<FriendOperationResponse>(client, "FriendOperation", add);
    }

    // ---- after a match

    void ExpectNoReasonAfterTheEnd(const Player& winner, ConnectionId connection) {
        match = winner.game->MatchId();
        // Drops the frames of the match itself, so that the two counted below come from leaving.
        sent.clear();
        Send(connection, "LeaveMatch");
        ASSERT_EQ(sent.size(), 2);
        const auto end = NetMsgHelper::GetResponseData<MatchEndResponseData>(sent[1].content).value();
        EXPECT_TRUE(end.win);
        EXPECT_EQ(end.reason, EMatchEndReason::None) << "nobody has left it before its end";
    }
    EErrorCode OpenCard(Player& player, const std::string& of, int card, bool isVideo = false) {
        return StatusOf<OpenCardResponse>(player.client, "BattleOpenCard",
                                          OpenCardRequest{{}, of, card, isVideo});
    }
    void ExpectCards(Player& winner) {
        const std::string id = winner.game->MatchId();
        // The first card and the one for a video can each be had once; a repetition is refused,
        // while another card can still be bought. The order matters, as each call uses up its
        // chance.
        EXPECT_EQ(OpenCard(winner, id, -1), EErrorCode::None);
        EXPECT_EQ(OpenCard(winner, id, -1), EErrorCode::OpenCardCntNone);
        EXPECT_EQ(OpenCard(winner, id, 2, true), EErrorCode::None);
        EXPECT_EQ(OpenCard(winner, id, 2, true), EErrorCode::OpenCardCntNone);
        EXPECT_EQ(OpenCard(winner, id, 3), EErrorCode::None) << "paid for";
        Visit visit(servers->store, {IdOf(winner.client)});
        const auto result = ResultOf(visit, id).value();
        // Whatever lies on the cards must be something that can be given, also those nobody has
        // turned. The visit isn't saved, so the player keeps only what was really opened.
        for (const Item& item : result.soloRewardInfo.value().cardItems)
            EXPECT_TRUE(Give(visit, item.type, item.id, item.num)) << int(item.type);
    }
    void ExpectOneOfferOfCash(Player& player) {
        const auto offered = [&] {
            return Ask<TriggerLuckyRewardResponse>(player.client, "UserTriggerLuckyReward", PlayerRequest{})
                .data->cash;
        };
        const auto cash = Owned(player.client).cash;
        const int bonus = offered();
        // Chance decides whether there is an offer, so a change to what is drawn before this can
        // make it 0.
        ASSERT_GT(bonus, 0) << "with this seed";
        EXPECT_EQ(offered(), bonus);
        for (int i = 0; i < 2; i++)
            Ask<GetLuckyRewardResponse>(player.client, "UserGetLuckyReward", GetLuckyRewardRequest{});
        // Asking twice doesn't raise the offer, and taking it twice pays it once: 100 with an
        // offer of 5 becomes 105, not 110.
        EXPECT_EQ(Owned(player.client).cash, cash + bonus) << "once";
    }
};

TEST_F(SparringTest, BothGamesSeeTheSameMatch) {
    constexpr int kRating = 300;
    Player one = MakePlayer("one", kRating), other = MakePlayer("other", kRating);
    Connect(1, one, 1);
    Connect(2, other, 2);
    ASSERT_TRUE(Play(one, other));
    const auto totals = [](const Player& player) {
        const MatchProgress& seen = player.game->Progress();
        return std::pair(seen.Scores(0).totalScore(), seen.Scores(1).totalScore());
    };
    EXPECT_EQ(totals(one), totals(other));
    EXPECT_NE(totals(one).first, totals(one).second);

    const bool hasOneWon = Owned(one.client).eloScore > kRating;
    // Of two booleans that differ exactly one is true, so one rating has risen and the other has
    // not.
    EXPECT_NE(hasOneWon, Owned(other.client).eloScore > kRating);
    Player &winner = hasOneWon ? one : other, &loser = hasOneWon ? other : one;
    const SceneConfigData& hall = RowOf<SceneConfigData>(tables, 0);
    // Both began with the same coins, so the account of one serves for either. With a fee of 100
    // and a prize of 20 the winner has 120 more than before, and the loser 100 less.
    EXPECT_EQ(Owned(winner.client).coin, one.account.coin + hall.enterFee + hall.housePrize);
    EXPECT_EQ(Owned(loser.client).coin, one.account.coin - hall.enterFee);

    // One match is enough for all that can follow.
    ExpectNoReasonAfterTheEnd(winner, hasOneWon ? 1 : 2);
    ExpectCards(winner);
    EXPECT_EQ(OpenCard(loser, winner.game->MatchId(), -1), EErrorCode::OpenCardCntNone);
    ExpectOneOfferOfCash(loser);
}

TEST_F(SparringTest, APartnerComesToWhoeverIsAlone) {
    constexpr int kRating = 1200;
    std::optional<SparringHall> hall;
    Player one = MakePlayer("one", kRating);
    OpenAnew(hall);
    Connect(1, one, 1);
    bool hasTurnBegun = false; // by the last frame
    const auto stepUntil = [&](const std::function<bool()>& isReached, int most) {
        for (int i = 0; i < most && !isReached(); i++) {
            StepServers(*hall);
            // The frames are taken out before the loop, so whatever is sent while the game handles
            // them waits for the next step and can't disturb the iteration.
            for (const Frame& frame : std::exchange(sent, {})) {
                hasTurnBegun = frame.content.action == "RoundEnter";
                one.game->OnFrame(frame.content);
            }
            one.game->Step();
        }
        return isReached();
    };
    const auto hasFound = [&] { return !one.game->MatchId().empty(); };
    // A partner must not come within the first 8 steps, which leaves time for a person to turn up,
    // but has to within 40 more.
    EXPECT_FALSE(stepUntil(hasFound, 8)) << "people go first";
    EXPECT_TRUE(stepUntil(hasFound, 40));
    EXPECT_NEAR(one.game->Opponent().eloScore, kRating, 300);
    for (int restart = 0; restart < 2; restart++) {
        // Forgets the turn before the last restart, so that the next restart waits for a new one.
        hasTurnBegun = false;
        ASSERT_TRUE(stepUntil([&] { return hasTurnBegun; }, 2000));
        OpenAnew(hall);
        // The game knows nothing of the restart: the new servers are told of the same connection
        // and token, and have to go on with the match from what was kept.
        servers->match.OnOpened(1, one.client.token);
    }
    EXPECT_TRUE(stepUntil([&] { return one.game->HasGone(); }, 20'000));
    EXPECT_TRUE(one.game->Progress().IsOver());
    // A match that went through two restarts still counts for the ladder.
    EXPECT_NE(Owned(one.client).eloScore, kRating);
}

TEST_F(SparringTest, AnEveningBringsManyPartners) {
    // Work that the hall hands over is dropped, so these partners come to a match but don't throw.
    // Finding them is what is tested, and this keeps it quick.
    SparringHall hall([](auto, auto) {});
    Open(1, &hall);
    constexpr int kMatches = 18, kRating = 800;
    Player one = MakePlayer("one", kRating);
    const PlayerId id = servers->store.PlayerOf(one.client.token);
    std::map<std::string, int> met; // by name
    for (int connection = 1; connection <= kMatches; connection++) {
        // Whatever leaving the last one has cost.
        Set(one.client, &Profile::eloScore, kRating);
        Connect(connection, one, 1);
        for (int i = 0; i < 100 && one.game->MatchId().empty(); i++) {
            StepServers(hall);
            for (const Frame& frame : std::exchange(sent, {})) one.game->OnFrame(frame.content);
        }
        ASSERT_FALSE(one.game->MatchId().empty());
        EXPECT_NEAR(one.game->Opponent().eloScore, kRating, 400);
        met[one.game->Opponent().name]++;
        match = one.game->MatchId();
        Send(connection, "LeaveMatch");
        // The player leaves and the connection closes before the next search, which has a
        // connection of its own. Were the player still in a match, the next round would find
        // nobody new.
        servers->match.OnClosed(connection);
        ASSERT_FALSE(servers->match.Playing(id));
        now += 600;
    }
    // At most three matches with each would allow 18 matches with only six partners, so the nine
    // names are a demand of their own.
    EXPECT_GE(met.size(), 9u);
    for (const auto& [name, times] : met) EXPECT_LE(times, 3) << name;
}

TEST_F(SparringTest, NoAddressKeepsAllPartnersBusy) {
    SparringHall hall([](auto, auto) {}); // who never throw
    Open(1, &hall);
    int made = 0;
    const auto findsPartner = [&](const char* address) {
        Player player = MakePlayer(std::to_string(++made), 0);
        const PlayerId id = IdOf(player.client);
        // Set before connecting, since the search begins with the connection.
        servers->store.lobby.addresses[id] = address;
        Connect(made, player, 1);
        for (int i = 0; i < 60 && !servers->match.Playing(id); i++) {
            StepServers(hall);
        }
        const bool isFound = servers->match.Playing(id);
        // Whoever found nobody would otherwise go on searching, and could take a partner from the
        // next player.
        if (!isFound) servers->match.StopWaiting(id);
        return isFound;
    };
    for (const char* address : {"flood", "another", "a third"}) { // from which nobody comes to play
        // Stops at the first player from this address who finds nobody. Five must succeed, and
        // after them somebody from elsewhere still has to, though the test ends none of the
        // earlier matches.
        int found = 0;
        while (found < 10 && findsPartner(address)) found++;
        EXPECT_GT(found, 4);
        EXPECT_TRUE(findsPartner("elsewhere"));
    }

    constexpr int kSearching = 300;
    for (int i = 0; i < kSearching; i++) {
        Player player = MakePlayer(engine::Concat("searching ", i), 0);
        const PlayerId id = IdOf(player.client);
        servers->store.lobby.addresses[id] = "flood";
        Visit visit(servers->store, {id});
        // Victories over the same opponent, 0, noted up to the limit. They must be saved before
        // the player connects, or the search would not know of them.
        for (int won = 0; won < kMostWins; won++) // so that they don't meet each other
            NoteVictory(visit, {.type = EMatchType::Solo, .players = {id, 0}}, 0);
        visit.Save();
        // Connections from 1000 on stay clear of those above, which number 33 at most.
        Connect(1000 + i, player, 1);
    }
    // The 300 who search from one address came first, and still must not keep this player waiting.
    EXPECT_TRUE(findsPartner("far away")) << "at once";
}

TEST_F(SparringTest, WhoeverFindsNobodyHoldsUpNobody) {
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    SceneConfigData best;
    // The hall that is hardest to enter; of equals the last one is taken.
    for (const SceneConfigData& row : tables.GetAllData<SceneConfigData>())
        if (row.sceneType == 0 && row.unlock >= best.unlock) best = row;
    // A deque, because adding at its end leaves the players already in it where they are, and
    // references to them stay valid.
    std::deque<Player> players;
    const auto findsPartner = [&](const std::string& name, int rating, int where) {
        Player& player = players.emplace_back(MakePlayer(name, rating));
        Set(player.client, &Wallet::coin, best.enterFee);
        Connect(int(players.size()), player, 1, Then::Wait);
        player.game->Search(where);
        for (int i = 0; i < 80 && player.game->MatchId().empty(); i++) {
            StepServers(hall);
            // Connection 1 belongs to players[0], and so on. Everybody who connects in this test
            // is therefore added to the same deque first.
            for (const Frame& frame : std::exchange(sent, {}))
                players[std::size_t(frame.connection) - 1].game->OnFrame(frame.content);
            player.game->Step(); // the others let their matches last
        }
        match = player.game->MatchId();
        Send(int(players.size()), "SyncMatchData", SyncMatchDataRequestData{});
        return !match.empty();
    };
    constexpr int kMany = 45; // fewer partners have got as far
    int found = 0;
    while (found < kMany && findsPartner(std::to_string(found), best.unlock, best.id)) found++;
    // Some find a partner until those for this hall run out. The last one keeps searching in vain,
    // and the beginner in the lowest hall must be served all the same.
    EXPECT_THAT(found, AllOf(Gt(0), Lt(kMany)));
    EXPECT_TRUE(findsPartner("beginner", 0, 0));

    for (const char* name : {"spender", "other spender"}) { // who search, and then have nothing left
        Player& spender = players.emplace_back(MakePlayer(name, 0));
        Connect(int(players.size()), spender, 1);
        // Taken away after the search has begun, so they wait in front of the next player but
        // can't pay to enter.
        Set(spender.client, &Wallet::coin, 0);
    }
    EXPECT_TRUE(findsPartner("next", 0, 0));
}

// ---- friends

TEST_F(SparringTest, PartnersMakeRoomForNewFriends) {
    constexpr int kMany = 60; // more than one can have
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    Player first = MakePlayer("first", 0);
    Run(hall, 20);
    const std::string partner = FindPartner(first);
    const PlayerId id = engine::ParseNumber<PlayerId>(partner).value();
    const auto ask = [&](const std::string& device, const std::string& from) {
        Client client = SignedIn(device, from);
        Befriend(client, partner);
        return IdOf(client);
    };
    const PlayerId friendOfOld = ask("friend of old", "a home");
    // Lets the partner accept this friend before the crowd asks, so that there is an older
    // friendship to keep.
    Run(hall, 10);
    for (int i = 0; i < kMany; i++) ask(engine::Concat("friend ", i), "one home");
    Run(hall, 300);
    const FriendCircle circle = Visit(servers->store, {}).Of<FriendCircle>(id);
    // The list is full, and the requests beyond it are gone as well rather than left open.
    EXPECT_THAT(circle.friends, SizeIs(kMostFriends));
    EXPECT_THAT(circle.requests, IsEmpty()) << "which would come back each time";
    const PlayerId newcomer = ask("newcomer", "another home");
    Run(hall, 10);
    Visit visit(servers->store, {});
    // The list was full when the newcomer asked, so somebody had to make room. It must be one of
    // the many from a single home, not the friend who came before them.
    for (const PlayerId each : {friendOfOld, newcomer}) EXPECT_TRUE(AreFriends(visit, id, each));
}

TEST_F(SparringTest, PartnersGiveAGiftForAGift) {
    SparringHall hall([](auto, auto) {});
    Open(1, &hall);
    Player player = MakePlayer("player", 0);
    Run(hall, 20);
    const std::string partner = FindPartner(player);
    Befriend(player.client, partner);
    const auto gifts = [&] {
        // Gives the partner time to send something before the gifts are counted.
        Run(hall, 10);
        return Ask<InviteRefreshResponse>(player.client, "InviteRefesh", InviteRefreshRequest{})
            .data->data->receiveUsers.size();
    };
    // Friendship alone brings no gift; one that is sent brings one back.
    EXPECT_EQ(gifts(), 0u);
    Ask<SendInviteInfoResponse>(player.client, "InviteGift",
                                SendInviteInfoRequest{.type = EFrendAwardType::Present, .userId = partner});
    EXPECT_EQ(gifts(), 1u);
}

TEST_F(SparringTest, PartnersPlayWithTheirFriends) {
    std::optional<SparringHall> hall;
    Player one = MakePlayer("one", 0);
    OpenAnew(hall);
    const auto run = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.1) StepWithHall(*hall, one);
    };
    const auto playToTheEnd = [&] {
        for (int i = 0; i < 20'000 && !one.game->HasGone(); i++) StepWithHall(*hall, one);
    };

    // They meet on the ladder, and become friends.
    Connect(1, one, 1);
    playToTheEnd();
    // Kept now, since the game will have another opponent once it plays again.
    const std::string partner = one.game->Opponent().userId;
    const PlayerId id = engine::ParseNumber<PlayerId>(partner).value();
    // The rating after the ladder match, to which the later match with a friend must add or take
    // nothing.
    const int rating = Owned(one.client).eloScore;
    EXPECT_EQ(Befriend(one.client, partner), EErrorCode::None);
    run(30);

    // As an earlier copy of the database would know them.
    servers->store.database.Run("DELETE FROM identity WHERE player = ?", {id});
    // The partner has to answer the challenges below although its identity is gone and its token
    // is a different one.
    servers->store.database.Run("UPDATE player SET token = 'former' WHERE id = ?", {id});

    const auto challenge = [&](ChallengeOperation operation) {
        // The match is read at each call, so whoever asks for another game has to set it to the
        // finished one first.
        return Ask<ChallengeResponse>(
            one.client, "Challenge",
            ChallengeRequest{.operation = operation, .opponentId = partner, .matchUuid = match});
    };
    // The player challenges the partner, and thinks better of it.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(challenge(ChallengeOperation::Challenge).status, EErrorCode::None);
        run(6);
        // By now the partner has agreed; only then is the challenge withdrawn, with time for the
        // partner to give up before the next.
        EXPECT_EQ(challenge(ChallengeOperation::ChallengeWaiting).status, EErrorCode::None);
        challenge(ChallengeOperation::ChallengeRefuse);
        run(25);
    }
    // Two withdrawn challenges aren't enough to be counted among those who let partners wait, so
    // the third is still accepted.
    EXPECT_FALSE(LetsPartnersWait(servers->store, IdOf(one.client)));

    ASSERT_EQ(challenge(ChallengeOperation::Challenge).status, EErrorCode::None);
    run(6);
    const auto accepted = challenge(ChallengeOperation::ChallengeWaiting);
    ASSERT_EQ(accepted.status, EErrorCode::None);
    // Connects without searching the ladder, as the match comes from the accepted challenge.
    Connect(1, one, 1, Then::Wait);
    one.game->Accept(accepted.data.value());
    run(20);
    OpenAnew(hall); // a restart in the middle
    servers->match.OnOpened(1, one.client.token);
    playToTheEnd();
    EXPECT_TRUE(one.game->Progress().IsOver());
    EXPECT_EQ(Owned(one.client).eloScore, rating);

    OpenAnew(hall); // and one while they see the result
    // The new servers haven't seen this match end, and must still know who can be asked to play it
    // again.
    match = accepted.data->matchUuid;
    EXPECT_EQ(challenge(ChallengeOperation::ChallengeAgain).status, EErrorCode::None);
    run(20);
    const auto heard = Ask<GetOpponentEmojiResponse>(one.client, "BattleGetOpponentEmojiList",
                                                     GetOpponentEmojiRequest{.matchUuid = match});
    // An empty id would mean that there is no such match, so its presence shows that the partner
    // has agreed.
    EXPECT_NE(heard.data->matchUuid, "") << "they play once more";
}

// ---- clubs

TEST_F(SparringTest, PartnersTakeIntoTheirClubsWhoeverCanCome) {
    SparringHall hall([](auto, auto) {});
    Open(1, &hall);
    Player busy = MakePlayer("busy", 0), free = MakePlayer("free", 0);
    Run(hall, 30);
    // The partners found their club while the hall runs, so it can't be looked up earlier.
    const auto club = servers->store.database.Number("SELECT id FROM club WHERE name = 'late frames'");
    for (Player* player : {&busy, &free}) {
        Set(player->client, &Profile::matchCount, 4);
        const JoinApplyRequest request{.clubId = int(club.value())};
        EXPECT_EQ(StatusOf<JoinApplyResponse>(player->client, "JoinApply", request),
                  EErrorCode::ClubLeaderAudit);
    }
    // Each call reads through a new visit and returns a copy, so it sees what the hall has saved
    // meanwhile.
    const auto membership = [&](const Player& player) {
        return Visit(servers->store, {IdOf(player.client)}).Mine<Membership>();
    };
    Change(busy.client, [](Visit& visit) {
        // Set after the application, so it is the partners who come upon a player who can't join
        // yet.
        visit.Mine<Membership>().rejoinAt = visit.now + 3600; // has left another one
    });
    Run(hall, 200);
    EXPECT_EQ(membership(free).club, club);
    EXPECT_EQ(membership(busy).club, 0);
    now += 3600;
    Run(hall, 200);
    // Nobody has applied again: the first application has to outlast the wait and be accepted once
    // the hour is over.
    EXPECT_EQ(membership(busy).club, club);
}

}

}
