/*
 * Starts tweens on two objects, runs frames of chosen length and compares where the objects are
 * with what an even movement gives. Most tweens are linear, so half the time means half the way. A
 * new tween gets a frame of no length first, so that the seconds after it count from its start.
 * Listeners write words into a shared list, which shows whether and in which order they were
 * called. The tests go from curves and movement to ends, clocks, kept tweens and sequences.
 */
#include "engine/tween/Tween.h"

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A box at 0, and what listeners have told.
class TweenTest : public testing::Test {
protected:
    ~TweenTest() override {
        // The scale belongs to the clock and not to the fixture: a 0 set by one test would stop
        // the tweens of the next.
        Clock::SetTimeScale(1);
        World::Quit();
        Frame();
    }
    void Frame(float seconds = 0) { World::RunFrame(seconds); }
    // Shows what has just been made: first its start, then how it is so many seconds later.
    void Begin(float seconds) {
        Frame();
        Frame(seconds);
    }

    std::function<void()> Say(std::string word) {
        // The word is copied, as the listener runs long after this call. The list is reached
        // through the fixture, which must still be there then.
        return [this, word] { story.push_back(word); };
    }
    // Along x, evenly.
    static Tween Slide(Object& object, float to, float seconds) {
        return Tween::MoveLocal(object, {to, 0, 0}, seconds).SetEase(Ease::Linear);
    }
    float X() const { return box.LocalPosition().x; }

    std::vector<std::string> story;
    Object &box = Object::Create("box"), &other = Object::Create("other");
};

// ---- how values change

TEST(Ease, RunsFromStartToEndWithoutAJump) {
    const auto names = NamesOf(Ease());
    for (std::size_t i = 0; i < names.size(); i++) {
        const auto ease = Ease(i);
        // Counts on the order of the enum: the eases from Flash on come back to 0 at their end.
        const bool returns = ease >= Ease::Flash;
        EXPECT_NEAR(Apply(ease, 0), 0, 1e-5) << names[i];
        EXPECT_NEAR(Apply(ease, 1), returns ? 0 : 1, 1e-5) << names[i];
        // In the middle the two halves of an in-and-out curve meet, where a wrong formula would
        // show as a jump.
        EXPECT_NEAR(Apply(ease, 0.4999f), Apply(ease, 0.5001f), 0.02) << names[i];
    }
}

TEST(Ease, HasItsOwnCurve) {
    EXPECT_GT(Apply(Ease::OutBack, 0.6f), 1) << "beyond the end";
    EXPECT_LT(Apply(Ease::InBack, 0.4f), 0) << "first the other way";
    // The first half is 4 * t * t * t, and 4 * 0.015625 is 0.0625.
    EXPECT_FLOAT_EQ(Apply(Ease::InOutCubic, 0.25f), 0.0625f);
}

TEST_F(TweenTest, MovesAfterItsDelayAndKeepsAxes) {
    Tween tween = Tween::MoveLocal(box, {10, kKeep, kKeep}, 0.2f).SetDelay(0.1f).SetEase(Ease::Linear);
    tween.OnStart(Say("start")).OnComplete(Say("done"));
    EXPECT_TRUE(Tween::IsAnyPlaying(box)) << "the delay counts";
    Frame();
    box.SetLocalPosition({2, 3, 0}); // where it is when the delay ends
    Frame(0.05f);
    EXPECT_THAT(story, IsEmpty());
    Frame(0.15f);
    // 0.2 s have passed, half of them delay, so the tween is halfway from 2 to 10. Its start was
    // read when the delay ended, not when it was made.
    EXPECT_NEAR(X(), 6, 1e-4);
    box.SetLocalPosition({0, 7, 0});
    Frame(0.2f);
    // The 7 set on the way stays, as y was marked to be kept; the x set along with it is
    // overwritten.
    EXPECT_EQ(box.LocalPosition(), (Vec3{10, 7, 0}));
    EXPECT_THAT(story, ElementsAre("start", "done"));
}

TEST_F(TweenTest, MovesBackFromTheEnd) {
    box.SetLocalPosition({5, 0, 0});
    Slide(box, 15, 0.2f).SetFrom();
    EXPECT_EQ(X(), 15) << "at once";
    Begin(0.1f);
    EXPECT_NEAR(X(), 10, 1e-4);
    Frame(0.1f);
    EXPECT_EQ(X(), 5);
}

TEST_F(TweenTest, RotatesEachWay) {
    const struct {
        RotateMode mode;
        float to, half; // from 90 degrees
    } cases[] = {{RotateMode::Shortest, 350, 40},
                 {RotateMode::Full, 350, 220},
                 {RotateMode::AddWorld, 360, 270},
                 {RotateMode::AddLocal, -360, 270}};
    // From 90 to 350 the short way is 100 degrees back, half of which leads to 40; the full way is
    // 260 forward, half of which leads to 220. The added turns are half a circle on at that time,
    // forward or back, and both show as 270.
    for (const auto& [mode, to, half] : cases) {
        box.SetLocalRotation(Quat::Euler({0, 0, 90}));
        Tween::Rotate(box, {0, 0, to}, 0.2f, mode).SetEase(Ease::Linear);
        Begin(0.1f);
        EXPECT_NEAR(box.LocalRotation().ToEuler().z, half, 0.01) << int(mode);
        // Lets this one finish, so that it doesn't turn the box along with the next.
        Frame(0.1f);
    }
}

TEST_F(TweenTest, PathsKeepTheirPaceAndTurn) {
    const TweenPath path{.points = {{10, 0, 0}, {10, 30, 0}},
                         .kind = TweenPath::Kind::Linear,
                         .turn = TweenPath::Turn::TopDown,
                         .space = Space::Local};
    Tween::Along(box, path, 0.2f).SetEase(Ease::Linear);
    Begin(0.1f);
    // The way leads from the box at 0 to the first point, 10 long, then 30 up. After 20 it is 10
    // up the second part and faces along it, at 90 degrees.
    EXPECT_NEAR(box.LocalPosition().y, 10, 1e-3) << "half of the way, which is 40 long";
    EXPECT_NEAR(box.LocalRotation().ToEuler().z, 90, 0.1);
}

TEST_F(TweenTest, CurvesPassTheirPoints) {
    Tween::Along(box, {.points = {{0, 0, 0}, {10, 10, 0}, {20, 0, 0}}}, 0.2f).SetEase(Ease::Linear);
    Begin(0.1f);
    // The points are symmetric, so half the time leads to the middle one.
    EXPECT_NEAR(box.LocalPosition().y, 10, 0.1);
    Frame(0.1f);
    EXPECT_NEAR(X(), 20, 1e-3);
}

TEST_F(TweenTest, CyclesGoThreeWays) {
    const struct {
        CycleMode mode;
        float middleOfSecond, end;
    } cases[] = {
        {CycleMode::Restart, 2.5f, 10}, {CycleMode::Yoyo, 7.5f, 0}, {CycleMode::Incremental, 12.5f, 20}};
    for (const auto& [mode, middle, end] : cases) {
        // The modes end at different places, and each case counts from 0.
        box.SetLocalPosition({});
        Slide(box, 10, 0.2f).SetCycles(2, mode);
        Begin(0.25f);
        // 0.25 s is a quarter into the second cycle: 2.5 from the start again, 2.5 back from 10,
        // or 2.5 on from 10.
        EXPECT_NEAR(X(), middle, 1e-4);
        Frame(0.25f);
        EXPECT_NEAR(X(), end, 1e-4);
    }
}

TEST_F(TweenTest, EndlessOnesGoOnUntilTheyAreKilled) {
    int cycles = 0;
    Tween endless = Slide(box, 10, 0.1f).SetCycles(Tween::kEndless, CycleMode::Yoyo);
    endless.OnCycle([&] { cycles++; }).OnComplete(Say("done"));
    Begin(0.31f);
    EXPECT_EQ(cycles, 3);
    // True asks for completion, so the listener is told even though an endless tween has no last
    // cycle.
    endless.Kill(true);
    EXPECT_THAT(story, ElementsAre("done"));
}

// ---- their end

TEST_F(TweenTest, AnEndedOneDoesNothing) {
    Tween tween = Slide(box, 10, 0.1f);
    Begin(0.1f);
    EXPECT_FALSE(tween.IsAlive());
    EXPECT_FALSE(Tween::IsAnyPlaying(box));
    box.SetLocalPosition({3, 0, 0});
    // It wasn't kept, so it is gone after its end and the handle moves nothing any more.
    tween.Restart();
    Frame(0.1f);
    EXPECT_EQ(X(), 3);
}

TEST_F(TweenTest, AreKilledByTheirTarget) {
    Slide(box, 9, 0.1f).OnComplete(Say("box"));
    Slide(other, 9, 0.1f).OnComplete(Say("other"));
    Tween::KillAll(box, true);
    EXPECT_THAT(story, ElementsAre("box")) << "it was completed";
    EXPECT_FALSE(Tween::IsAnyPlaying(box));
    EXPECT_TRUE(Tween::IsAnyPlaying(other));
    Tween::KillAll(other);
    Begin(0.2f);
    EXPECT_THAT(story, ElementsAre("box")) << "the other one wasn't";
}

TEST_F(TweenTest, EndUnheardWithTheirTarget) {
    const Tween tween = Slide(other, 9, 0.1f).OnComplete(Say("gone"));
    Destroy(other);
    // Dead at once, before a frame has run. The frames after it would bring out a late call of the
    // listener.
    EXPECT_FALSE(tween.IsAlive());
    for (int frame = 0; frame < 2; frame++) Frame(0.2f);
    EXPECT_THAT(story, IsEmpty());
}

TEST_F(TweenTest, ListenersMayStartAndKillOthers) {
    Slide(box, 1, 0.1f).OnComplete([&] {
        // The ended tween no longer counts when its listener is called. Those begun here and
        // killed again must leave no trace; only the last one may move the box, to 3.
        EXPECT_FALSE(Tween::IsAnyPlaying(box));
        for (int i = 0; i < 50; i++) Slide(box, 2, 0.1f);
        Tween::KillAll(box);
        Slide(box, 3, 0.1f);
    });
    Begin(0.1f);
    Frame(0.1f);
    EXPECT_EQ(X(), 3);
}

TEST_F(TweenTest, TasksWaitForTheEnd) {
    int ended = 0;
    // The tween is a parameter and not a capture, since a coroutine copies its parameters into its
    // own frame but reaches captures through the lambda.
    const auto wait = [](Tween tween, int& ended) -> Task {
        co_await tween.Done();
        ended++;
    };
    StartTask(box, wait(Slide(box, 1, 0.1f), ended));
    Tween killed = Slide(box, 1, 9);
    StartTask(box, wait(killed, ended));
    EXPECT_EQ(ended, 0);
    killed.Kill();
    Frame();
    // A killed tween ends the wait just as a finished one does, though its 9 s are far from over.
    EXPECT_EQ(ended, 1);
    Frame(0.1f);
    Frame();
    EXPECT_EQ(ended, 2);
}

// ---- their time

TEST_F(TweenTest, FollowsGameTimeUnlessToldOtherwise) {
    Clock::SetTimeScale(0);
    float real = 0;
    Slide(box, 9, 0.1f);
    Tween::Number(box, 0, 1, 0.1f, [&](float value) { real = value; }).SetRealTime();
    Begin(0.2f);
    // At a scale of 0 the game's time stands still, so the slide hasn't moved while the one in
    // real time is done.
    EXPECT_EQ(X(), 0);
    EXPECT_EQ(real, 1);
}

TEST_F(TweenTest, AHoldStopsWhatHasBegunBefore) {
    Slide(box, 10, 0.2f);
    Begin(0.1f);
    std::shared_ptr<void> hold = Clock::Hold();
    const double since = Clock::GameTime();
    float shown = 0;
    Tween::Number(box, 0, 1, 0.1f, [&](float value) { shown = value; });
    Begin(0.2f);
    // The slide was halfway when the hold began and stays there, and game time stands still with
    // it.
    EXPECT_NEAR(X(), 5, 1e-4);
    EXPECT_EQ(shown, 1) << "it has begun since";
    EXPECT_EQ(Clock::GameTime(), since);
    // Letting go of the pointer ends the hold; the slide then needs just the 0.1 s it had left.
    hold.reset();
    Frame(0.1f);
    EXPECT_NEAR(X(), 10, 1e-4);
}

// A tween that is halfway, and can go on after its end.
class KeptTweenTest : public TweenTest {
protected:
    // The members are made before this body runs, so the tween exists by now and these 0.1 s bring
    // it to 5.
    KeptTweenTest() { Begin(0.1f); }
    Tween tween = Slide(box, 10, 0.2f).SetKept().OnRewind(Say("rewound"));
};

TEST_F(KeptTweenTest, Pauses) {
    tween.Pause();
    Frame(0.1f);
    EXPECT_NEAR(X(), 5, 1e-4);
    tween.Resume();
    Frame(0.2f);
    EXPECT_EQ(X(), 10);
}

TEST_F(KeptTweenTest, PlaysBackwards) {
    Frame(0.1f);
    EXPECT_EQ(X(), 10);
    tween.PlayBackwards();
    Frame(0.15f);
    // 0.15 s back from 10 at 50 a second.
    EXPECT_NEAR(X(), 2.5, 1e-4);
    Frame(0.15f);
    EXPECT_EQ(X(), 0);
    EXPECT_THAT(story, ElementsAre("rewound"));
    tween.PlayForwards();
    Frame(0.1f);
    EXPECT_GT(X(), 0);
}

TEST_F(KeptTweenTest, WaitsWhereItWasRewound) {
    tween.Rewind();
    EXPECT_EQ(X(), 0);
    // Rewinding also stops it, so it takes a restart to move again.
    EXPECT_FALSE(tween.IsPlaying());
    tween.Restart();
    Begin(0.1f);
    EXPECT_NEAR(X(), 5, 1e-4);
}

// ---- sequences

TEST_F(TweenTest, SequencesKeepTheirTimeLine) {
    Sequence sequence = Sequence::Create(box);
    // The time line is 0.4 s long: the box moves to 10 until 0.1 while the other moves to 4 until
    // 0.2, then comes the word, a gap until 0.3, and the box goes on to 20.
    sequence.Append(Slide(box, 10, 0.1f))
        .Join(Slide(other, 4, 0.2f))
        .Append(Say("moved"))
        .AppendInterval(0.1f)
        .Append(Slide(box, 20, 0.1f))
        .SetCycles(2, CycleMode::Yoyo)
        .OnComplete(Say("done"));
    Begin(0.05f);
    EXPECT_NEAR(X(), 5, 1e-4);
    EXPECT_NEAR(other.LocalPosition().x, 1, 1e-4);
    Frame(0.3f);
    EXPECT_NEAR(X(), 15, 1e-3);
    EXPECT_NEAR(other.LocalPosition().x, 4, 1e-4);
    EXPECT_THAT(story, ElementsAre("moved"));
    Frame(0.2f); // 0.15 s on the way back
    EXPECT_NEAR(X(), 10, 1e-3);
    Frame(0.3f);
    EXPECT_NEAR(X(), 0, 1e-4);
    // The way back passes 0.2 again, so the word is said a second time, before the end is told.
    EXPECT_THAT(story, ElementsAre("moved", "moved", "done"));
}

TEST_F(TweenTest, SequencesStartAgain) {
    Sequence sequence = Sequence::Create(box);
    sequence.Append(Say("go")).Append(Slide(box, 10, 0.1f)).Append(Slide(box, 20, 0.1f));
    sequence.SetCycles(Tween::kEndless);
    Begin(0.15f);
    EXPECT_NEAR(X(), 15, 1e-3);
    Frame(0.1f);
    // 0.25 s is 0.05 s into the second round. The first slide runs from 0 again, not from the 20
    // where the box was left.
    EXPECT_NEAR(X(), 5, 1e-3);
    EXPECT_THAT(story, ElementsAre("go", "go"));
}

}
