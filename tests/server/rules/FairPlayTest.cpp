// Who meets strangers in matches, and who doesn't for a while.
#include "server/rules/FairPlay.h"

#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Matches.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class FairPlayTest : public ServerTest {
protected:
    FairPlayTest() {
        Open();
        for (Client* client : {&one, &other}) SignIn(*client);
    }
    bool MayMeetIn(EMatchType type) { return MayMeet(servers->store, IdOf(one), IdOf(other), type); }
    std::ptrdiff_t LettersTo(const Client& client, Letter letter) {
        Visit visit(servers->store, {IdOf(client)});
        return std::ranges::count(visit.Mine<Mailbox>().mails, int(letter), &KeptMail::letter);
    }

    const MatchOutcome firstLeaves{.isAbsent = {true}, .reason = {EMatchEndReason::PlayerLeave}};
    Client one{"one"}, other{"other"};
};

TEST_F(FairPlayTest, KeepsNoSchoolFromPeople) {
    const auto come = [this](const char* device, const char* address) {
        Client client = SignedIn(device);
        servers->store.lobby.addresses[IdOf(client)] = address;
        return IdOf(client);
    };
    const PlayerId pupil = come("pupil", "school"), classmate = come("classmate", "school"),
                   stranger = come("stranger", "elsewhere");
    const auto mayMeet = [&](PlayerId player) {
        return MayMeet(servers->store, pupil, player, EMatchType::Solo);
    };
    EXPECT_TRUE(mayMeet(stranger));
    for (PlayerId leaver = 1001; leaver <= 1005; leaver++) {
        servers->store.lobby.addresses[leaver] = "school";
        NotePresence(servers->store, {.type = EMatchType::Solo, .players = {leaver, stranger}}, firstLeaves);
    }
    EXPECT_FALSE(mayMeet(stranger));
    EXPECT_TRUE(mayMeet(classmate)) << "at the same address";
    EXPECT_FALSE(LetsOthersWait(servers->store, pupil)) << "and may have a sparring partner";

    const MatchPlan played{.type = EMatchType::Solo, .players = {pupil, stranger}};
    for (int i = 0; i < 4; i++) NotePresence(servers->store, played, {.winner = 0});
    EXPECT_TRUE(mayMeet(stranger)) << "most of them come";
    EXPECT_FALSE(LetsPartnersWait(servers->store, pupil));
}

TEST_F(FairPlayTest, KeepsFromPeopleWhoLetsThemWait) {
    const PlayerId player = IdOf(one), opponent = IdOf(other);
    const struct {
        const char* whom;
        EMatchType type;
        PlayerId partner;
        bool mayMeet, findsPartner;
    } cases[] = {{"friends", EMatchType::FriendChallenge, 0, true, true},
                 {"a sparring partner", EMatchType::Solo, opponent, true, false},
                 {"strangers", EMatchType::Solo, 0, false, false}};
    for (const auto& [whom, type, partner, mayMeet, findsPartner] : cases) {
        SCOPED_TRACE(whom);
        for (int i = 0; i < 3; i++)
            NotePresence(servers->store, {.type = type, .players = {player, opponent}, .partner = partner},
                         firstLeaves);
        EXPECT_EQ(MayMeetIn(EMatchType::Solo), mayMeet);
        EXPECT_EQ(LetsPartnersWait(servers->store, player), !findsPartner);
        EXPECT_EQ(LettersTo(one, Letter::LetOthersWait), !mayMeet) << "who is held back reads so, once";
    }
    now += 3601;
    servers->match.Step();
    EXPECT_TRUE(MayMeetIn(EMatchType::Solo));
    EXPECT_FALSE(LetsPartnersWait(servers->store, player));
}

// What is limited elsewhere doesn't count on the ladder, and the other way round.
TEST_F(FairPlayTest, KeepsFromPeopleWhoIsFarAhead) {
    const auto win = [&](EMatchType type, int times) {
        Change(one, [&](Visit& visit) {
            const MatchPlan plan{.type = type, .players = {visit.me, IdOf(other)}};
            for (int i = 0; i < times; i++) NoteVictory(visit, plan, 0);
        });
    };
    const auto expect = [&](bool onLadder, bool inBets) {
        EXPECT_EQ(MayMeetIn(EMatchType::Solo), onLadder);
        EXPECT_EQ(MayMeetIn(EMatchType::BigWin), inBets);
        EXPECT_EQ(MayMeetIn(EMatchType::Tournament), inBets);
        EXPECT_EQ(LettersTo(one, Letter::FarAhead), !onLadder);
        EXPECT_EQ(LettersTo(one, Letter::FarAheadInStakes), !inBets);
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
    EXPECT_TRUE(MayMeetIn(EMatchType::Solo));
    EXPECT_TRUE(MayMeetIn(EMatchType::BigWin));
}

TEST_F(FairPlayTest, TellsWhoIsFarAheadOnceADay) {
    constexpr int kTooMany = 15; // victories
    const auto win = [&] {
        Change(one, [&](Visit& visit) {
            const MatchPlan plan{.type = EMatchType::Solo, .players = {visit.me, IdOf(other)}};
            for (int i = 0; i < kTooMany; i++) NoteVictory(visit, plan, 0);
        });
        EXPECT_FALSE(MayMeetIn(EMatchType::Solo));
    };
    const auto toldAt = [&] {
        Visit visit(servers->store, {IdOf(one)});
        const auto& mails = visit.Mine<Mailbox>().mails;
        const auto letter = std::ranges::find(mails, int(Letter::FarAhead), &KeptMail::letter);
        return letter == mails.end() ? 0 : letter->sendTime;
    };
    win();
    now += 3600;
    win();
    EXPECT_EQ(toldAt(), now - 3600) << "who goes on winning knows why";
    now += kDay;
    win();
    EXPECT_EQ(toldAt(), now);
}

TEST_F(FairPlayTest, TellsFriendsWhenPlayBringsThemTogetherNoMore) {
    const PlayerId player = IdOf(one), opponent = IdOf(other);
    for (const bool areFriends : {false, true}) {
        Visit visit(servers->store, {player});
        if (areFriends) {
            visit.Mine<FriendCircle>().friends.push_back(opponent);
            visit.Of<FriendCircle>(opponent).friends.push_back(player);
        }
        for (int i = 0; i < 5; i++) {
            EXPECT_TRUE(MayMeetIn(EMatchType::Solo));
            NoteMeeting(visit, {.type = EMatchType::Solo, .players = {player, opponent}});
            visit.Save();
        }
        EXPECT_FALSE(MayMeetIn(EMatchType::Solo));
        for (const Client* client : {&one, &other})
            EXPECT_EQ(LettersTo(*client, Letter::MetEnough), areFriends);
        now += kDay;
    }
}

}

}
