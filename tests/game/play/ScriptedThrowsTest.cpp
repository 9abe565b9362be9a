// Throws without a finger: with chosen speeds, or with the record of another throw in their place.
#include "tests/game/play/SinglePlayTest.h"

#include "game/play/throwing/EBowlingPlayState.h"

using namespace engine;

namespace game {

// A play whose throws start from given speeds instead of a finger's movement. The rest of the
// throw runs through the states of the ordinary play.
class ScriptedPlay final : public SinglePlay {
public:
    std::string strike; // the record of the strike to be shown, if any
    std::string ScriptedStrike() const override { return strike; }
    int FirstScore() const { return scores.GetThrowScore(1, 1); }

    void Throw(const ThrowParam& thrown) {
        // The speeds are stored before the change of state, so they are in place when the pull
        // back begins.
        throwParam = thrown;
        throwStates.ChangeState(GetString(EBowlingPlayState::SingleBallPullBack));
    }
};

// The game updates only plays that it has begun itself: here, the test does.
class ScriptedPlayTest : public SinglePlayTest {
protected:
    // This body runs before the base fixture is destroyed, so the play ends while what the fixture
    // set up still exists.
    ~ScriptedPlayTest() override { EndScriptedPlay(); }

    static ScriptedPlay& Play() { return *Module<ScriptedPlay>::Instance(); }
    static void EndScriptedPlay() {
        if (Module<ScriptedPlay>::Instance()) Module<ScriptedPlay>::Destroy();
    }
    // A new one, up to the moment in which its ball lies ready.
    static ScriptedPlay& Start() {
        // Ending the last play first lets a test call this repeatedly, as the one about the gutter
        // does.
        EndScriptedPlay();
        Match().InitialzieSingleLevel(0, Equipment().useEquipBallList);
        ScriptedPlay& play = Module<ScriptedPlay>::Create();
        // The play starts from a callback, once its scene is ready. The updates below bring it
        // there, and a current throw of 1 shows that it has begun.
        play.PrepareScene([&play] { play.StartPlay(); });
        UpdateUntil([&play] { return play.currentThrow == 1; });
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(0);
        // Gives the chosen ball time to reach the hand; positions read from now on are where the
        // throw starts.
        Frames(60);
        play.Update();
        return play;
    }
    static void UpdateUntil(const std::function<bool()>& isReached) {
        // Nothing else updates this play, so each check of the condition is preceded by an update.
        Until([&] {
            Play().Update();
            return isReached();
        });
    }
    static Object& Ball() { return Lane().bowlingBall().Owner(); }
};

TEST_F(ScriptedPlayTest, ARecordedStrikeCanStandInForAThrow) {
    ScriptedPlay& play = Start();
    play.strike = "StraightStrike";
    const Object& ball = Ball();
    const Vec3 hand = ball.Position();
    play.Throw({.velocityX = 1, .velocityZ = 4}); // would miss
    float slowest = 100, fastest = 0;             // in a frame, from the last of its swing on
    // Frames count once the ball moves forward from no more than 0.4 behind the hand, and the
    // measuring stops 2 beyond it. Ways of 0.100 and 0.104 in a frame would pass, as 0.95 * 0.104
    // is 0.0988; a halt or jump where the record takes over would not.
    Until([&] {
        const Vec3 before = ball.Position();
        play.Update();
        const float way = (Ball().Position() - before).Length();
        const bool isThrown = ball.Position().z > before.z && before.z >= hand.z - 0.4f;
        if (!isThrown) return false;
        slowest = std::min(slowest, way);
        fastest = std::max(fastest, way);
        return before.z > hand.z + 2;
    });
    EXPECT_GT(slowest, 0.95f * fastest) << "it rolls on as it was swung";
    UpdateUntil([&] { return play.currentRound == 2; });
    EXPECT_EQ(play.FirstScore(), 10);
}

TEST_F(ScriptedPlayTest, AStrikeIsShownTwiceAndCountsOnce) {
    ScriptedPlay& play = Start();
    const auto countStanding = [] {
        return std::ranges::count(Lane().Pins().bowlingPins(), false,
                                  [](auto& pin) { return pin->isFallen(); });
    };
    Lane().Pins().SetChance(0);
    Lane().ResetAll();
    play.Throw({.velocityX = 0.03f, .velocityZ = 6.5f});
    // The order matters: first the strike clears the lane, then a full rack stands again for the
    // replay.
    for (const int pins : {0, 10}) UpdateUntil([&] { return countStanding() == pins; });
    const Object& banner = PartOf(UIManager::Instance().Owner(), "replay");
    EXPECT_TRUE(banner.IsActive()) << "it says so";

    const Object& ball = Ball();
    // The tip of the ball's up axis is followed, and its small steps add up to about the angle
    // turned. A spin around that very axis would add nothing.
    const auto findTop = [&] { return ball.Rotation() * Vec3::Up(); };
    float turned = 0; // radians
    Until([&] {
        const Vec3 before = findTop();
        play.Update();
        turned += (findTop() - before).Length();
        return countStanding() == 0;
    });
    EXPECT_GT(turned, 2) << "it rolls";

    const Object& word = PartOf(UIManager::Instance().Owner(), "strike");
    // The second round ends the wait as well, so a word that never appears can't keep the test
    // here.
    UpdateUntil([&] { return play.currentRound == 2 || word.IsActive(); });
    // An up axis whose y is below 0.5 leans more than 60 degrees. Pins already taken away are left
    // out.
    for (const auto& pin : Lane().Pins().bowlingPins())
        EXPECT_TRUE(!pin->Owner().IsActive() || (pin->Owner().Rotation() * Vec3::Up()).y < 0.5f)
            << "it still falls";
    UpdateUntil([&] { return play.currentRound == 2; });
    EXPECT_FALSE(banner.IsActive());
    // Had the replay counted too, the score wouldn't be 10.
    EXPECT_EQ(play.FirstScore(), 10);
}

// From the end of its swing to the pins, whatever time frames take.
TEST_F(ScriptedPlayTest, ABallRollsOnInTheGutterAsItCame) {
    constexpr float kSpeed = 6, kMostAside = 1.6f; // metres a second
    // Slow and fast frames, and both gutters, since a step that depends on frame time would show
    // at one of these rates.
    for (const auto& [framesASecond, side] : {std::pair{30.f, 1.f}, {60.f, -1.f}, {144.f, 1.f}}) {
        ScriptedPlay& play = Start();
        const Object& ball = Ball();
        Vec3 place = ball.Position();
        const float swung = place.z - 0.5f; // where the swing ends
        play.Throw({.velocityX = side, .velocityZ = kSpeed});
        while (Lane().Geometry().Progress(place) < 0.9f) {
            // Frames are run by hand here, because each rate needs its own length of frame.
            Input::NextFrame();
            World::RunFrame(1 / framesASecond, false);
            play.Update();
            // Speed comes from the way itself: 0.1 in a frame at 60 frames a second is 6.
            const Vec3 speed = (ball.Position() - place) * framesASecond;
            // place still holds the position before this frame, so it must be updated after this
            // line. A frame that began within the swing is left out.
            const bool isSwinging = speed.z <= 0 || place.z < swung;
            place = ball.Position();
            if (isSwinging) continue;
            ASSERT_NEAR(speed.z, kSpeed, 0.1f) << framesASecond << ", at " << place.z;
            ASSERT_LT(std::max(std::abs(speed.x), std::abs(speed.y)), kMostAside)
                << framesASecond << ", at " << place.z;
        }
        // The sign of side picks the gutter: left and right differ just in that.
        EXPECT_NEAR(place.x, side * Lane().Geometry().gutterOffset, 0.01f);
        EndScriptedPlay();
    }
}

TEST_F(ScriptedPlayTest, MusicIsQuieterDuringAThrowOnly) {
    ScriptedPlay& play = Start();
    EXPECT_EQ(MusicVolume(), 1);
    play.Throw({.velocityX = 1, .velocityZ = 4});
    // Waiting for either event lets a throw without quieter music fail at the next line instead of
    // waiting on.
    UpdateUntil([&] { return play.currentThrow == 2 || MusicVolume() < 0.6f; });
    EXPECT_EQ(play.currentThrow, 1);
    UpdateUntil([&] { return play.currentThrow == 2; });
    // The volume needs some frames to come back after the throw.
    Frames(60);
    EXPECT_EQ(MusicVolume(), 1);
}

}
