#include "game/ui/framework/transition/Transition.h"
#include "engine/base/Log.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/ui/framework/transition/CustomGetter.h"
#include "game/ui/framework/transition/TweenSequence.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {

class TransitionTest : public testing::Test {
protected:
    TransitionTest() { Layout::TakeProblems(); }
    ~TransitionTest() override {
        EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
        World::Quit();
        Layout::SetSource({});
    }

    // `parts` below an object with a combiner, beside what they move.
    MonoTransition& Build(const std::string& parts, const std::string& moved = "<CanvasGroup/>") {
        static int count = 0;
        std::string path = "Test" + std::to_string(count++);
        std::string text = "<object><object name='box'><RectTransform size='200 80'/>" + moved +
                           "</object><object name='enter'><TransitionCombiner/>" + parts +
                           "</object></object>";
        Layout::SetSource(
            [=](std::string_view asked) { return asked == path ? std::optional(text) : std::nullopt; });
        root = Instantiate(path);
        box = root->Find("box");
        return root->Find("enter")->Need<TransitionCombiner>();
    }
    // Seconds until it has finished.
    float TimeUntilFinished(MonoTransition& transition) {
        for (int frames = 0; frames < 100; frames++) {
            if (transition.IsFinished()) return float(frames) / 10;
            World::RunFrame(0.1f, false);
        }
        return 10;
    }

    Object *root = nullptr, *box = nullptr;
};

}

TEST_F(TransitionTest, MembersPlayAtTheirPlaces) {
    auto& all = Build(
        "<object name='a'><FadeTransition target='box' combineType='append' initValue='0' "
        "duration='1'/></object>"
        "<object name='b'><ScaleTransition target='box' insertPosition='0.5' initValue='0.5' "
        "duration='2'/></object>"
        "<object name='c'><MoveTransition target='box' combineType='append' moveType='local-y' initValue='10'"
        " destValue='30' duration='1'/></object>");
    EXPECT_FLOAT_EQ(all.Length(), 3.5f);
    box->SetLocalPosition({7, 0, 0});
    all.Play();
    EXPECT_EQ(box->rect->group->alpha, 0) << "everything shows its start at once";
    EXPECT_EQ(box->LocalPosition(), Vec3(7, 10, 0)) << "other axes stay";
    for (int i = 0; i < 23; i++) World::RunFrame(0.1f, false);
    EXPECT_EQ(box->rect->group->alpha, 1);
    EXPECT_EQ(box->LocalPosition().y, 10);
    EXPECT_NEAR(TimeUntilFinished(all), 1.3f, 0.25f);
    EXPECT_EQ(box->LocalPosition(), Vec3(7, 30, 0));
}

TEST_F(TransitionTest, NothingKeepsAWindowWaiting) {
    struct {
        const char *name, *parts;
        float seconds;
    } const cases[] = {
        {"empty", "", 0},
        {"nothing to move", "<FadeTransition duration='1'/>", 0},
        {"nothing to fade", "<FadeTransition target='enter' duration='1'/>", 0},
        {"endless",
         "<ScaleTransition target='box' loop='-1' duration='0.1'/><FadeTransition target='box' "
         "duration='0.5'/>",
         0.5f},
    };
    for (auto& test : cases) {
        auto& all = Build(test.parts);
        all.Play();
        EXPECT_NEAR(TimeUntilFinished(all), test.seconds, 0.21f) << test.name;
    }
    auto& all = Build("<FadeTransition target='box' duration='9'/>");
    all.Play();
    Tween::KillAll(*box);
    EXPECT_NEAR(TimeUntilFinished(all), 0, 0.21f) << "somebody else moves it now";
    all.Owner().SetActive(false);
    all.Play();
    EXPECT_TRUE(all.IsFinished()) << "out of sight";
}

TEST_F(TransitionTest, RestartsStopsAndPauses) {
    auto& all = Build(
        "<FadeTransition target='box' initValue='0' duration='1' ease='linear'/>"
        "<object name='late'><ScaleTransition target='box' insertPosition='0.9' destValue='3'/></object>");
    auto& late = root->FindDeep("late")->Need<MonoTransition>();
    int ends = 0, lateStarts = 0;
    all.onComplete.Connect(&all, [&] { ends++; });
    late.onStart.Connect(&late, [&] { lateStarts++; });
    auto run = [](int frames) {
        while (frames--) World::RunFrame(0.1f, false);
    };
    all.Play();
    run(5);
    all.Play();
    run(6);
    EXPECT_EQ(lateStarts, 0) << "the first time line goes on";
    all.Pause();
    float paused = box->rect->group->alpha;
    run(20);
    EXPECT_EQ(box->rect->group->alpha, paused);
    EXPECT_EQ(lateStarts, 0);
    all.Stop();
    EXPECT_TRUE(all.IsFinished());
    EXPECT_EQ(ends, 0);
    all.Play();
    run(2);
    all.Stop(true);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(box->rect->group->alpha, 1);
    EXPECT_EQ(box->LocalScale().x, 3) << "also of what had not begun";
}

TEST_F(TransitionTest, WhatDisappearsMeanwhileIsWholeWhenItIsBack) {
    auto& pop = Build("<ScaleTransition target='box' initValue='1.8' duration='1'/>");
    pop.Play();
    World::RunFrame(0.1f, false);
    root->SetActive(false);
    root->SetActive(true);
    EXPECT_EQ(box->LocalScale(), Vec3::One());
}

TEST_F(TransitionTest, RepeatsAndGoesBack) {
    auto& fade = Build("<FadeTransition target='box' delay='0.2' duration='0.5' loop='2'/>");
    EXPECT_FLOAT_EQ(fade.Length(), 1.7f);
    auto& size =
        Build("<RectSizeTransition target='box' axis='x' destValue='300' duration='0.5' inverse='true'/>");
    size.Play();
    World::RunFrame(0.1f, false);
    EXPECT_GT(box->rect->SizeDelta().x, 250);
    EXPECT_EQ(box->rect->SizeDelta().y, 80);
    TimeUntilFinished(size);
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(200, 80));
}

TEST_F(TransitionTest, WhatGoesBackAndForthComesHome) {
    for (const char* loop : {"1", "2", "3", "-1"}) {
        Build(Concat("<object name='jump'><MoveTransition target='box' moveType='anchor-y' initValue='6'"
                     " destValue='46' duration='0.2' loopType='yoyo' loop='",
                     loop, "'/></object>"));
        auto& jump = root->Find("enter")->Find("jump")->Need<MonoTransition>();
        jump.Play();
        for (int i = 0; i < 11; i++) World::RunFrame(0.1f, false);
        if (*loop == '-') {
            EXPECT_GT(box->rect->AnchoredPosition().y, 6);
        }
        if (*loop == '-') jump.Stop(true);
        EXPECT_EQ(box->rect->AnchoredPosition().y, 6) << loop;
        jump.Play();
        World::RunFrame(0.1f, false);
        World::RunFrame(0.1f, false);
        jump.Owner().SetActive(false);
        EXPECT_EQ(box->rect->AnchoredPosition().y, 6) << loop << ", hidden on its way";
    }
}

TEST_F(TransitionTest, StretchesEachSideInItsOwnTime) {
    auto& all = Build("<StretchTransitionMono target='box' initSize='10 20' destSize='300 90' "
                      "horizonDelay='0.2' horizonDuration='0.3' verticalDuration='1'/>");
    EXPECT_FLOAT_EQ(all.Length(), 1);
    all.Play();
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(10, 20));
    for (int i = 0; i < 7; i++) World::RunFrame(0.1f, false);
    EXPECT_EQ(box->rect->SizeDelta().x, 300);
    EXPECT_LT(box->rect->SizeDelta().y, 90);
    EXPECT_FALSE(all.IsFinished());
    TimeUntilFinished(all);
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(300, 90));
}

TEST_F(TransitionTest, PlaysStatesOfAnimators) {
    auto& all = Build("<AnimationTransitionMono anim='box' clip='jump'/>",
                      "<Animator><states><state name='rest'/><state name='jump'><tracks>"
                      "<track property='y' keys='0 0; 0.5 20; 1 5' ease='linear'/>"
                      "</tracks></state></states></Animator>");
    EXPECT_FLOAT_EQ(all.Length(), 1);
    all.Play();
    EXPECT_NEAR(TimeUntilFinished(all), 1, 0.21f) << "also when a combiner starts it";
    EXPECT_FLOAT_EQ(box->LocalPosition().y, 5);
    all.Play();
    const auto run = [](int frames) {
        while (frames--) World::RunFrame(0.1f, false);
    };
    run(3);
    all.Pause();
    const float paused = box->LocalPosition().y;
    run(9);
    EXPECT_GT(paused, 5);
    EXPECT_EQ(box->LocalPosition().y, paused);
    all.Stop(true);
    run(1);
    EXPECT_FLOAT_EQ(box->LocalPosition().y, 5);
}

namespace {
struct TestPlace final : CustomGetter {
    Vec3 GetValue() override { return {float(++asked) * 100, 0, 0}; }
    int asked = 0;
};
REGISTER_COMPONENT(TestPlace)
}

TEST_F(TransitionTest, AskWhereToGoEachTime) {
    auto& all = Build("<TestPlace/><MoveTransition target='box' moveType='anchor-x' initValue='0' "
                      "destGetter='enter' duration='0.2'/>");
    for (const float place : {100.f, 200.f}) {
        all.Play();
        TimeUntilFinished(all);
        EXPECT_FLOAT_EQ(box->rect->AnchoredPosition().x, place);
    }
}

TEST_F(TransitionTest, MoveInDepthToo) {
    auto& all =
        Build("<MoveTransition target='box' moveType='anchored-3d' initValue='1 2 3' destValue='10 20 "
              "30' duration='0.2'/>");
    all.Play();
    EXPECT_EQ(box->LocalPosition(), Vec3(1, 2, 3));
    TimeUntilFinished(all);
    EXPECT_EQ(box->LocalPosition(), Vec3(10, 20, 30));
}

TEST_F(TransitionTest, ASequenceGoesBothWays) {
    Build("", "<TweenSequence autoPlay='false' autoKill='false'/>"
              "<MoveTransition target='.' moveType='anchor-x' destValue='100' duration='0.5'/>"
              "<ScaleTransition target='.' destValue='2' duration='0.5'/>");
    auto& sequence = box->Need<TweenSequence>();
    int plays = 0, ends = 0, rewinds = 0;
    sequence.onPlay.Connect(&sequence, [&] { plays++; });
    sequence.onComplete.Connect(&sequence, [&] { ends++; });
    sequence.onRewind.Connect(&sequence, [&] { rewinds++; });
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; i++) World::RunFrame(0.1f, false);
        return Vec2{box->rect->AnchoredPosition().x, box->LocalScale().x};
    };
    EXPECT_EQ(run(3), Vec2(0, 1));
    sequence.Play();
    EXPECT_GT(run(4).x, 0);
    EXPECT_EQ(box->LocalScale().x, 1) << "one after the other";
    sequence.TogglePause();
    const Vec2 paused = run(1);
    EXPECT_EQ(run(5), paused);
    sequence.TogglePause();
    EXPECT_EQ(run(12), Vec2(100, 2));
    EXPECT_EQ(ends, 1);
    sequence.PlayBackwards();
    EXPECT_EQ(run(14), Vec2(0, 1));
    EXPECT_EQ(rewinds, 1);
    EXPECT_EQ(plays, 3) << "each time it begins to move";
}
