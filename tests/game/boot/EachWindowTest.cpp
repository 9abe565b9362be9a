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
        ui.CloseAllPopupWindow();
        FillSampleState(); // answers may have changed what samples need
        ui.ShowSample(id);
        Go(kEnters);
    }

    // The next one of this window that nobody has touched yet.
    std::optional<SeenControl> NextControl(EWindow id) {
        const WindowBase* front = UIManager::Instance().Front();
        if (!front || front->WindowId() != id) return {};
        for (const SeenControl& control : SeenControls())
            if (control.window == front && touched.insert(control.name).second) return control;
        return {};
    }

    std::unique_ptr<::Expectation> asksOnce = MakeAsksOnce();
    std::set<std::string> touched, told;
    std::string place;
};

}

TEST_F(EachWindowTest, AsksOnceForEachDeed) {
    constexpr float kAnswers = 0.3f;
    for (const EWindow id : WindowIds()) {
        if (!GetString(id) || Windows::KindOf(id).isLane || id == EWindow::Login) continue;
        for (const char* time : {"first", "second"}) {
            place = Concat(" (", NameOf(id), ", ", time, " opening)");
            Open(id);
        }
        while (const auto control = NextControl(id)) {
            place = Concat(" (", control->name, ")");
            Tap(control->pixels);
            Go(kAnswers);
            if (UIManager::Instance().Front() != control->window) Open(id);
        }
    }
    EXPECT_THAT(told, testing::IsEmpty());
    EXPECT_GT(touched.size(), 300u);
}
