// The 3D pictures of balls and pins in windows: one scene beside the game's, which views show.
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "game/core/state/SceneManager.h"
#include "game/data/GameDataHub.h"
#include "game/ui/showcase/IronBall.h"
#include "game/ui/showcase/ShowcaseView.h"
#include "tests/engine/render/HiddenWindow.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/Hands.h"

#include <thread>

namespace game {

class ShowcaseTest : public GameWindowTest {
protected:
    static ShowcaseView& AddView() {
        return engine::Object::Create("view", &engine::Canvas::Main().Owner()).Add<ShowcaseView>();
    }
    static EquipDisplaySceneControl& Scene() {
        // Find gives null until the scene has loaded. The throw fails the test with a reason where
        // a null would be dereferenced.
        if (auto* scene = EquipDisplaySceneControl::Find()) return *scene;
        throw engine::Fault("it hasn't loaded");
    }
    // The scene begins to load only with a view there, so one is added first; half a second of
    // frames then lets it finish. The view stays, and keeps the scene active.
    EquipDisplaySceneControl& ShowScene() { // as soon as somebody looks, it loads
        AddView();
        Run(0.5);
        return Scene();
    }

    // ---- places: "ball", "pins" and, for a second ball beside the first, "compare"
    static engine::Object& Place(const char* name) {
        return NeedChild(Scene().Owner(), engine::Concat(name, "/place"));
    }
    static bool IsTaken(const char* place) { return !Place(place).Children().empty(); }
    static engine::Object& At(const char* place) { return ChildOf(Place(place), 0); }

    static constexpr int kComet = 11, kIronBall = 70;
};

TEST_F(ShowcaseTest, IsThereWhileSomebodyLooks) {
    ShowcaseView& view = AddView();
    // The call is kept until the scene is there: nothing is loaded yet, and the ten pins stand
    // after the wait.
    view.Show([](auto& scene) { scene.SetupBowlingPin(34); });
    EXPECT_FALSE(EquipDisplaySceneControl::Find()) << "it is still loading";
    Run(0.5);
    const engine::Object& scene = Scene().Owner();
    EXPECT_TRUE(scene.IsActive());
    EXPECT_EQ(At("pins").Children().size(), 10u);
    ShowcaseView& second = AddView();
    // The looking views go from 2 to 1 to 0 and back to 1, and the scene is off only at 0.
    view.Owner().SetActive(false);
    EXPECT_TRUE(scene.IsActive());
    second.Owner().SetActive(false);
    EXPECT_FALSE(scene.IsActive());
    view.Owner().SetActive(true);
    EXPECT_TRUE(scene.IsActive());
}

TEST_F(ShowcaseTest, KeepsABallThatOnlyGrows) {
    EquipDisplaySceneControl& scene = ShowScene();
    const EquipmentData& comet = RowOf<EquipmentData>(kComet);
    scene.SetupBowlingBall(comet, false);
    const engine::Object& ball = At("ball");
    // A copy of the number, since ball refers to the object that is about to grow.
    const float size = ball.LocalScale().x;
    scene.SetupBowlingBall(comet, true);
    Run(1);
    // Addresses are compared: the same object has grown, rather than a bigger one taking its
    // place.
    EXPECT_EQ(&At("ball"), &ball);
    EXPECT_GT(ball.LocalScale().x, size);

    scene.SetupCompareBowlingBall(10, true, 1);
    EXPECT_TRUE(IsTaken("compare"));
    EXPECT_EQ(&At("ball"), &ball);
    EXPECT_TRUE(scene.SetupGiftBagBowlingBall(12, true, 1));
    Run(0.1);
    EXPECT_FALSE(IsTaken("ball")) << "gifts stand in its place";
}

TEST_F(ShowcaseTest, TheIronBallPerforms) {
    ShowcaseView& view = AddView();
    Run(0.5);
    EquipDisplaySceneControl& scene = Scene();
    const EquipmentData& iron = RowOf<EquipmentData>(kIronBall);
    // An EquipItem is a ball the player owns, a bare EquipmentData row isn't, and the overloads
    // differ in that: the owned one performs, while the row below stays with one group.
    scene.SetupBowlingBall(EquipItem{.id = kIronBall}, false);
    scene.SetupCompareBowlingBall(iron);
    const auto seen = [](const char* place) {
        // The names of all active groups run together, so two at once, such as "startidle", match
        // no phase.
        std::string groups;
        for (const char* group : {"start", "idle", "end"})
            if (NeedChild(ChildOf(At(place), 0), group).IsActive()) groups += group;
        return groups;
    };
    constexpr double kShow = 5.1, kPause = 2; // seconds
    // Looks at 0, 5.1 and 7.1 seconds: the show, the pause and the show again. The last run ends
    // at 12.2, in the next pause, so the start seen below comes from looking anew.
    for (const auto& [phase, seconds] : {std::pair("start", kShow), {"end", kPause}, {"start", kShow}}) {
        EXPECT_EQ(seen("ball"), phase);
        EXPECT_EQ(seen("compare"), "idle");
        Run(seconds);
    }
    view.Owner().SetActive(false);
    view.Owner().SetActive(true);
    EXPECT_EQ(seen("ball"), "start") << "whenever it is looked at";
    Run(kShow);
    EXPECT_EQ(seen("ball"), "end");
    scene.SetupBowlingBall(iron, false);
    // Looks once a second from 0 to 7. A ball that went on performing would leave its pause of 2
    // seconds in that time and show "start".
    for (int second = 0; second < 8; second++, Run(1))
        EXPECT_EQ(seen("ball"), "end") << "one that isn't owned";
}

// With graphics.
class DrawnShowcaseTest : public ShowcaseTest {
protected:
    // Before the window, whose end empties the library.
    ~DrawnShowcaseTest() override { engine::World::Quit(); }

    static void DrawFrame() { engine::World::RunFrame(0.05f); }
    // Whether there is anything in the last picture, so far from its left edge (0) to the right one (1).
    static bool IsAnythingAt(float x) {
        constexpr int kDark = 20;
        const engine::ImageData picture = engine::Screen::Picture()->Read();
        // The middle row, then x along it. In a picture of 1000 by 600, 0.25 gives 300 * 1000 +
        // 250 = 300250, whose four bytes begin at 1201000. With x = 1 it would be the first pixel
        // of the next row.
        const int pixel = picture.height / 2 * picture.width + int(x * float(picture.width));
        return std::max({picture.pixels[pixel * 4], picture.pixels[pixel * 4 + 1],
                         picture.pixels[pixel * 4 + 2]}) > kDark;
    }
    std::unique_ptr<engine::Window> window = OpenHiddenWindow();
};

TEST_F(DrawnShowcaseTest, TheIronBallBeginsOnceItIsSeen) {
    EquipDisplaySceneControl& scene = ShowScene();
    engine::LoadInBackground({});
    scene.SetupBowlingBall(EquipItem{.id = kIronBall}, false);
    ASSERT_FALSE(At("ball").IsActive()) << "its picture is on its way";
    for (int i = 0; i < 1000 && !At("ball").IsActive(); i++) {
        // Loading in the background takes real time, which Run doesn't wait for; so each round
        // sleeps 5 ms as well, about 5 seconds of sleep at the limit of 1000.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Run(0.05);
    }
    EXPECT_TRUE(NeedChild(ChildOf(At("ball"), 0), "start").IsActive());
}

TEST_F(DrawnShowcaseTest, AViewBehindAnotherKeepsItsPicture) {
    const auto addView = [](float left) {
        ShowcaseView& view = AddView();
        view.Show([](auto& scene) { scene.SetupBowlingBall(RowOf<EquipmentData>(kComet), false); });
        // Half the canvas in width and all of its height, with nothing added by the size delta.
        // The views cover 0 to 0.5 and 0.5 to 1, so 0.25 and 0.75 are their middles.
        view.GetRect().SetAnchors({left, 0}, {left + 0.5f, 1});
        view.GetRect().SetSizeDelta({});
        return &view.Owner();
    };
    const auto isDrawn = [](float x) {
        DrawFrame();
        return IsAnythingAt(x);
    };
    addView(0);
    Run(0.5);
    DrawFrame();
    EXPECT_TRUE(isDrawn(0.25f));
    EXPECT_FALSE(isDrawn(0.75f));
    engine::Object* above = addView(0.5f);
    DrawFrame();
    EXPECT_TRUE(isDrawn(0.25f));
    EXPECT_TRUE(isDrawn(0.75f));
    above->SetActive(false);
    EXPECT_TRUE(isDrawn(0.25f));
    EXPECT_FALSE(isDrawn(0.75f));
}

TEST_F(ShowcaseTest, PinsTakeTheBallsPlace) {
    EquipDisplaySceneControl& scene = ShowScene();
    const EquipmentData& comet = RowOf<EquipmentData>(kComet);
    scene.SetupBowlingBall(comet, false);
    scene.SetupBowlingPin(30);
    EXPECT_FALSE(At("ball").IsActive());
    EXPECT_TRUE(At("pins").IsActive());
    // The id of a ball changes nothing: the pins from before stay.
    scene.SetupBowlingPin(kComet); // no pins
    EXPECT_TRUE(At("pins").IsActive());
    scene.SetupBowlingBall(comet, false);
    EXPECT_TRUE(At("ball").IsActive());
    EXPECT_FALSE(At("pins").IsActive());
}

TEST_F(ShowcaseTest, TheIronBallFormsOutOfNothing) {
    ShowScene().SetupCompareBowlingBall(RowOf<EquipmentData>(kIronBall));
    const engine::Object& model = ChildOf(At("compare"), 0);
    auto& iron = model.Need<IronBall>();
    // How much of the ball is dissolved: 1 as Show begins, 0 when it is whole.
    const auto missing = [&] { return NeedInside<engine::MeshView>(model, true).OwnMaterial().dissolve; };
    int ends = 0;
    iron.Show(1, [&] { ends++; });
    EXPECT_EQ(missing(), 1);
    // Half of a show of 1 second leaves about half; at 1.3 seconds it is whole and the callback
    // has run once.
    Run(0.5);
    EXPECT_NEAR(missing(), 0.5f, 0.1f);
    EXPECT_EQ(ends, 0);
    Run(0.8);
    EXPECT_EQ(missing(), 0);
    EXPECT_EQ(ends, 1);

    for (const bool isLoop : {false, true}) {
        iron.isLoop = isLoop;
        iron.MakeStart();
        iron.Show(10);
        Run(1.5); // its show has come to the glow
        EXPECT_TRUE(NeedChild(model, "idle").IsActive());
        // 1.5 of 10 seconds are too few to form the ball, so without isLoop part of it is still
        // missing.
        EXPECT_EQ(missing() == 0, isLoop) << "glowing anew, it is whole";
    }
}

class ShowEffectsTest : public testing::Test {
protected:
    ShowEffectsTest() {
        engine::Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
            if (path == "Lights") return "<object name='lights'/>";
            if (path == "Viewer") return "<object><LightControllerWhenCompare lights='Lights'/></object>";
            if (path == "Pumpkin")
                return "<object><PumpkinEffect effectGun='gun' effectKai='kai'/><Animator><states><state "
                       "name='all'><events><event at='0.15' name='ShowAllEffect'/><event at='0.35' "
                       "name='HideEffectGun'/><event at='0.55' name='HideEffectKai'/></events></state>"
                       "</states></Animator><object name='gun' active='false'/><object name='kai' "
                       "active='false'/></object>";
            return {};
        });
    }
    ~ShowEffectsTest() override {
        engine::World::Quit();
        engine::Layout::SetSource({});
    }
};

TEST_F(ShowEffectsTest, LightsAreOnWhileAnybodyCompares) {
    const auto lights = [] {
        std::string all;
        // Each root of that name adds a word, so a second set would give "on on ".
        for (auto& root : engine::Scene::Active().Roots())
            if (root->name == "lights") all += root->IsActive() ? "on " : "off ";
        return all;
    };
    engine::Object *first = engine::Instantiate("Viewer"), *second = engine::Instantiate("Viewer");
    ASSERT_TRUE(first && second);
    EXPECT_EQ(lights(), "on ") << "one set for both";
    first->SetActive(false);
    EXPECT_EQ(lights(), "on ");
    second->SetActive(false);
    EXPECT_EQ(lights(), "off ");
    first->SetActive(true);
    EXPECT_EQ(lights(), "on ");
}

TEST_F(ShowEffectsTest, AnAnimationSwitchesItsEffects) {
    const engine::Object* model = engine::Instantiate("Pumpkin");
    ASSERT_TRUE(model);
    const engine::Object &gun = NeedChild(*model, "gun"), &kai = NeedChild(*model, "kai");
    std::string seen; // "10 ": the first of them
    for (int i = 0; i < 4; i++) {
        seen += engine::Concat(int(gun.IsActive()), int(kai.IsActive()), " ");
        // Two frames of 0.1 put the looks at 0, 0.2, 0.4 and 0.6 seconds. The events at 0.15, 0.35
        // and 0.55 fall between them: both come on, gun goes, kai goes, which gives 00, 11, 01,
        // 00.
        for (int frame = 0; frame < 2; frame++) engine::World::RunFrame(0.1f, false);
    }
    EXPECT_EQ(seen, "00 11 01 00 ");
}

}
