#include "engine/platform/Input.h"
#include "game/core/audio/SoundLibrary.h"
#include "game/core/log/GameLog.h"
#include "game/ui/guide/Guide.h"
#include "tests/game/makers/MakersTest.h"

#include <set>

using namespace engine;
using namespace testing;

namespace game {

namespace {

class TestScenesTest : public MakersTest {
protected:
    TestScenesTest() { OpenMenu(); }
    ~TestScenesTest() override { GameLog::isError = false; }
    void OpenMenu() {
        Open(EWindow::Log);
        Tap("tryScenes");
    }
    void Begin(std::string_view name) {
        Tap(Find(name));
        Run(0.1);
    }
};

}

TEST_F(TestScenesTest, EachBeginsAndEnds) {
    std::vector<std::string> names;
    for (auto& button : Find("names").Children()) names.push_back(button->name);
    ASSERT_GT(names.size(), 20u);
    for (const std::string& name : names) {
        if (name == "BallPinModifier" || name == "ImpulseKeyTest" || name == "LevelEditor")
            continue; // on a lane
        Begin(name);
        ASSERT_EQ(Find("stage").Children().size(), 1u) << name;
        EXPECT_EQ(TextOf("scenes/title"), name);
        if (name == "GuideViewTest") Tap("guided");
        Back();
        EXPECT_TRUE(Find("menu").IsActive()) << name;
        EXPECT_TRUE(Find("stage").Children().empty()) << name;
    }
    errors.clear(); // the test's server has no files to download
    Back();
    EXPECT_TRUE(Find("log").IsActive());
    Back();
    EXPECT_FALSE(IsOpen(EWindow::Log));
}

TEST_F(TestScenesTest, LeadThroughTheEquipment) {
    const Object& spotlight = NeedDeep(NeedChild(ui->Owner(), "guide"), "centre");
    for (const auto& [key, isBegun] :
         {std::pair('l', &GuideManager::guidingEquip), {'p', &GuideManager::guidingEquipPin}}) {
        Begin("EquipGuideTest");
        Input::PressKey({.letter = key});
        Run(3);
        EXPECT_TRUE(*isBegun) << key;
        EXPECT_TRUE(spotlight.IsActive()) << key;
        GuideManager::Reset();
        OpenMenu();
    }
}

TEST_F(TestScenesTest, SoundsHaveNamesAndTakeTurns) {
    Begin("SmallPartsTest");
    const auto& sounds = Find("stage").Children().at(0)->Need<SoundLibrary>();
    std::set<std::shared_ptr<engine::AudioClip>> heard;
    for (int i = 0; i < 100; i++) heard.insert(sounds.GetClipFromName("pins"));
    EXPECT_THAT(heard, AllOf(SizeIs(3), Not(Contains(nullptr))));
    EXPECT_EQ(sounds.GetClipFromName("nobody's"), nullptr);
}

TEST_F(TestScenesTest, ShowWhatTheyLogAndTakeKeys) {
    Begin("TestClick");
    Tap("click");
    GameLog::Log("<color=yellow>in colour</color>");
    Run(0.1);
    EXPECT_THAT(TextOf("written"),
                AllOf(HasSubstr("hello world"), HasSubstr("in colour"), Not(HasSubstr("<"))));
    Back();
    Begin("ScrollTest");
    Input::PressKey({.letter = 'g'});
    Run(0.1);
    EXPECT_THAT(TextOf("written"), AllOf(HasSubstr("G"), Not(HasSubstr("hello"))));
    Back();
    Begin("LogCallbackTest");
    for (const char* button : {"exception", "null", "float"}) Tap(button);
    Run(0.1);
    EXPECT_EQ(TextOf("count"), "Count: 2");
    EXPECT_THAT(errors, SizeIs(2));
    errors.clear();
}

}
