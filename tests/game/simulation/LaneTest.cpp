/*
 * Builds a bowling lane from the game's layouts and tables, plays on it and reads the pins and
 * balls afterwards. The fixture loads the tables, fills the match data and builds the lane, in
 * that order, and its destructor takes everything down again. Tests turn two clocks by hand:
 * Frames() runs the world, which choosing a ball and the look of the meshes wait for, and
 * Physics::Step() moves thrown balls and pins. A test that needs both must turn both. The trail
 * tiers are checked without a lane.
 */
#include "common/tables/GlobalConfigData.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"

#include <gmock/gmock.h>

using namespace game;
using engine::Vec3;
using testing::ElementsAre;

namespace {

const std::filesystem::path kPackage = engine::Assets::PackageFolder(); // before any test changes it

// A whole lane from the game's own layouts and tables, without windows. The player has two balls.
class LaneTest : public testing::Test {
protected:
    LaneTest() {
        engine::SetLogSink([](auto, auto&) {});
        engine::Assets::SetFolders(kPackage, {});
        engine::Layout::SetSource({});
        // Takes away problems still listed from before, so that the check after Build() sees those
        // of this lane alone.
        engine::Layout::TakeProblems();
        auto& hub = Module<GameDataHub>::Create();
        hub.LoadGameConfig<EquipmentData>(kPackage / "Json/Equipment.json");
        hub.LoadGameConfig<GlobalConfigData>(kPackage / "Json/GlobalConfig.json");
        hub.LoadGameConfig<SceneConfigData>(kPackage / "Json/SceneConfig.json");
        auto& keeper = Module<MatchInfoKeeper>::Create();
        keeper.selfPlayer = PlayerInfoInMatch{.Pin = EquipItem{.id = 30}};
        keeper.InitializeTutorial(10, 0, lineUp);

        engine::Physics::SetAutomatic(false);
        lane = RegularBowlingScene::Build();
        EXPECT_THAT(engine::Layout::TakeProblems(), ElementsAre());
        bool ready = false;
        LaneSetup setup = LaneSetup::Of(keeper.sceneConfig);
        setup.startOffset = 0;
        // The callback writes to a local variable, so it has to come while the constructor still
        // runs. The ten frames below, half a second in all, are its time limit.
        lane->Initialize(setup, [&] { ready = true; });
        Frames(10);
        EXPECT_TRUE(ready);
    }
    // The world goes first, while the modules that its objects may use still exist. Then the
    // process-wide switches go back for the next test.
    ~LaneTest() override {
        engine::World::Quit();
        engine::Physics::SetAutomatic(true);
        Module<MatchInfoKeeper>::Destroy();
        Module<GameDataHub>::Destroy();
        engine::SetLogSink({});
    }
    void Frames(int count) {
        while (count-- > 0) engine::World::RunFrame(0.05f, false);
    }
    // And lets it roll for a while, or until it falls into the gutter.
    void ThrowBall(float across, const ThrowParam& thrown) {
        lane->Balls().ResetBall();
        lane->SetBallPositionByHorizonPos(across);
        engine::Physics::Restart();
        lane->bowlingBall().Throw(thrown);
        // At most 300 steps. A ball that enters the gutter ends the loop at that very step, so the
        // caller can take over its movement from there.
        for (int step = 0; step < 300 && !lane->bowlingBall().enterGutter(); step++) engine::Physics::Step();
    }
    // The player's balls roll in, and this one to the start.
    void ChooseBall(int slot) {
        lane->Balls().OnChooseBallEnter(EPlayer::LocalPlayer, Match());
        Frames(20);
        lane->Balls().ChooseBallConfirm(slot, EPlayer::LocalPlayer, Match());
        Frames(10);
    }
    // Looks at the active scene's roots alone, so a ball below another object isn't counted. The
    // pointers are borrowed from the scene.
    static std::vector<const engine::Object*> SeenBalls() {
        std::vector<const engine::Object*> balls;
        for (auto& root : engine::Scene::Active().Roots())
            if (root->IsActive() && root->Get<BowlingBall>()) balls.push_back(root.get());
        return balls;
    }
    // Indices of the pins that are both shown and upright, in the order of the lane's list. A pin
    // that was put away is left out even if it isn't marked as fallen.
    std::vector<int> Standing() {
        std::vector<int> standing;
        for (auto& pin : lane->Pins().bowlingPins())
            if (pin->Owner().IsActive() && !pin->isFallen()) standing.push_back(pin->pinIndex);
        return standing;
    }

    // Slot 0 is ball 11 and slot 1 is ball 42, the number that the tests of choosing look for. As
    // a member it is ready before the constructor's body passes it on.
    const std::vector<EquipItem> lineUp{{.id = 11, .level = 1}, {.id = 42, .level = 1}}; // of each player
    GameFramework framework;
    engine::Handle<RegularBowlingScene> lane;
};

}

TEST_F(LaneTest, PinsFallAndTheOthersStayForTheNextThrow) {
    // Besides the full rack this shows that a pin's index is its place in the list, which the loop
    // below relies on.
    EXPECT_THAT(Standing(), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9));
    // Off the middle, so that some pins fall and some stay. Both are asserted, since remaining[0]
    // needs a pin that stands.
    ThrowBall(0.4f, {.velocityZ = 7});
    EXPECT_TRUE(lane->bowlingBall().isHitPin());
    const std::vector<int> standing = Standing();
    ASSERT_FALSE(standing.empty());
    ASSERT_LT(standing.size(), 10u);

    PinList remaining;
    for (int index : standing) remaining.push_back(lane->Pins().bowlingPins()[index]);
    lane->ResetPins(remaining);
    EXPECT_EQ(Standing(), standing);
    EXPECT_EQ(remaining[0]->Base(), lane->Pins().SpotOf(standing[0]));
    lane->ResetAll();
    EXPECT_EQ(Standing().size(), 10u);
}

TEST_F(LaneTest, PinsKnowWhatTouchedThemFirst) {
    ThrowBall(0, {.velocityZ = 7});
    const PinList& pins = lane->Pins().bowlingPins();
    const BowlingPin& head = *pins[0];
    EXPECT_TRUE(head.isBallTouched);
    EXPECT_LT((head.touchPos - lane->Pins().SpotOf(0).value()).Length(), 0.3f);
    // Touched, but not by the ball: another pin has passed the hit on.
    const auto byPin = [](auto& pin) { return pin->isTouched && !pin->isBallTouched; };
    EXPECT_TRUE(std::ranges::any_of(pins, byPin));
    lane->Pins().ResetPin(0);
    EXPECT_EQ(head.Base(), lane->Pins().SpotOf(0));
    EXPECT_FALSE(head.isFallen());
    EXPECT_LT(Standing().size(), 10u) << "the others lie where they are";
}

TEST_F(LaneTest, ARecordShowsTheSamePictureAfterItsWay) {
    // The order is fixed: the ball if it is shown, then base and top of each shown pin. The ball
    // and ten pins make 1 + 10 * 2 = 21 points, so a different count means that something appeared
    // or vanished at another step.
    const auto picture = [&] {
        std::vector<Vec3> points;
        const engine::Object& ball = lane->bowlingBall().Owner();
        if (ball.IsActive()) points.push_back(ball.Position());
        for (auto& pin : lane->Pins().bowlingPins())
            if (pin->Owner().IsActive()) points.insert(points.end(), {pin->Base(), pin->Top()});
        return points;
    };
    lane->Balls().ResetBall();
    lane->bowlingBall().Throw({.velocityX = 0.03f, .velocityZ = 6.5f});
    TutorialStrikeData record;
    std::vector<std::vector<Vec3>> seen;
    for (int step = 0; step < 150; step++) {
        engine::Physics::Step();
        RecordHit(*lane, record, float(step));
        seen.push_back(picture());
    }
    EXPECT_TRUE(lane->bowlingBall().isHitPin());
    // One overload converts the record and the other converts it back, so whatever gets lost on
    // the way shows up in the replay.
    record = GameUtil::GetStrikeData(GameUtil::GetStrikeData(record));
    lane->ResetAll();
    for (int step = 0; step < 150; step++) {
        ShowRecordedHit(*lane, record, float(step), 1);
        const std::vector<Vec3> shown = picture();
        // Stops on a different count, because the loop below uses one index for both lists.
        ASSERT_EQ(shown.size(), seen[step].size()) << step;
        for (std::size_t i = 0; i < shown.size(); i++)
            ASSERT_LT((shown[i] - seen[step][i]).Length(), 1e-3f) << step << ", " << i;
    }
}

TEST_F(LaneTest, TheHookBendsTheBallsWayAsItsLinePromises) {
    const ThrowParam thrown{.velocityX = -0.3f, .velocityZ = 6, .acceleration = 0.3f};
    lane->Balls().ResetBall();
    // Read after the reset and before the throw, as the predicted path begins here. Fifty steps
    // are held against the path's point for 1, so one step stands for 1 / 50 = 0.02 of that
    // measure.
    const Vec3 from = lane->bowlingBall().Owner().Position();
    lane->bowlingBall().Throw(thrown);
    for (int step = 0; step < 50; step++) engine::Physics::Step();
    EXPECT_LT((lane->bowlingBall().Owner().Position() - lane->Geometry().PathPoint(from, thrown, 1)).Length(),
              0.005f);
    EXPECT_FALSE(lane->IsBallTooSlow());
}

TEST_F(LaneTest, ABallInTheGutterRunsAlongItPastThePins) {
    ThrowBall(-0.4f, {.velocityX = -0.5f, .velocityZ = 6});
    BowlingBall& ball = lane->bowlingBall();
    ASSERT_TRUE(ball.enterGutter());
    lane->Pins().SetNotCollidable();
    ball.GutterMove(ball.Body().Velocity());
    ball.SetGutterMoveLimit(lane->GetRemoveGutterCollider());
    // The throw went to the negative side, so minus two to the right drives the ball further out.
    // The movement along the gutter has to keep it within 0.05 of -gutterOffset all the same.
    ball.Body().SetVelocity(ball.Body().Velocity() + Vec3::Right() * -2.f); // pushed outwards
    while (ball.Owner().IsActive() && !lane->IsBallExceedFloorEnd()) {
        engine::Physics::Step();
        EXPECT_NEAR(lane->Geometry().Across(ball.Owner().Position()), -lane->Geometry().gutterOffset, 0.05f);
    }
    EXPECT_FALSE(ball.isHitPin());
    EXPECT_EQ(Standing().size(), 10u);
}

TEST_F(LaneTest, TheChosenBallRollsToTheStartAndTheOthersLeave) {
    int told = 0;
    auto complete = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([&] { told++; });
    ChooseBall(1);
    const BowlingBall& ball = lane->bowlingBall();
    EXPECT_EQ(ball.configId, 42);
    ASSERT_TRUE(Match().curChooseBall());
    EXPECT_EQ(Match().curChooseBall()->id, 42);
    // The start lies on the floor while the ball's position is its centre, so the two differ by
    // one radius upwards.
    const Vec3 fromStart = ball.Owner().Position() - lane->GetBallStartPosition();
    EXPECT_LT((fromStart - Vec3::Up() * ball.realRadius()).Length(), 1e-4f);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(SeenBalls().size(), 1u);
}

TEST_F(LaneTest, TheOpponentsBallsWaitForTheirOrder) {
    Match().opponent = PlayerInfoInMatch{.BallList = lineUp};
    BallController& balls = lane->Balls();
    EXPECT_FALSE(balls.OnChooseBallEnter(EPlayer::RemotePlayer, Match()));
    // With the order {1, 0}, slot 0 shows entry 1 of the line-up. Confirming slot 0 therefore
    // gives ball 42, not 11.
    EXPECT_TRUE(balls.OnChooseBallEnter(EPlayer::RemotePlayer, Match(), {1, 0}));
    balls.ChooseBallConfirm(0, EPlayer::RemotePlayer, Match());
    EXPECT_EQ(lane->bowlingBall().configId, 42);
}

TEST_F(LaneTest, EveryBallOfALineUpLiesOnTheFloor) {
    Match().opponent = PlayerInfoInMatch{.BallList = lineUp};
    // The local player has two turns with the opponent's between them, so the last turn shows
    // balls again, one of which has been in the pit.
    for (const EPlayer player : {EPlayer::LocalPlayer, EPlayer::RemotePlayer, EPlayer::LocalPlayer}) {
        lane->Balls().HideAllBall();
        lane->Balls().OnChooseBallEnter(player, Match(), {1, 0});
        Frames(20);
        EXPECT_EQ(SeenBalls().size(), 2u);
        for (const engine::Object* ball : SeenBalls())
            for (const auto* mesh : ball->AllInChildren<engine::MeshView>()) {
                EXPECT_TRUE(mesh->castsShadow);
                EXPECT_EQ(mesh->reflection, engine::Reflection::Shown);
            }
        lane->Balls().ChooseBallConfirm(0, player, Match());
        Frames(10);
        // Down there a ball loses its shadow and reflection. The frame lets that happen, and this
        // player's next turn must bring both back.
        lane->bowlingBall().ResetPosition({0, -0.3f, 11.3f}); // into the pit
        Frames(1);
    }
}

TEST_F(LaneTest, PinsWithoutASpotStayOff) {
    // Pins 0, 1 and 2 get spots at x = 0, 0.3 and 0.6, the others none. It has to be replaced
    // before ResetAll(), which places the pins anew.
    lane->parsePinPos = [](int pin) {
        return pin < 3 ? std::optional(Vec3{0.3f * float(pin), 0, 10}) : std::nullopt;
    };
    lane->ResetAll();
    EXPECT_THAT(Standing(), ElementsAre(0, 1, 2));
}

TEST_F(LaneTest, SlidesTheBallNoFurtherThanAllowed) {
    lane->Balls().ResetBall();
    const Vec3 from = lane->bowlingBall().Owner().Position();
    lane->HorizonMoveBall(from, 0.7f);
    EXPECT_NEAR(lane->GetBallHorizonNormalizePos(), 0.05f, 1e-4f) << "one frame's way";
    // At 0.05 a call, 14 calls would be enough for 0.7. So the stop at 0.5 comes from the limit
    // and not from too few calls.
    for (int i = 0; i < 20; i++) lane->HorizonMoveBall(from, 0.7f);
    EXPECT_NEAR(lane->GetBallHorizonNormalizePos(), 0.5f, 1e-4f);
}

TEST(BallTrail, GrowsWithQualityAndLevel) {
    using enum EquipQuality;
    // The columns are levels 0-3, 4-7, 8-11 and 12-15. From C upwards the tier grows by one every
    // four levels until it is 4, while D stays at 0. For B at level 9, 9 / 4 = 2 picks the third
    // entry, which is 4.
    constexpr std::pair<EquipQuality, std::array<int, 4>> kTiers[] = {
        {D, {0, 0, 0, 0}}, {C, {1, 2, 3, 4}}, {B, {2, 3, 4, 4}}, {A, {3, 4, 4, 4}}, {S, {4, 4, 4, 4}}};
    for (const auto& [quality, tiers] : kTiers)
        for (int level = 0; level < 16; level++)
            EXPECT_EQ(BallTrailTier(quality, level), tiers[std::size_t(level / 4)])
                << int(quality) << ", " << level;
}

TEST_F(LaneTest, BetterBallsDrawATrail) {
    constexpr int kIronheart = 70, kPebble = 42;
    Match().InitializeTutorial(10, 0, {{.id = kPebble, .level = 1}, {.id = kIronheart, .level = 1}});
    for (const bool isBetter : {false, true}) {
        SCOPED_TRACE(isBetter);
        ChooseBall(isBetter ? 1 : 0);
        lane->Balls().SetTrailVisible();
        BowlingBall& ball = lane->bowlingBall();
        // An assertion, because the better ball's trail is dereferenced below.
        ASSERT_EQ(bool(ball.ballTrail), isBetter);
        const auto& mesh = *ball.Owner().GetInChildren<engine::MeshView>();
        engine::Physics::Restart();
        ball.Throw({.velocityZ = 7});
        // Steps move the ball, and the one frame afterwards lets mesh and trail catch up with it.
        // It gives up after 1000 steps, so a ball that gets stuck can't hang the test.
        const auto rollUntil = [&](auto reached) {
            for (int i = 0; i < 1000 && !reached(ball.Owner().Position()); i++) engine::Physics::Step();
            Frames(1);
        };
        rollUntil([](Vec3 place) { return place.z > 0; });
        EXPECT_TRUE(mesh.castsShadow);
        EXPECT_EQ(mesh.reflection, engine::Reflection::Shown);
        if (isBetter) {
            const engine::Object& trail = ball.ballTrail->Owner();
            EXPECT_TRUE(trail.IsActive());
            const Vec3 foot = ball.Owner().Position() - Vec3::Up() * ball.realRadius();
            EXPECT_LT((trail.Position() - foot).Length(), 0.01f);
        }
        rollUntil([&](Vec3 place) { return lane->Geometry().Height(place) < 0; });
        EXPECT_FALSE(mesh.castsShadow) << "it fell into the pit";
        EXPECT_EQ(mesh.reflection, engine::Reflection::Hidden);
    }
}
