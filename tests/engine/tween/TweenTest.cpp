#include "engine/tween/Tween.h"
#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class TweenTest : public testing::Test {
protected:
    ~TweenTest() override {
        Clock::SetTimeScale(1);
        World::Quit();
        Frame();
    }
    void Frame(float seconds = 0) { World::RunFrame(seconds); }
    // The frame in which a tween begins shows its start.
    void Begin() { Frame(); }
    std::function<void()> Say(std::string word) {
        return [this, word] { story.push_back(word); };
    }
    float X() const { return box.LocalPosition().x; }

    std::vector<std::string> story;
    Object& box = Object::Create("box");
};

}

TEST_F(TweenTest, EasesRunFromStartToEnd) {
    for (int i = 0; i < int(NamesOf(Ease()).size()); i++) {
        bool returns = Ease(i) >= Ease::Flash;
        EXPECT_NEAR(Apply(Ease(i), 0), 0, 1e-5) << NamesOf(Ease())[i];
        EXPECT_NEAR(Apply(Ease(i), 1), returns ? 0 : 1, 1e-5) << NamesOf(Ease())[i];
        EXPECT_NEAR(Apply(Ease(i), 0.4999f), Apply(Ease(i), 0.5001f), 0.02) << NamesOf(Ease())[i];
    }
    EXPECT_GT(Apply(Ease::OutBack, 0.6f), 1);
    EXPECT_LT(Apply(Ease::InBack, 0.4f), 0);
    EXPECT_FLOAT_EQ(Apply(Ease::InOutCubic, 0.25f), 0.0625f);
}

TEST_F(TweenTest, MovesAfterItsDelayAndKeepsAxes) {
    Tween tween = Tween::MoveLocal(box, {10, kKeep, kKeep}, 0.2f).SetDelay(0.1f).SetEase(Ease::Linear);
    tween.OnStart(Say("start")).OnComplete(Say("done"));
    EXPECT_TRUE(Tween::IsAnyPlaying(box)) << "the delay counts";
    Begin();
    box.SetLocalPosition({2, 3, 0}); // where it is when the delay ends
    Frame(0.05f);
    EXPECT_TRUE(story.empty());
    Frame(0.15f);
    EXPECT_NEAR(X(), 6, 1e-4);
    box.SetLocalPosition({0, 7, 0});
    Frame(0.2f);
    EXPECT_EQ(box.LocalPosition(), (Vec3{10, 7, 0}));
    EXPECT_THAT(story, ElementsAre("start", "done"));
    EXPECT_FALSE(tween.IsAlive());
    EXPECT_FALSE(Tween::IsAnyPlaying(box));
    tween.Restart(); // an ended one does nothing
    Frame(0.1f);
    EXPECT_EQ(X(), 10);
}

TEST_F(TweenTest, CyclesGoThreeWays) {
    struct {
        CycleMode mode;
        float middleOfSecond, end;
    } cases[] = {
        {CycleMode::Restart, 2.5f, 10}, {CycleMode::Yoyo, 7.5f, 0}, {CycleMode::Incremental, 12.5f, 20}};
    for (auto& [mode, middle, end] : cases) {
        box.SetLocalPosition({});
        Tween::MoveLocal(box, {10, 0, 0}, 0.2f).SetEase(Ease::Linear).SetCycles(2, mode);
        Begin();
        Frame(0.25f);
        EXPECT_NEAR(X(), middle, 1e-4);
        Frame(0.25f);
        EXPECT_NEAR(X(), end, 1e-4);
    }
    int cycles = 0;
    Tween endless = Tween::MoveLocal(box, {10, 0, 0}, 0.1f).SetCycles(Tween::kEndless, CycleMode::Yoyo);
    endless.OnCycle([&] { cycles++; }).OnComplete(Say("done"));
    Begin();
    Frame(0.31f);
    EXPECT_EQ(cycles, 3);
    endless.Kill(true);
    EXPECT_THAT(story, ElementsAre("done"));
}

TEST_F(TweenTest, MovesBackFromTheEnd) {
    box.SetLocalPosition({5, 0, 0});
    Tween::MoveLocal(box, {15, 0, 0}, 0.2f).SetFrom().SetEase(Ease::Linear);
    EXPECT_EQ(X(), 15) << "at once";
    Begin();
    Frame(0.1f);
    EXPECT_NEAR(X(), 10, 1e-4);
    Frame(0.1f);
    EXPECT_EQ(X(), 5);
}

TEST_F(TweenTest, RotatesEachWay) {
    struct {
        RotateMode mode;
        float to, half; // from 90 degrees
    } cases[] = {{RotateMode::Shortest, 350, 40},
                 {RotateMode::Full, 350, 220},
                 {RotateMode::AddWorld, 360, 270},
                 {RotateMode::AddLocal, -360, 270}};
    for (auto& [mode, to, half] : cases) {
        box.SetLocalRotation(Quat::Euler({0, 0, 90}));
        Tween::Rotate(box, {0, 0, to}, 0.2f, mode).SetEase(Ease::Linear);
        Begin();
        Frame(0.1f);
        EXPECT_NEAR(box.LocalRotation().ToEuler().z, half, 0.01) << int(mode);
        Frame(0.1f);
    }
}

TEST_F(TweenTest, PathsKeepTheirPace) {
    TweenPath path{.points = {{10, 0, 0}, {10, 30, 0}},
                   .kind = TweenPath::Kind::Linear,
                   .turn = TweenPath::Turn::TopDown,
                   .space = Space::Local};
    Tween::Along(box, path, 0.2f).SetEase(Ease::Linear);
    Begin();
    Frame(0.1f);
    EXPECT_NEAR(box.LocalPosition().y, 10, 1e-3);
    EXPECT_NEAR(box.LocalRotation().ToEuler().z, 90, 0.1);
    Frame(0.2f);

    box.SetLocalPosition({});
    Tween::Along(box, {.points = {{0, 0, 0}, {10, 10, 0}, {20, 0, 0}}}, 0.2f).SetEase(Ease::Linear);
    Begin();
    Frame(0.1f);
    EXPECT_NEAR(box.LocalPosition().y, 10, 0.1) << "a curve passes its points";
    Frame(0.1f);
    EXPECT_NEAR(X(), 20, 1e-3);
}

TEST_F(TweenTest, KilledByTargetAndItsEnd) {
    Object& other = Object::Create("other");
    auto start = [&](Object& target, const char* name) {
        return Tween::MoveLocal(target, {9, 0, 0}, 0.1f).OnComplete(Say(name));
    };
    start(box, "completed");
    start(other, "target");
    Tween::KillAll(box, true);
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("completed"));
    EXPECT_FALSE(Tween::IsAnyPlaying(box));
    EXPECT_TRUE(Tween::IsAnyPlaying(other));
    Tween::KillAll(other);
    Begin();
    Frame(0.2f);
    EXPECT_TRUE(story.empty());

    Tween ends = start(other, "gone");
    Destroy(other);
    EXPECT_FALSE(ends.IsAlive());
    Frame(0.2f);
    Frame(0.2f);
    EXPECT_TRUE(story.empty());
}

TEST_F(TweenTest, FollowsGameTimeUnlessToldOtherwise) {
    Clock::SetTimeScale(0);
    float real = 0;
    Tween::MoveLocal(box, {9, 0, 0}, 0.1f);
    Tween::Number(box, 0, 1, 0.1f, [&](float value) { real = value; }).SetRealTime();
    Begin();
    Frame(0.2f);
    EXPECT_EQ(X(), 0);
    EXPECT_EQ(real, 1);
}

TEST_F(TweenTest, AHoldStopsWhatHasBegunBefore) {
    Tween::MoveLocal(box, {10, 0, 0}, 0.2f).SetEase(Ease::Linear);
    Begin();
    Frame(0.1f);
    auto hold = Clock::Hold();
    const double since = Clock::GameTime();
    float shown = 0;
    Tween::Number(box, 0, 1, 0.1f, [&](float value) { shown = value; });
    Begin();
    Frame(0.2f);
    EXPECT_NEAR(X(), 5, 1e-4);
    EXPECT_EQ(shown, 1);
    EXPECT_EQ(Clock::GameTime(), since);
    hold.reset();
    Frame(0.1f);
    EXPECT_NEAR(X(), 10, 1e-4);
}

TEST_F(TweenTest, PausesRewindsAndPlaysBackwards) {
    Tween tween =
        Tween::MoveLocal(box, {10, 0, 0}, 0.2f).SetEase(Ease::Linear).SetKept().OnRewind(Say("rewound"));
    Begin();
    Frame(0.1f);
    tween.Pause();
    Frame(0.1f);
    EXPECT_NEAR(X(), 5, 1e-4);
    tween.Resume();
    Frame(0.2f);
    EXPECT_EQ(X(), 10);
    tween.PlayBackwards();
    Frame(0.15f);
    EXPECT_NEAR(X(), 2.5, 1e-4);
    Frame(0.15f);
    EXPECT_EQ(X(), 0);
    EXPECT_THAT(story, ElementsAre("rewound"));
    tween.PlayForwards();
    Frame(0.1f);
    tween.Rewind();
    EXPECT_EQ(X(), 0);
    EXPECT_FALSE(tween.IsPlaying());
    tween.Restart();
    Begin();
    Frame(0.1f);
    EXPECT_NEAR(X(), 5, 1e-4);
}

TEST_F(TweenTest, CallbacksMayStartAndKill) {
    Tween::MoveLocal(box, {1, 0, 0}, 0.1f).OnComplete([&] {
        EXPECT_FALSE(Tween::IsAnyPlaying(box));
        for (int i = 0; i < 50; i++) Tween::MoveLocal(box, {2, 0, 0}, 0.1f);
        Tween::KillAll(box);
        Tween::MoveLocal(box, {3, 0, 0}, 0.1f);
    });
    Begin();
    Frame(0.1f);
    Frame(0.1f);
    EXPECT_EQ(X(), 3);
}

TEST_F(TweenTest, SequencesKeepTheirTimeLine) {
    Object& other = Object::Create("other");
    Sequence sequence = Sequence::Create(box);
    sequence.Append(Tween::MoveLocal(box, {10, 0, 0}, 0.1f).SetEase(Ease::Linear))
        .Join(Tween::MoveLocal(other, {4, 0, 0}, 0.2f).SetEase(Ease::Linear))
        .Append(Say("moved"))
        .AppendInterval(0.1f)
        .Append(Tween::MoveLocal(box, {20, 0, 0}, 0.1f).SetEase(Ease::Linear))
        .SetCycles(2, CycleMode::Yoyo)
        .OnComplete(Say("done"));
    Begin();
    Frame(0.05f);
    EXPECT_NEAR(X(), 5, 1e-4);
    EXPECT_NEAR(other.LocalPosition().x, 1, 1e-4);
    Frame(0.3f);
    EXPECT_NEAR(X(), 15, 1e-3);
    EXPECT_NEAR(other.LocalPosition().x, 4, 1e-4);
    EXPECT_THAT(std::exchange(story, {}), ElementsAre("moved"));
    Frame(0.2f); // 0.15 s on the way back
    EXPECT_NEAR(X(), 10, 1e-3);
    Frame(0.3f);
    EXPECT_NEAR(X(), 0, 1e-4);
    EXPECT_THAT(story, ElementsAre("moved", "done"));
}

TEST_F(TweenTest, SequencesStartAgain) {
    Sequence sequence = Sequence::Create(box);
    sequence.Append(Say("go")).Append(Tween::MoveLocal(box, {10, 0, 0}, 0.1f).SetEase(Ease::Linear));
    sequence.Append(Tween::MoveLocal(box, {20, 0, 0}, 0.1f).SetEase(Ease::Linear));
    sequence.SetCycles(Tween::kEndless);
    Begin();
    Frame(0.15f);
    EXPECT_NEAR(X(), 15, 1e-3);
    Frame(0.1f);
    EXPECT_NEAR(X(), 5, 1e-3);
    EXPECT_THAT(story, ElementsAre("go", "go"));
}

TEST_F(TweenTest, TasksWaitForTheEnd) {
    auto wait = [](Tween tween, int& step) -> Task {
        co_await tween.Done();
        step++;
    };
    int step = 0;
    StartTask(box, wait(Tween::MoveLocal(box, {1, 0, 0}, 0.1f), step));
    Tween killed = Tween::MoveLocal(box, {1, 0, 0}, 9);
    StartTask(box, wait(killed, step));
    EXPECT_EQ(step, 0);
    killed.Kill();
    Begin();
    EXPECT_EQ(step, 1);
    Frame(0.1f);
    Frame();
    EXPECT_EQ(step, 2);
}
