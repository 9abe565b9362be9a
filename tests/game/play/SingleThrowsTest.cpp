// Throws of a single player: how a ball is chosen, placed and thrown, and what is seen and heard of it.
#include "tests/game/play/SinglePlayTest.h"

#include "engine/render/LineRenderer.h"
#include "game/core/audio/AudioManager.h"

#include <set>

using namespace engine;

namespace game {

TEST_F(SinglePlayTest, CanOfferOneBallOnly) {
    StartLevel();
    Frames(100);
    Lane().offeredBall = 1;
    std::vector<int> chosen;
    auto click = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>([&](int ball) { chosen.push_back(ball); });
    for (int slot : {0, 2, 1})
        Tap(OnScreen(Lane().GetBallStartPosition() + Vec3{0.3f * float(slot - 1), 0.1f, -0.8f}));
    EXPECT_EQ(chosen, std::vector{1});
}

TEST_F(SinglePlayTest, ATapOnABallsNameChoosesIt) {
    StartLevel();
    Frames(100);
    Object& plate = NeedChild(Find("ball3"), "plate");
    Press(plate);
    Until([] { return Match().curChooseBallIndex == 2; });
    EXPECT_FALSE(CanvasInput::IsOverInterface(Canvas::Main().ToScreen(plate.Position())))
        << "a throw may begin there";
}

TEST_F(SinglePlayTest, BallsRollIntoThePictureAndOutOfIt) {
    StartLevel();
    Frames(100);
    for (const auto& [width, height] : {std::pair(540, 960), {360, 800}, {1680, 720}}) {
        Screen::SetSize(width, height);
        Frames(5);
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(0);
        WatchBalls(60);
        TapTwice("changeBall");
        WatchBalls(60);
    }
}

TEST_F(SinglePlayTest, TheBallCanBeChangedUntilItIsThrown) {
    StartLevel();
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    Input::Press(0, {270, 300});
    Frames(10);
    EXPECT_FALSE(Find("changeBall").IsActive());
    Screen::SetSize(kHeight, kWidth); // in the middle of it
    Frames(5);
    Input::Move(0, {480, 500}); // given up
    Frames(1);
    Input::Release(0, {480, 500});
    Frames(1);
    EXPECT_TRUE(Find("changeBall").IsActive());
    Input::Press(0, {480, 100});
    Frames(1);
    Play().Pause(); // in the middle of a pull
    Input::Release(0, {480, 100});
    Frames(1);
    Play().Resume();
    EXPECT_TRUE(Find("changeBall").IsActive());
    TapTwice("changeBall");
    Frames(60);
    EXPECT_TRUE(Find("ball1").IsActive()) << "to be chosen again";
}

TEST_F(SinglePlayTest, AThrowMayBeginWhileTheBallStillRollsToItsPlace) {
    StartLevel();
    Frames(50);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(5);
    const Vec3 start = Lane().Geometry().startPoint;
    ThrowBall(kStraight, 8); // before it would have come to rest
    Until([&] { return Dot(BallPlace() - start, Lane().Axes().forward) > 3; }); // metres
}

TEST_F(SinglePlayTest, AFingerThatGoesSidewaysAboveTheBallPlacesIt) {
    StartLevel();
    Frames(50);
    PickBall();
    const Vec2 above = OnScreen(BallPlace() + Vec3::Up() * Lane().bowlingBall().realRadius()) + Vec2{0, 15};
    const float before = Lane().GetBallHorizonNormalizePos();
    Input::Press(0, above);
    Frames(2);
    for (float way = 0; way <= 120; way += 20) {
        Input::Move(0, above + Vec2{way, -way / 8});
        Frames(2);
    }
    Input::Release(0, above + Vec2{120, -15});
    Frames(100);
    EXPECT_GT(Lane().GetBallHorizonNormalizePos(), before + 0.1f);
    EXPECT_TRUE(Find("changeBall").IsActive()) << "nothing was thrown";
}

// With a finger, and physics as it runs: what the aim line promises is what the ball does.
TEST_F(SinglePlayTest, TheBallRollsAlongItsAimLine) {
    constexpr Vec2 kToTheRight{330, 60};
    StartLevel();
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    PullBall(kToTheRight, 20);
    const Object* line = FindSeen("BallArc");
    ASSERT_TRUE(line);
    const std::vector<Vec3> promised = line->Need<LineRenderer>().points;
    Input::Release(0, kToTheRight);
    Until([] { return Physics::IsAutomatic(); });

    Play().Pause();
    const Vec3 held = BallPlace();
    Frames(20);
    EXPECT_EQ(BallPlace(), held);
    Play().Resume();

    // The ball's place beside each point, which it passes between two frames.
    float furthestAside = 0;
    std::size_t next = 0;
    Vec3 before = held;
    for (int frame = 0; frame < 200 && next < promised.size(); frame++) {
        const Vec3 ball = BallPlace();
        for (; next < promised.size() && promised[next].z <= ball.z; next++) {
            const float part = ball.z > before.z ? (promised[next].z - before.z) / (ball.z - before.z) : 1;
            furthestAside = std::max(furthestAside, std::abs(Lerp(before, ball, part).x - promised[next].x));
        }
        before = ball;
        Frames(1);
    }
    EXPECT_EQ(next, promised.size());
    EXPECT_LT(furthestAside, 0.04f) << "no hand is quite steady";
}

TEST_F(SinglePlayTest, NothingHidesWhatOneAimsAt) {
    StartLevel();
    Frames(60);
    PickBall();
    for (const auto& [width, height] : {std::pair{540, 960}, {400, 600}, {400, 960}, {1920, 1080}}) {
        Screen::SetSize(width, height);
        Frames(2);
        Tap(Vec2{float(width) / 2, float(height) / 10}); // whoever doesn't pull reads how to throw
        Frames(20);
        ASSERT_TRUE(Notice().IsActive());
        EXPECT_FALSE(HidesWhatOneAimsAt(Notice())) << width << 'x' << height;
    }
}

TEST_F(SinglePlayTest, NoticesLeaveScoresAndPinsFree) {
    StartLevel();
    UIManager::Instance().ShowTip("Drag down to pull back, then let go.", true);
    Frames(40);
    ASSERT_TRUE(Notice().IsActive());
    for (const char* needed : {"scores", "goal", "pinPanel"})
        EXPECT_FALSE(Overlap(Notice(), Find(needed))) << needed;
}

TEST_F(SinglePlayTest, NobodySeesANewRackStandUp) {
    StartLevel();
    const auto seesPinsClosely = [] {
        constexpr float kClose = 6;
        return (Eye() - Lane().Pins().bowlingPins().front()->Owner().Position()).Length() < kClose;
    };
    for (bool staysClose : {true, false}) { // back from those that stand, then a new frame
        Lane().BallEnterPinAreaCinematic(EPlayer::LocalPlayer);
        Frames(100);
        ASSERT_TRUE(seesPinsClosely());
        Bowl(3);
        EXPECT_EQ(seesPinsClosely(), staysClose);
    }
}

TEST_F(SinglePlayTest, AMissCanBeReadBeforeTheNextRound) {
    constexpr int kReadable = 45; // frames
    StartLevel();
    Bowl(9); // the last one stands in the corner
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    ThrowBall(kStraight, 20);
    const Object& miss = PartOf(UIManager::Instance().Owner(), "miss");
    int framesSeen = 0;
    Until([&] {
        if (miss.IsActive()) framesSeen++;
        return Play().currentRound == 2;
    });
    EXPECT_GT(framesSeen, kReadable);
}

TEST_F(SinglePlayTest, APausedBallIsNotHeard) {
    AudioManager& audio = AudioManager::Instance();
    const auto rolling = [&] {
        for (const auto& each : audio.Sounds())
            if (each->sound == AudioEnum::ballRolling) return each->audio.Volume();
        return 0.f;
    };
    BeginToAim();
    for (finger = 1; finger <= 12; Frames(1)) TouchInMatch();
    Until([&] { return rolling() > 0; });
    Play().Pause();
    for (float volume : {1.f, 0.f, 1.f}) { // the switch is at hand
        audio.SetSoundVolume(volume);
        EXPECT_EQ(rolling(), 0);
    }
    Frames(100);
    EXPECT_EQ(MusicVolume(), 1);
    Play().Resume();
    EXPECT_EQ(rolling(), 1);
    Frames(100);
    EXPECT_LT(MusicVolume(), 1);
}

enum class ThrowMoment { BallsLieReady, BallRollsUp, BallRests, Swings, Rolls, HitsPins, IsShownAgain };

// Goes on with a throw that has just begun until this moment.
class ThrowMomentsTest : public SinglePlayTest {
protected:
    static void GoTo(ThrowMoment moment) {
        using enum ThrowMoment;
        Frames(60);
        if (moment == BallsLieReady) return;
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        Frames(moment == BallRollsUp ? 5 : 60);
        if (moment <= BallRests) return;
        ThrowBall({270, 20}, 10);
        Frames(10);
        if (moment == Swings) return;
        Until([] { return Physics::IsAutomatic(); });
        if (moment == Rolls) return;
        Until([] { return Lane().bowlingBall().isHitPin(); });
        Frames(moment == HitsPins ? 5 : 90);
        const bool hasAnyFallen =
            std::ranges::any_of(Lane().Pins().bowlingPins(), [](const auto& pin) { return pin->isFallen(); });
        EXPECT_TRUE(moment == HitsPins || hasAnyFallen);
    }
    static std::size_t CountComponents() {
        std::size_t count = 0;
        for (const auto& root : Scene::Active().Roots()) count += root->AllInChildren<Component>().size();
        return count;
    }
};

TEST_F(ThrowMomentsTest, PlaysCanBeRetriedAndLeftAtEach) {
    using enum ThrowMoment;
    std::set<std::size_t> componentsLeft;
    for (const ThrowMoment moment :
         {IsShownAgain, HitsPins, Rolls, Swings, BallRests, BallRollsUp, BallsLieReady, IsShownAgain}) {
        SCOPED_TRACE(int(moment));
        StartLevel();
        Frames(150);
        const Vec3 view = Eye();
        GoTo(moment);
        PressBack(20);
        TapTwice("retry");
        Frames(150);
        EXPECT_EQ(Play().currentRound, 1);
        EXPECT_EQ(StandingPins(), 10);
        EXPECT_LT((Eye() - view).Length(), 0.01f);

        GoTo(moment);
        PressBack(20);
        TapTwice("giveUp");
        Until([] { return Shown() == EWindow::ChooseLevel; });
        Frames(60);
        EXPECT_FALSE(Module<SinglePlay>::Instance());
        EXPECT_EQ(MusicVolume(), 1);
        componentsLeft.insert(CountComponents());
    }
    EXPECT_EQ(componentsLeft.size(), 1u) << "something stays behind";
}

}
