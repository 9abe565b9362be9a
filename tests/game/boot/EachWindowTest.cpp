// Every window in the whole game: opened twice, and each of its controls touched.
#include "game/boot/SampleState.h"
#include "game/ui/framework/UIManager.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"

#include <set>

using namespace engine;
using namespace game;

std::unique_ptr<::Expectation> MakeAsksOnce(), MakeBalances(), MakeSameWhenOpenedAgain(), MakeSoundsEnd();

namespace {

class EachWindowTest : public PlayTest {
protected:
    EachWindowTest() : PlayTest(StageServers::Outside::Nobody, 20) {
        for (auto make : {MakeAsksOnce, MakeBalances, MakeSameWhenOpenedAgain, MakeSoundsEnd}) {
            expectations.push_back(make());
            expectations.back()->tell = [this](const std::string& fault) { told.insert(fault + place); };
        }
    }
    static void SetUpTestSuite() { PrepareToSuppose(); }

    void Open(EWindow id) {
        constexpr float kEnters = 1;
        UIManager& ui = UIManager::Instance();
        const bool isHome = !RegularBowlingScene::Instance() && ui.GetTop() && GameFramework::IsLoginSuccess;
        if (!isHome) {
            GameFramework::ReloadGame();
            Until([] { return GameFramework::IsLoginSuccess; });
        }
        if (WindowBase* chest = ui.GetPopupWindow(EWindow::OpenBox)) chest->Close(); // else it comes again
        ui.ClearStage();
        FillSampleState(); // answers may have changed what samples need
        ui.ShowSample(id);
        Watch(kEnters);
        LookAtRest();
    }
    void Watch(float seconds) {
        Go(seconds);
        for (auto& expectation : expectations) expectation->EachFrame();
    }
    void LookAtRest() {
        if (!ComeToRest()) return;
        for (auto& expectation : expectations) expectation->AtRest();
    }

    // The next one of this window that nobody has touched yet.
    std::optional<SeenControl> NextControl(EWindow id) {
        for (const SeenControl& control : SeenControls())
            if (control.window && control.window->WindowId() == id && touched.insert(control.name).second)
                return control;
        return {};
    }

    std::vector<std::unique_ptr<::Expectation>> expectations;
    std::set<std::string> touched, told;
    std::string place, lasting;
};

}

TEST_F(EachWindowTest, DoesWhatPlayersTakeForGranted) {
    constexpr float kAnswers = 0.3f, kFades = 4;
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
            const bool isDeed = Lasting() != std::exchange(lasting, Lasting());
            if (isDeed && id != EWindow::BowlingChallenge) // where the server has other balls than the sample
                LookAtRest();                              // at whatever is in front now
            if (UIManager::Instance().Front() != front) Open(id);
        }
        place = Concat(" (after ", NameOf(id), ")");
        UIManager::Instance().BackToMainPage();
        Watch(1);
        Watch(kFades);
    }
    EXPECT_THAT(told, testing::IsEmpty());
    constexpr std::size_t kMany = 200; // controls
    EXPECT_GT(touched.size(), kMany);
}
