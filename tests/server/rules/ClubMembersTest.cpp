// How players come to a club, and how they leave it.
#include "tests/server/rules/ClubsTest.h"

using namespace testing;

namespace game::server {

namespace {

// Adds two kinds of clubs to those of ClubsTest: strict ones, where Ann has to let people in, and
// those of sparring partners, together with newcomers from a chosen address to fill them.
class ClubMembersTest : public ClubsTest {
protected:
    int FoundStrict(int rating = 0) { // its leaders decide who may join
        return Found(ann, {.clubName = "Owls", .conditionVerify = true, .conditionEloScore = rating}).clubId;
    }

    // ---- clubs of sparring partners

    int FoundOfPartner() {
        // The partner is just a number in the store and never signs in, so the club is founded in
        // a visit and not by a request.
        constexpr PlayerId kPartner = 100;
        ClubId club = 0;
        Change(ann, [&](Visit& visit) {
            club = server::FoundClub(visit, {.name = "Partners", .isSparring = true}, kPartner);
            // The club and the membership of its founder carry separate flags, and both are set.
            visit.Of<Membership>(kPartner).isSparring = true;
        });
        return int(club);
    }
    void Play(const Client& client) { Set(client, &Profile::matchCount, 4); } // as much as opens clubs
    EErrorCode JoinFrom(const std::string& address, int number, int club) {   // as a new player
        // A second passes before each newcomer, so no two of them join at the same time. Address
        // and number make up the name: players of one address differ by their number, and still
        // count as coming from one place.
        now += 1;
        Client client = SignedIn(engine::Concat(address, ", player ", number), address);
        Play(client);
        return Join(client, club).status;
    }
};

TEST_F(ClubMembersTest, MeetTheConditionsOfTheClub) {
    const int club = FoundStrict(400);
    EXPECT_EQ(Join(bob, 99).status, ClubNotExit);
    EXPECT_EQ(Join(bob, club).status, ClubRankNotEnough);
    // Exactly the rating that is asked for is enough. Bob then still has to wait for the leader,
    // as both conditions hold.
    Set(bob, &Profile::eloScore, 400);
    EXPECT_EQ(Join(bob, club).status, ClubLeaderAudit);
}

TEST_F(ClubMembersTest, AreLetInByTheirLeaders) {
    const int club = FoundStrict();
    EXPECT_EQ(Join(bob, club, "Please!").status, ClubLeaderAudit);
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
    // Cleo asked after Bob, so the first entry is hers and the second has his message.
    EXPECT_THAT(ClubOf(ann)->applyList, ElementsAre(_, Field(&ClubApply::vertifyMessage, "Please!")))
        << "the latest first";
    EXPECT_EQ(Edit(ann, {.conditionNone = true}), ClubApplyProcess) << "somebody waits";
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    // Cleo's question still waits at this point, so the list is empty for Bob because of his
    // position.
    EXPECT_THAT(ClubOf(bob)->applyList, IsEmpty()) << "for managers only";
    EXPECT_EQ(Operate(bob, AllowApply, cleo), ClubNoPermission);
    EXPECT_EQ(Operate(ann, DenyApply, cleo), None);
    // The overload with the player's id gives the whole answer, which has the club in it even
    // though the operation fails. Its two members are Ann and Bob.
    const auto again = Operate(ann, AllowApply, UserIdOf(cleo));
    EXPECT_EQ(again.status, ClubNoApplyData);
    EXPECT_EQ(again.data->clubDetail.value().membersCount, 2) << "as it is now";
    EXPECT_EQ(Join(bob, club).status, ClubPlayerJoined);
}

TEST_F(ClubMembersTest, AskAgainAnHourAfterTheAnswer) {
    const int club = FoundStrict();
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
    EXPECT_EQ(Join(cleo, club).status, ClubJoinReaptCD);
    now += 1000;
    EXPECT_EQ(Operate(ann, DenyApply, cleo), None);
    // Cleo asked at 0 and was refused at 1000. Now it's 4000, which is more than 3600 after the
    // question but only 3000 after the answer. The next step leads to 5000, and 4000 after the
    // answer is enough.
    now += 3000; // more than an hour after the question
    EXPECT_EQ(Join(cleo, club).status, ClubJoinReaptCD) << "but not after the answer";
    now += 1000;
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
}

TEST_F(ClubMembersTest, AskAgainOnceAWrongClockIsSet) {
    const int club = FoundStrict();
    EXPECT_EQ(Join(bob, club).status, ClubLeaderAudit);
    // The first question now lies ten days in the future. If its time were simply compared, Bob
    // would have to wait for ten days and an hour.
    now -= 10 * kDay;
    EXPECT_EQ(Join(bob, club).status, ClubLeaderAudit);
}

// Strangers see to it that somebody always waits.
TEST_F(ClubMembersTest, MayHaveToMeetMoreButNotLessWhileSomebodyWaits) {
    const int club = FoundStrict();
    Set(bob, &Profile::eloScore, 400);
    for (Client* client : {&bob, &cleo}) EXPECT_EQ(Join(*client, club).status, ClubLeaderAudit);
    // Raising the rating takes Cleo, who doesn't reach 400, off the list. Bob does and stays, and
    // as he still waits, the rating can't go down again.
    EXPECT_EQ(Edit(ann, {.conditionVerify = true, .conditionEloScore = 400}), None);
    EXPECT_THAT(ClubOf(ann)->applyList, ElementsAre(Field(&ClubApply::userId, UserIdOf(bob))));
    EXPECT_EQ(Edit(ann, {.conditionVerify = true}), ClubApplyProcess) << "but not for less";
}

TEST_F(ClubMembersTest, AskThoughOthersFloodTheList) {
    const int club = FoundStrict();
    // Bob asks before the 60 strangers and Cleo after them. That both can be let in shows that
    // neither the oldest nor the newest question gave way.
    Join(bob, club);
    for (int i = 0; i < 60; i++) {
        Client stranger = SignedIn(engine::Concat("stranger ", i));
        EXPECT_EQ(Join(stranger, club).status, ClubLeaderAudit);
    }
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit);
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), None);
}

TEST_F(ClubMembersTest, ReadNoTimeWhenACrowdHasPushedThemOut) {
    const int club = FoundStrict();
    EXPECT_EQ(Join(bob, club).status, ClubLeaderAudit);
    // Puts 200 questions of others in place of the list, so Bob's is gone from it although he has
    // asked.
    Change(ann, [&](Visit& visit) {
        auto& questions = visit.Of<Club>(club).questions;
        questions.clear();
        for (int i = 0; i < 200; i++) questions.push_back({.player = 1000 + i});
    });
    now += 2 * 3600; // after the pause between two questions
    EXPECT_EQ(Join(bob, club).status, Unknow);
    EXPECT_EQ(Join(cleo, club).status, ClubLeaderAudit) << "who is new has a place";
}

TEST_F(ClubMembersTest, AreInOneClub) {
    const int club = FoundStrict();
    Join(cleo, club);
    Set(bob, &Wallet::cash, 500);
    const int open = Found(bob, {.clubName = "Open", .conditionNone = true}).clubId;
    EXPECT_EQ(Join(cleo, open).status, None);
    // The failed attempt uses up the question, unlike one that fails because the club is full.
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubPlayerJoinedOther);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubNoApplyData) << "and it stays so";
    EXPECT_EQ(ClubOf(cleo)->clubId, open);
}

TEST_F(ClubMembersTest, GetTheLastPlaceOnce) {
    const int club = FoundStrict();
    Join(bob, club);
    Join(cleo, club);
    Change(ann, [&](Visit& visit) {
        Club& full = *FindClub(visit, club);
        // Fills the club to one place below its limit, straight in the store. The size ends the
        // loop; i only gives each member a number of their own.
        for (int i = 0; int(full.members.size()) < ClubRules(visit).clubMember - 1; i++)
            full.members.push_back({.player = 1000 + i});
    });
    EXPECT_EQ(Operate(ann, AllowApply, bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), ClubMemberFull);
    EXPECT_EQ(Quit(bob), None);
    EXPECT_EQ(Operate(ann, AllowApply, cleo), None) << "the question has stayed";
}

TEST_F(ClubMembersTest, ObeyTheirLeaders) {
    Client dan = SignedIn("dan");
    const int club = Found(ann).clubId;
    for (Client* client : {&bob, &cleo, &dan}) Join(*client, club);
    // The order matters, as each step starts from what the earlier ones left. Bob may send Dan
    // away only once Ann has made him a manager, and appoints nobody even then. After the
    // presidency has gone to Cleo, Ann can't dismiss a manager any more, and Bob loses his rights
    // when Cleo does.
    const struct {
        Client& who;
        EClubOperationType operation;
        Client& whom;
        EErrorCode status;
    } steps[] = {
        {bob, AppointManager, cleo, ClubPlayerNoLeader},
        {bob, DismissMember, cleo, ClubNoPermission},
        {ann, AppointManager, bob, None},
        {bob, DismissMember, ann, ClubNoPermission},
        {bob, AppointManager, cleo, ClubPlayerNoLeader},
        {bob, DismissMember, dan, None},
        {bob, DismissMember, dan, ClubPlayerExit},
        {dan, DismissMember, bob, ClubPlayerNoJoin},
        {ann, TransferPreside, ann, ClubNoPermission},
        {ann, TransferPreside, cleo, None},
        {ann, RemoveManager, bob, ClubPlayerNoLeader},
        {cleo, RemoveManager, bob, None},
        {bob, DismissMember, ann, ClubNoPermission},
    };
    for (int step = 0; const auto& [who, operation, whom, status] : steps)
        EXPECT_EQ(Operate(who, operation, whom), status) << "step " << ++step;
    EXPECT_EQ(PositionOf(ann), EClubPosition::None);
    EXPECT_EQ(Join(dan, club).status, ClubJoinCD) << "who was sent away isn't back at once";
    // At 23 hours Dan is still kept out, at exactly 24 he may come back. Who quits by themselves
    // waits for one hour, as the next test shows.
    now += 23 * 3600;
    EXPECT_EQ(Join(dan, club).status, ClubJoinCD);
    now += 3600;
    EXPECT_EQ(Join(dan, club).status, None);
}

TEST_F(ClubMembersTest, KeepTheClubWhenItsPresidentQuits) {
    const int club = Found(ann).clubId;
    for (Client* client : {&bob, &cleo}) Join(*client, club);
    Operate(ann, AppointManager, cleo);
    EXPECT_EQ(Quit(ann), None);
    // Cleo is the manager, so she follows Ann, though Bob joined before her.
    EXPECT_EQ(PositionOf(cleo), EClubPosition::Preside);
    EXPECT_EQ(Join(ann, club).status, ClubJoinCD);
    now += 3600;
    EXPECT_EQ(Join(ann, club).status, None);
    EXPECT_EQ(Quit(ann), None);
    // Ann's leaving now lies in the future, and that mustn't keep her out until the clock has
    // caught up.
    now -= 10 * kDay; // the clock was wrong
    EXPECT_EQ(Join(ann, club).status, None);
    for (Client* client : {&cleo, &ann, &bob}) EXPECT_EQ(Quit(*client), None);
    EXPECT_THAT(Search("owls"), IsEmpty());
    // Longer than the pause after quitting, so the answer can only be about the club, which ended
    // with its last member.
    now += kDay;
    EXPECT_EQ(Join(bob, club).status, ClubNotExit);
    EXPECT_NE(Found(ann).clubId, club) << "the name is free again, the number isn't";
}

// ---- clubs of sparring partners, which anybody can join

TEST_F(ClubMembersTest, HavePlayedBeforeTheyTakeAPartnersPlace) {
    const int club = FoundOfPartner();
    EXPECT_EQ(Join(bob, club).status, ItemLocked);
    // Clubs founded by players take Bob without this, as the tests above show.
    Play(bob);
    EXPECT_EQ(Join(bob, club).status, None);
}

TEST_F(ClubMembersTest, MakeRoomForNewcomersIfTheyAreOfACrowd) {
    const int club = FoundOfPartner();
    // Sets Bob apart from the crowd that follows, which shares one address.
    bob.from = "elsewhere";
    Play(bob);
    EXPECT_EQ(Join(bob, club).status, None);
    for (int i = 0; i < 60; i++) EXPECT_EQ(JoinFrom("one home", i, club), None) << i;
    EXPECT_EQ(JoinFrom("another home", 0, club), None);
    EXPECT_EQ(PositionOf(bob), EClubPosition::None) << "who has nothing to do with it stays";
}

TEST_F(ClubMembersTest, MakeRoomWhenTheyAreNeverThere) {
    // Only keeps the loop below from running on if the club never gets full. It has to be more
    // than the places of a club.
    constexpr int kMany = 60;
    const int club = FoundOfPartner();
    int joined = 0;
    while (joined < kMany && JoinFrom(engine::Concat("home ", joined), 0, club) == None) joined++;
    // Makes room as for a newcomer, but lets nobody in, so the number shows just who had to go.
    const auto membersAfterAnother = [&] {
        Visit visit(servers->store, {});
        KeepRoom(visit, club);
        return int(FindClub(visit, club)->members.size());
    };
    // Each comes from another home, so there's no crowd to take places from. The founder has the
    // one place that is missing in the count.
    EXPECT_EQ(joined, ClubRules(Visit(servers->store, {})).clubMember - 1) << "nobody has to go for others";
    stoodStill = 8 * kDay;
    EXPECT_EQ(membersAfterAnother(), joined + 1) << "nor for a server that slept";
    // With the 8 days that the server stood still, all joined + 1 members kept their places. Once
    // the clock moves on by 8 days as well, one has to go, which leaves joined.
    now += 8 * kDay;
    EXPECT_EQ(membersAfterAnother(), joined) << "but who is never there";
}

}

}
