// The older match in the whole game, against its real server and somebody else who plays there.
#include "game/core/state/BackgroundTime.h"
#include "game/makers/HttpMatchSearch.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/TuningAssets.h"
#include "tests/game/play/PlayTest.h"
#include "tests/server/HttpPlayer.h"

#include <thread>

using namespace engine;
using namespace game;
using namespace std::chrono_literals;

namespace {

class HttpMatchTest : public PlayTest {
protected:
    static NewMatchPlay& Play() { return *NewMatchPlay::Current(); }
    static bool IsOver() { return Shown() == EWindow::MatchResult; }

    void StartMatch() {
        SearchHttpMatch();
        Until([&] { return other.Search().status == EErrorCode::None; });
        Until([] { return NewMatchPlay::Current() && Play().currentThrow == 1; });
    }

    // What the other player does in this frame: enters the turn, and throws some seconds later.
    void PlayOther() {
        constexpr double kUntilNextTry = 1, kUntilThrow = 7, kUntilNextTurn = 4; // seconds
        const double now = Clock::RealTime();
        if (!otherPlays || now < otherActsAt) return;
        otherActsAt = now + kUntilNextTry;
        if (!hasEntered) {
            hasEntered = other.Enter().status == EErrorCode::None;
            if (hasEntered) otherActsAt = now + kUntilThrow;
            return;
        }
        ThrowData record = other.Throw();
        if (claimedBalls) record.chooseBallIndexList = *claimedBalls;
        if (other.Upload(record).status != EErrorCode::None) return;
        hasEntered = false;
        otherActsAt = now + kUntilNextTurn;
        const bool isRoundOver = other.scores.IsRoundFinish(other.round);
        other.thrown = isRoundOver ? 1 : other.thrown + 1;
        if (isRoundOver) other.round++;
    }
    void PlayUntil(const std::function<bool()>& reached, int seconds = 300) {
        for (int i = 0; i < seconds * 50 && !reached(); i++) {
            TouchInMatch();
            PlayOther();
            Frames(1);
            std::this_thread::sleep_for(20us); // records are packed on a thread
        }
        ASSERT_TRUE(reached());
    }

    // ---- the player's throw, once it is made
    static void MakeStrike() {
        auto& record = Play().Thrown().playbackData;
        if (!record) return;
        record->pinStatus = (1 << kPinCount) - 1;
        record->finishTime = record->ballHitPinTime() + 0.3f;
    }
    static void ExpectSecondLookIntoGutter() {
        const auto& record = Play().Thrown().playbackData;
        if (!record) return;
        const float inGutter = Play().TurnTime() - record->enterGutterTime;
        Object& ball = Lane().bowlingBall().Owner();
        if (inGutter > 0.8f && inGutter < 0.95f) ball.SetActive(false); // as in the pit
        EXPECT_TRUE(ball.IsActive() || inGutter <= 1.2f || inGutter >= 1.4f) << "again";
    }

    game::server::HttpPlayer other{[this]() -> game::server::GameServer& { return servers->Now().game; },
                                   servers->Now().store.tables, "other", 0.1f, 1};
    std::optional<std::vector<int>> claimedBalls; // that the other one says to have chosen from
    bool otherPlays = true, hasEntered = false;
    double otherActsAt = 0; // in real time
};

TEST_F(HttpMatchTest, BothSeeTheSameThoughAnswersGetLost) {
    for (const char* route : {"BattleThrowBegin", "BattleRoundThrow", "BattleGetOpponentThrowData"}) {
        servers->transport.SpoilNext(route, Spoil::Lose);
        servers->transport.SpoilNext(route, Spoil::Delay, 6);
        servers->transport.SpoilNext(route, Spoil::Double);
        servers->transport.SpoilNext(route, Spoil::Cut);
    }
    StartMatch();
    int mine = 0, theirs = 0;
    PlayUntil([&] {
        if (IsOver()) return true;
        mine = Play().GetTotalScore(EPlayer::LocalPlayer);
        theirs = Play().GetTotalScore(EPlayer::RemotePlayer);
        return false;
    });
    EXPECT_EQ(theirs, other.scores.totalScore());
    EXPECT_EQ(other.Result().data->win, theirs > mine);
    Until([] { return !NewMatchPlay::Current(); });
    EXPECT_EQ(Player().eloScore, other.Result().data.value().opponentEloScore);
}

TEST_F(HttpMatchTest, WhoeverStaysWins) {
    StartMatch();
    PlayUntil([&] { return !Play().IsLocalTurn(); });
    otherPlays = false;
    PlayUntil(&HttpMatchTest::IsOver);
    EXPECT_TRUE(Match().matchResult.value().win);
    EXPECT_THAT(TextOf("matchScore"), testing::EndsWith("-"));
}

TEST_F(HttpMatchTest, AnAnswerThatCameLateIsAwaitedNoMore) {
    StartMatch();
    for (int i = 0; i < 24; i++) servers->transport.SpoilNext("BattleRoundThrow", Spoil::Delay, 9);
    PlayUntil([&] { return !Play().IsLocalTurn(); });
    Frames(18 * 50);
    EXPECT_FALSE(Question());
    ASSERT_TRUE(NewMatchPlay::Current());
    EXPECT_FALSE(Play().link.IsPaused());
}

TEST_F(HttpMatchTest, OpponentsCanClaimAnyBalls) {
    StartMatch();
    claimedBalls.emplace();
    PlayUntil([&] { return !Play().IsLocalTurn(); });
    PlayUntil([&] { return Play().IsLocalTurn(); });
    claimedBalls->assign(5000, 0);
    PlayUntil([&] { return !Play().IsLocalTurn(); });
    PlayUntil([&] { return Play().IsLocalTurn(); });
    EXPECT_GT(Play().GetTotalScore(EPlayer::RemotePlayer), 0);
}

TEST_F(HttpMatchTest, WarnsWhenTimeRunsOut) {
    StartMatch();
    const Object& alert = Find("alert");
    const float longest = GameConfiguration().throwMaxTime;
    Until([] { return Play().TurnTime() > 5; });
    EXPECT_FALSE(alert.IsActive());
    Until([&] { return alert.IsActive(); });
    EXPECT_NEAR(Play().TurnTime(), longest - 5, 0.1);
    Until([&] { return !alert.IsActive(); });
    EXPECT_NEAR(Play().TurnTime(), longest, 0.1);
}

TEST_F(HttpMatchTest, TheBackKeyGivesNoMatchUp) {
    StartMatch();
    Until([] { return Play().TurnTime() > 2; });
    servers->transport.isDown = true;
    PlayUntil(&Question);
    servers->transport.isDown = false;
    Question()->OnBack();
    Frames(50);
    ASSERT_TRUE(NewMatchPlay::Current());
    EXPECT_FALSE(Play().link.IsPaused());
    PlayUntil([] { return !Play().IsLocalTurn(); });
}

TEST_F(HttpMatchTest, TheBackKeyGivesNoResultUp) {
    StartMatch();
    servers->transport.SpoilNext("BattleSettleScore", Spoil::Garble);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    AnswerWith("ok");
    Until(&Question);
    Question()->OnBack();
    Until(&HttpMatchTest::IsOver);
}

TEST_F(HttpMatchTest, AFailedCancelOverlooksNobody) {
    SearchHttpMatch();
    Frames(60);
    servers->transport.isDown = true;
    AnswerWith("ok");
    Until([&] { return other.Search().status == EErrorCode::None; });
    Until(&Question);
    servers->transport.isDown = false;
    Until(&NewMatchPlay::Current);
}

TEST_F(HttpMatchTest, TheLobbyHoldsStillWhileTheLaneLoads) {
    SearchHttpMatch();
    Until([&] { return other.Search().status == EErrorCode::None; });
    Until(&NewMatchPlay::Current);
    EXPECT_TRUE(UIManager::Instance().loadingShow());
    UntilShown(EWindow::Battle);
    UIManager::Instance().BackToMainPage();
    UntilShown(EWindow::MainPage);
}

TEST_F(HttpMatchTest, WhoLeavesLoses) {
    StartMatch();
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    AnswerWith("ok");
    Until(&HttpMatchTest::IsOver);
    EXPECT_FALSE(Match().matchResult.value().win);
    EXPECT_TRUE(other.Result().data->win);
}

TEST_F(HttpMatchTest, WhoLeavesOnceAllIsThrownKeepsTheScore) {
    StartMatch();
    PlayUntil([] { return Play().IsDecided(); });
    ASSERT_FALSE(IsOver());
    const int score = Play().GetTotalScore(EPlayer::LocalPlayer);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Until(&HttpMatchTest::IsOver);
    EXPECT_THAT(TextOf("matchScore"), testing::StartsWith(Concat(score, " : ")));
}

TEST_F(HttpMatchTest, ThrowsAreShownUntilThePinsRest) {
    // To the result, from the hit of a strike or spare, or from the gutter's edge.
    constexpr float kSeenAgain = 2, kGutterAgain = 2.5f;
    enum class Aim { Pins, Gutter, Strike };
    StartMatch();
    float shown = 0;
    const auto judged = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([&] {
        if (Play().IsLocalTurn()) shown = Play().TurnTime();
    });
    for (const Aim aim : {Aim::Pins, Aim::Gutter, Aim::Strike}) {
        const bool hits = aim != Aim::Gutter;
        pull = hits ? 270 : 540;
        shown = 0;
        PlayUntil([&] {
            if (!hits && Find("changeBall").IsActive()) // from the edge outwards
                Lane().SetBallPositionByHorizonPos(-Tuning().ballHorizonRange);
            if (!Play().IsLocalTurn()) return false;
            if (aim == Aim::Strike) MakeStrike();
            if (aim == Aim::Gutter) ExpectSecondLookIntoGutter();
            return shown > 0;
        });
        const PlaybackData& record = *Play().Thrown().playbackData;
        const float hit = record.ballHitPinTime();
        ASSERT_EQ(hit > 0, hits);
        const ERoundStatus status = Play().GetCurrentThrowStatus();
        const bool isSeenAgain = status == ERoundStatus::Strike || status == ERoundStatus::Spare;
        float end = record.enterGutterTime + kGutterAgain;
        if (hits) end = hit + (isSeenAgain ? kSeenAgain : 0.8f * (record.finishTime - hit));
        EXPECT_NEAR(shown, end, 0.15f);
    }
}

TEST_F(HttpMatchTest, AThrowThatCameLateEndsInItsSwing) {
    constexpr int kTurn = 50; // seconds that the server gives it
    for (int i = 0; i < kTurn; i++) servers->transport.SpoilNext("BattleThrowBegin", Spoil::Delay, kTurn);
    StartMatch();
    float shown = 0;
    const auto judged = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([&] { shown = Play().TurnTime(); });
    PlayUntil([&] { return shown > 0; });
    ASSERT_TRUE(Play().IsLocalTurn());
    EXPECT_LT(shown, Play().Thrown().throwTime);
    EXPECT_GT(shown, Play().Thrown().releaseTime);
    EXPECT_EQ(Play().GetTotalScore(EPlayer::LocalPlayer), 0);
}

TEST_F(HttpMatchTest, TheOpponentHearsOfEverySlide) {
    StartMatch();
    PickBallOnceOffered();
    Frames(20);
    EXPECT_FALSE(Find("chat").IsActive()) << "until the throw";
    const float begin = Lane().GetBallHorizonNormalizePos();
    float place = begin;
    for (const float step : {0.02f, 0.f, -0.02f, 0.f})
        for (int i = 0; i < (step == 0 ? 12 : 6); i++, Frames(1))
            Lane().SetBallPositionByHorizonPos(place += step);
    std::vector<float> told;
    for (const BallMoveData& move : Play().Thrown().ballMoveDataList)
        if (move.type == EBallMoveType::Move) told.push_back(std::round((move.posX - begin) * 100));
    EXPECT_THAT(told, testing::ElementsAre(testing::_, 0, 12, 12, 0));
}

TEST_F(HttpMatchTest, AServerInTroubleIsAskedAgain) {
    StartMatch();
    auto& database = servers->Now().store.database;
    database.Run("ALTER TABLE turn RENAME TO hidden");
    PlayUntil(&Question);
    database.Run("ALTER TABLE hidden RENAME TO turn");
    PlayUntil([] { return !Play().IsLocalTurn(); });
}

TEST_F(HttpMatchTest, TimeInTheBackgroundIsMadeUpFor) {
    StartMatch();
    Frames(100);
    auto& state = dynamic_cast<BackgroundTime&>(*GameFramework::gameStateManager()->CurrentState());
    World::Pause(true);
    Clock::Advance(20); // 13 of them were left to throw
    World::Pause(false);
    EXPECT_NEAR(state.leaveDuration, 20, 0.1);
    Frames(2);
    EXPECT_NEAR(state.leaveDuration, 7, 0.5);
    Until([] { return Play().currentThrow == 2 && Play().TurnTime() > 6; });
    EXPECT_EQ(state.leaveDuration, 0);
}

}
