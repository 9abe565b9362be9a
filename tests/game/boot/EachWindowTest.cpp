// Opens every window of the whole game twice, and touches each of its controls. Meanwhile a few expectations
// watch (tools/stage/expectations), which tell what players would take for a fault.
#include "game/boot/SampleState.h"
#include "tests/game/play/PlayTest.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"

#include <set>

using namespace engine;
using namespace game;

// Each is defined by EXPECTATION in the file of its name.
std::unique_ptr<::Expectation> MakeAsksOnce();
std::unique_ptr<::Expectation> MakeBalances();
std::unique_ptr<::Expectation> MakeSameWhenOpenedAgain();
std::unique_ptr<::Expectation> MakeSoundsEnd();

class EachWindowTest : public PlayTest {
protected:
    EachWindowTest() : PlayTest(StageServers::Outside::Nobody, kMatchesBefore) {
        for (auto make : {MakeAsksOnce, MakeBalances, MakeSameWhenOpenedAgain, MakeSoundsEnd}) {
            expectations.push_back(make());
            expectations.back()->tell = [this](const std::string& fault) { faults.insert(fault + place); };
        }
    }
    static void SetUpTestSuite() { PrepareToSuppose(); }

    // Some need a lane, some a sign-in that hasn't been, and makers' tools may do anything.
    static bool CanBeOpened(EWindow id) {
        const bool isLeftOut = id == EWindow::Login || id == EWindow::Log || id == EWindow::SetRoute ||
                               id == EWindow::TestMessage;
        return GetString(id) && !Windows::KindOf(id).isLane && !isLeftOut;
    }
    void OpenTwice(EWindow id) {
        for (const char* time : {"first", "second"}) {
            place = Concat(" (", NameOf(id), ", ", time, " opening)");
            Open(id);
        }
    }
    void TouchAllControls(EWindow id) {
        constexpr float kAnswers = 0.3f; // seconds
        while (const auto control = NextControl(id)) {
            place = Concat(" (", control->name, ")");
            const WindowBase* front = UIManager::Instance().Front();
            Tap(control->pixels);
            GoAndLook(kAnswers);
            // The server has other balls for this one than the sample.
            const bool canRest = id != EWindow::BowlingChallenge;
            if (HasLastingChanged() && canRest) LookAtRest(); // at whatever is in front now
            if (UIManager::Instance().Front() != front) Open(id);
        }
    }
    void Leave(EWindow id) {
        constexpr float kFades = 4; // seconds
        place = Concat(" (after ", NameOf(id), ")");
        UIManager::Instance().BackToMainPage();
        GoAndLook(1);      // until the lobby is there
        GoAndLook(kFades); // SoundsEnd tells what is still heard by then
    }

    std::set<std::string> touched; // controls
    std::set<std::string> faults;  // what the expectations have told, each with its place

private:
    static constexpr int kMatchesBefore = 20; // so that the player has some of all

    void Open(EWindow id) {
        constexpr float kEnters = 1; // seconds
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
        GoAndLook(kEnters);
        LookAtRest();
    }
    void GoAndLook(float seconds) {
        Go(seconds);
        // A look after all the frames will do: what these expectations look for lasts.
        for (auto& expectation : expectations) expectation->EachFrame();
    }
    void LookAtRest() {
        if (!ComeToRest()) return;
        for (auto& expectation : expectations) expectation->AtRest();
    }
    bool HasLastingChanged() { // since the last time
        std::string now = Lasting();
        const bool hasChanged = now != lasting;
        lasting = std::move(now);
        return hasChanged;
    }
    // The next one of this window that nobody has touched yet. It counts as touched from now on.
    std::optional<SeenControl> NextControl(EWindow id) {
        for (const SeenControl& control : SeenControls())
            if (control.window && control.window->WindowId() == id && touched.insert(control.name).second)
                return control;
        return {};
    }

    std::vector<std::unique_ptr<::Expectation>> expectations;
    std::string place;   // what the test does now, as part of a fault
    std::string lasting; // see Lasting
};

TEST_F(EachWindowTest, DoesWhatPlayersTakeForGranted) {
    for (const EWindow id : WindowIds()) {
        if (!CanBeOpened(id)) continue;
        OpenTwice(id);
        TouchAllControls(id);
        Leave(id);
    }
    EXPECT_THAT(faults, testing::IsEmpty());
    EXPECT_GT(touched.size(), 200u) << "most windows have some controls";
}
