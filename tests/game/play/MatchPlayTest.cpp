#include "tests/game/play/MatchPlayTest.h"

#include "engine/canvas/Image.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/BattleTimer.h"
#include "game/simulation/TuningAssets.h"

#include <thread>

using namespace engine;
using namespace std::chrono_literals;

namespace game {

void LateFalls::Look(const NewMatchPlay& play) {
    const auto isShown = [](const char* banner) {
        const Object* object = UIManager::Instance().Owner().FindDeep(banner);
        return object && object->IsActive();
    };
    const auto uprightness = [](const BowlingPin& pin) { return (pin.Owner().Rotation() * Vec3::Up()).y; };
    const auto turn = std::pair(play.currenPlayer, play.Turn());
    if (!isShown("strike") && !isShown("spare") && !isShown("score")) {
        toldTurn.reset();
    } else if (toldTurn != turn) {
        toldTurn = turn;
        standing.clear();
        for (const auto& pin : RegularBowlingScene::Instance()->Pins().bowlingPins())
            if (pin->Owner().IsActive() && uprightness(*pin) > 0.8f) standing.push_back(pin);
    } else {
        const auto hasFallen = [&](const auto& pin) { return pin && uprightness(*pin) < 0.5f; };
        count += int(std::erase_if(standing, hasFallen));
    }
}

// ---- how a match begins

ScriptedMatch MatchPlayTest::ReplaceServers() {
    servers.reset();
    return ScriptedMatch();
}

void MatchPlayTest::PrepareMatch(bool firstThrow, int rounds) {
    Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
    matches++;
    MatchSearchResponseData found;
    found.uuid = "match" + std::to_string(matches);
    found.matchConfigId = 1;
    found.opponentInfo = PlayerInfo{.userId = "other"};
    found.ballItem = Equipment().useEquipBallList;
    found.pinItem = EquipItem{.id = kOpponentsPins};
    found.firstThrow = firstThrow;
    if (spoil) spoil(found);
    ASSERT_TRUE(Match().SetMatchInfo(found));
    Match().totalRound = rounds;
    Module<GameRequestManager>::Instance()->EstablishConnection();
    GameFramework::StartChallenge();
}

void MatchPlayTest::StartMatch(bool firstThrow, int rounds) {
    PrepareMatch(firstThrow, rounds);
    Until([] { return Play().currentThrow == 1; });
}

void MatchPlayTest::BeginToAimIn(float left) {
    StartMatch(true);
    PickBallOnceOffered();
    Until([left] { return Play().TurnTime() > Tuning().throwMaxTime - left; });
}

// ---- how it goes on

void MatchPlayTest::PlayFor(int frames) {
    for (; frames > 0 && Module<NewMatchPlay>::Instance(); frames--) {
        TouchInMatch();
        Frames(1);
        // A record is packed on a thread, which knows nothing of the stepped clock.
        if (server.mine.size() < server.thrown.size()) std::this_thread::sleep_for(1ms);
    }
}

void MatchPlayTest::PlayUntil(const std::function<bool()>& isReached, int seconds) {
    for (int i = 0; i < seconds * 50 && !isReached(); i++) PlayFor(1);
    ASSERT_TRUE(isReached());
}

void MatchPlayTest::PlayToEnd() {
    PlayUntil([this] { return IsOver(); });
    ExpectSameScores();
}

void MatchPlayTest::PlayWholeMatch(bool firstThrow) {
    BeginAnew();
    StartMatch(firstThrow, 2);
    EXPECT_EQ(Play().IsLocalTurn(), firstThrow);
    PlayUntil([this] {
        if (!IsOver()) lateFalls.Look(Play());
        return IsOver();
    });
    ExpectSameScores();
    EXPECT_EQ(Play().end.matchEndType, EMatchEndType::NormalEnd);
    Leave();
    EXPECT_TRUE(IsOver()) << "and paid once";
}

int MatchPlayTest::Total(const std::map<ScriptedMatch::Key, int>& throws) const {
    BowlingScoreKeeper scores(Match().totalRound);
    for (const auto& [key, mask] : throws) {
        const auto [replay, round, throwIndex] = key;
        const bool isLastRound = round == scores.totalRound(); // which is played anew after a tie
        if (replay == (isLastRound ? server.replays : 0)) scores.SetScoreMask(round, throwIndex, mask);
    }
    return scores.totalScore();
}

void MatchPlayTest::ExpectSameScores() {
    EXPECT_EQ(Play().GetTotalScore(EPlayer::LocalPlayer), Total(server.mine));
    EXPECT_EQ(Play().GetTotalScore(EPlayer::RemotePlayer), Total(server.theirs));
}

// ---- how it ends

void MatchPlayTest::Leave() {
    LeavePlay();
    Frames(5);
    EXPECT_FALSE(Module<NewMatchPlay>::Instance());
}

void MatchPlayTest::BeginAnew() {
    static_cast<HeardThrows&>(server) = {};
    finger = 0;
    coins = Player().coin;
}

// ---- the tests

TEST_F(MatchPlayTest, BothSidesSeeTheSameMatch) {
    for (bool firstThrow : {true, false}) PlayWholeMatch(firstThrow);
    EXPECT_EQ(lateFalls.count, 0);
}

TEST_F(MatchPlayTest, WhoeverDoesNotThrowScoresNothing) {
    plays = false;
    server.opponentIsLate = true;
    StartMatch(true);
    PlayUntil([&] { return server.mine.size() == 2 && server.theirs.size() == 2; });
    EXPECT_EQ(server.throwsHeard, 2);
    PlayUntil([&] { return Play().Turn().replayCount == 1; }); // a tie
    const Object& tips = UIManager::Instance().Owner();
    EXPECT_TRUE(PartOf(tips, "rematch").IsActive());
    PlayUntil([&] { return PartOf(tips, "turn").IsActive(); });
    EXPECT_EQ(PartOf(tips, "round").Need<Text>().Shown(), "Tie-break");
    EXPECT_TRUE(Play().IsLocalTurn()) << "in the order that the server keeps";
    server.opponentIsLate = false;
    plays = true;
    PlayToEnd();
}

TEST_F(MatchPlayTest, AThrowWhoseRecordComesTooLateScoresNothing) {
    server.isRecordLate = true;
    StartMatch(true);
    PlayUntil([] { return Play().currentThrow == 2; });
    ExpectSameScores();
    server.isRecordLate = false;
    PlayToEnd();
}

TEST_F(MatchPlayTest, EachPlayersOwnPinsStandAndFall) {
    const auto marked = [] { // as fallen, in their picture
        int pins = 0;
        for (const Image* marker : Find("pins").AllInChildren<Image>())
            pins += marker->SpriteName() == "pin-down";
        return pins;
    };
    const int own = Equipment().currentPin()->id;
    ASSERT_NE(own, kOpponentsPins);
    StartMatch(false);
    EXPECT_TRUE(PinsLookLike(kOpponentsPins));
    EXPECT_EQ(marked(), 0);
    PlayUntil([&] { return marked() > 0; });
    EXPECT_EQ(marked(), Play().GetTotalScore(EPlayer::RemotePlayer));
    PlayUntil([] { return Play().IsLocalTurn(); });
    EXPECT_TRUE(PinsLookLike(own));
    EXPECT_EQ(marked(), 0);
}

TEST_F(MatchPlayTest, OpponentsWithUnknownOrMissingThingsPlayOn) {
    const auto haveUnknownThings = [](MatchSearchResponseData& found) {
        constexpr int kUnknown = 9999;
        for (EquipItem& ball : found.ballItem) ball.id = kUnknown;
        found.pinItem->id = kUnknown;
    };
    const auto haveNothing = [](MatchSearchResponseData& found) {
        found.ballItem.clear();
        found.pinItem.reset();
    };
    const std::function<void(MatchSearchResponseData&)> faults[] = {haveUnknownThings, haveNothing};
    for (const auto& fault : faults) {
        BeginAnew();
        spoil = fault;
        StartMatch(false);
        PlayUntil([] { return Play().IsLocalTurn(); });
        ExpectSameScores();
        Leave();
    }
}

TEST_F(MatchPlayTest, PinsStandApartInAHallWithoutADistanceOfItsOwn) {
    const auto& league = *FindRow<EloData>(1);
    const_cast<SceneConfigData&>(*FindRow<SceneConfigData>(league.sceneId)).pinGap = 0;
    StartMatch(true);
    const auto& pins = Lane().Pins().bowlingPins();
    EXPECT_GT((pins[0]->Owner().Position() - pins[1]->Owner().Position()).Length(), 0.2f);
}

TEST_F(MatchPlayTest, TheResultBringsTheRatingOfANewSeason) {
    Player().seasonUpdateRemain = Countdown(5);
    server.liftedTo = 1944;
    StartMatch(true);
    Frames(300);
    EXPECT_NE(Player().eloScore, 1944);
    Play().Leave();
    Until([] { return Shown() == EWindow::MatchResult && Player().eloScore == 1944; });
}

}
