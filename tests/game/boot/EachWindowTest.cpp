// Every window in the whole game: opened twice, and each of its controls touched.
#include "game/boot/SampleState.h"
#include "game/ui/framework/UIManager.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Hands.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

std::unique_ptr<::Expectation> MakeAsksOnce();

namespace {

class EachWindowTest : public PlayTest {
protected:
    EachWindowTest() : PlayTest(StageServers::Outside::Nobody, 20) {
        asksOnce->tell = [this](const std::string& fault) { told.insert(fault + place); };
    }

    void Open(EWindow id) {
        constexpr float kEnters = 1;
        UIManager& ui = UIManager::Instance();
        const bool isHome = !RegularBowlingScene::Instance() && ui.GetTop() && GameFramework::IsLoginSuccess;
        if (!isHome) {
            GameFramework::ReloadGame();
            Until([] { return GameFramework::IsLoginSuccess; });
        }
        ui.ClearStage();
        FillSampleState(); // answers may have changed what samples need
        ui.ShowSample(id);
        Watch(kEnters);
    }
    void Watch(float seconds) {
        Go(seconds);
        asksOnce->EachFrame();
    }

    // The next one of this window that nobody has touched yet.
    std::optional<SeenControl> NextControl(EWindow id) {
        for (const SeenControl& control : SeenControls())
            if (control.window && control.window->WindowId() == id && touched.insert(control.name).second)
                return control;
        return {};
    }

    std::unique_ptr<::Expectation> asksOnce = MakeAsksOnce();
    std::set<std::string> touched, told;
    std::string place;
};

}

TEST_F(EachWindowTest, AsksOnceForEachDeed) {
    constexpr float kAnswers = 0.3f;
    const std::set<EWindow> left{EWindow::Login, EWindow::Log, EWindow::SetRoute,
                                 EWindow::TestMessage}; // or makers'
    for (const EWindow id : WindowIds()) {
        if (!GetString(id) || Windows::KindOf(id).isLane || left.contains(id)) continue;
        for (const char* time : {"first", "second"}) {
            place = Concat(" (", NameOf(id), ", ", time, " opening)");
            Open(id);
        }
        while (const auto control = NextControl(id)) {
            place = Concat(" (", control->name, ")");
            const WindowBase* front = UIManager::Instance().Front();
            Tap(control->pixels);
            Watch(kAnswers);
            if (UIManager::Instance().Front() != front) Open(id);
        }
    }
    EXPECT_THAT(told, testing::IsEmpty());
    constexpr std::size_t kMany = 200; // controls
    EXPECT_GT(touched.size(), kMany);
}
