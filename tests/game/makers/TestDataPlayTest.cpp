#include "game/makers/TestDataPlay.h"
#include "common/tables/MatchTables.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Files.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Toggle.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/cells/EquipItemView.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

class TestDataPlayTest : public PlayTest {
protected:
    TestDataPlayTest() : before(BowlingPlayConfig()) {
        Start();
        Press("shown");
    }
    ~TestDataPlayTest() override {
        BowlingPlayConfig() = before;
        TestDataPlay::isFree = false;
        TestDataPlay::numbers.reset();
    }

    static void Start() {
        GameFramework::StartTestDataPlay();
        Until([] { return Shown() == EWindow::TestDataPlay && Play().currentThrow == 1; });
    }
    static void Write(const char* field, const char* text) { Find(field).Need<InputField>().Set(text); }
    static TestDataPlay& Play() { return *Module<TestDataPlay>::Instance(); }
    static std::vector<Vec3> Pins() {
        std::vector<Vec3> places;
        for (auto& pin : Lane().Pins().bowlingPins())
            if (pin->Owner().IsActive()) places.push_back(pin->Base());
        return places;
    }
    static void SetCount(const char* count) {
        Write("pinNumber", count);
        Press("setNumber");
        Frames(20);
    }

    const BowlingPlayDataConfiguration before;
};

}

TEST_F(TestDataPlayTest, ThrowsByNumbersWithoutAnEnd) {
    Find("touchY").Need<Slider>().Set(0.75f);
    Find("touchX").Need<Slider>().Set(-0.5f);
    Find("ballPos").Need<Slider>().Set(1);
    Frames(1);
    EXPECT_GT(Play().throwParam.velocityX, 0);
    EXPECT_NEAR(Play().throwParam.velocityZ, BowlingPlayConfig().ballVelZMax, 0.01f);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), Tuning().ballHorizonRange, 0.01f);
    Find("touchX").Need<Slider>().Set(0);
    Find("ballPos").Need<Slider>().Set(0);
    for (int next : {2, 1}) { // in pairs, each at a full rack
        Press("throw");
        Frames(2);
        Until([&] { return Play().currentThrow == next; });
        EXPECT_EQ(Play().currentRound, 1);
        EXPECT_EQ(Pins().size(), 10u);
    }
    const auto bytes = ReadFile(Assets::WritableFolder() / "StrikeData.txt");
    const TutorialStrikeData kept = GameUtil::GetStrikeData(bytes.value());
    constexpr float kOneFrame = 0.25f; // of its way
    EXPECT_NEAR(kept.ballThrowPos.z, Lane().GetBallStartPosition().z, kOneFrame);
    const Vec3 hit = kept.SampleBallMovePos(kept.ballHitPinTime()), headPin = Pins()[0];
    EXPECT_LT((hit - headPin).Length(), 0.5f) << "what comes before follows from the throw";
    EXPECT_GT(kept.finishTime, kept.ballHitPinTime());
}

TEST_F(TestDataPlayTest, ThePointerTurnsTheThrowAside) {
    float before = 1;
    for (const float angle : {-30.f, -10.f, -3.f, 0.f, 3.f, 10.f, 30.f}) {
        BowlingPlayConfig().curPointerAngle = angle;
        Frames(1);
        const float aside = Play().throwParam.velocityXOffset;
        EXPECT_LT(aside, before) << angle;
        before = aside;
        if (angle == 0) {
            EXPECT_EQ(aside, 0);
        }
    }
}

TEST_F(TestDataPlayTest, OwnWeightsLastAsLongAsTheyAreWanted) {
    const float usual = Lane().bowlingBall().Body().Mass();
    for (const char* text : {"9.5", "heavy"}) Write("ballMass", text);
    Frames(1);
    EXPECT_EQ(Lane().bowlingBall().Body().Mass(), usual);
    Toggle& free = *Find("toggle").GetInChildren<Toggle>();
    Press(free.Owner());
    Frames(1);
    EXPECT_EQ(Lane().bowlingBall().Body().Mass(), 9.5f);
    Press(free.Owner());
    Frames(1);
    EXPECT_EQ(Lane().bowlingBall().Body().Mass(), usual);
}

TEST_F(TestDataPlayTest, AnyBallAndPinsCanBeTaken) {
    constexpr int kIronheart = 70, kHouse = 30, kMarble = 39;
    const auto take = [](const char* tab, std::initializer_list<int> ids) {
        Press("loadBallAndPin");
        Frames(60);
        const Object& choice = InFront();
        for (Text* text : choice.AllInChildren<Text>(false))
            if (text->Shown() == tab) Press(text->Owner().GetInParents<Toggle>()->Owner());
        for (const int id : ids)
            for (EquipItemView* card : choice.AllInChildren<EquipItemView>(false))
                if (card->equipConfig && card->equipConfig->id == id) {
                    Press(card->Owner());
                    break;
                }
        for (Button* button : choice.AllInChildren<Button>(false))
            if (button->Owner().name == "use") Press(button->Owner());
        Frames(60);
    };
    take("Balls", {kIronheart});
    EXPECT_EQ(Lane().bowlingBall().configId, kIronheart);
    take("Pins", {kHouse});
    const float usual = PinMass();
    take("Pins", {kMarble});
    EXPECT_NEAR(PinMass(), usual + 0.1f, 0.001f) << "they are heavier";
    EXPECT_EQ(Lane().bowlingBall().configId, kIronheart);
}

TEST_F(TestDataPlayTest, PinsWeighWhatTheyDoInMatches) {
    const auto& pins = RowOf<EquipmentData>(EquipDataKeeper::TestModel().pinId);
    EXPECT_NEAR(PinMass(), RowOf<SceneConfigData>(0).pinWeight + 0.1f * float(pins.weightShow), 0.001f);
    EXPECT_THAT(TextOf("infoTxt"), testing::HasSubstr(Format("massInScene:{0:F2}", PinMass())));
}

TEST_F(TestDataPlayTest, TakesChangedNumbersWithoutARestart) {
    const float before = PinMass();
    Press("close");
    UntilShown(EWindow::MainPage);
    auto rows = Tables().GetAllData<EquipmentData>();
    for (EquipmentData& row : rows) row.weightShow += 2;
    const auto changed = Assets::WritableFolder() / "changed";
    ASSERT_TRUE(GameDataHub::Save(changed / "Json/Equipment.json", rows));
    Assets::SetDownloads(changed);
    Assets::UseDownloads(true);
    Start();
    Frames(5);
    EXPECT_NEAR(PinMass(), before + 0.2f, 0.001f);
}

TEST_F(TestDataPlayTest, NeedsNoServer) {
    GameFramework::ReloadGame();
    servers->transport.isDown = true;
    UntilShown(EWindow::Login);
    Start();
    EXPECT_FALSE(GameFramework::IsLoginSuccess);
    Press("throw");
    Until([] { return Play().currentThrow == 2; });
    servers->transport.isDown = false;
    Press("close");
    UntilShown(EWindow::MainPage);
    EXPECT_TRUE(GameFramework::IsLoginSuccess);
}

TEST_F(TestDataPlayTest, EditsSavesAndLoadsLayouts) {
    Press("newPinConfig");
    Frames(20);
    const auto first = Pins();
    ASSERT_EQ(first.size(), 10u);
    SetCount("12");
    auto now = Pins();
    ASSERT_EQ(now.size(), 12u);
    for (std::size_t i = 0; i < 10; i++) EXPECT_LT((now[i] - first[i]).Length(), 0.001f);
    for (const char* wrong : {"-1", "0", "many"}) SetCount(wrong);
    EXPECT_EQ(Pins().size(), 12u);
    SetCount("8");
    Write("pinConfigName", "eight");
    now = Pins();
    Press("save");
    SetCount("3");
    EXPECT_EQ(Pins().size(), 3u);
    Press("load");
    Frames(20);
    const auto loaded = Pins();
    ASSERT_EQ(loaded.size(), now.size());
    for (std::size_t i = 0; i < now.size(); i++) EXPECT_LT((now[i] - loaded[i]).Length(), 0.001f);
    EXPECT_EQ(Find("pinConfigName").Need<InputField>().Value(), "eight");
    SetCount("5");
    ASSERT_TRUE(WriteFile(Assets::WritableFolder() / "PinShapes.json", "no layouts"));
    Press("load");
    Frames(20);
    EXPECT_EQ(Pins().size(), now.size()) << "those of the last readable file come back";

    Write("verticalVelMax", "5");
    EXPECT_EQ(BowlingPlayConfig().ballVelZMax, 5);
    Press("close");
    UntilShown(EWindow::MainPage);
    EXPECT_FALSE(Module<TestDataPlay>::Instance());
    EXPECT_EQ(BowlingPlayConfig().ballVelZMax, before.ballVelZMax) << "other plays know nothing of it";
    EXPECT_EQ(TestDataPlay::numbers.value().ballVelZMax, 5) << "the next test play does";
}
