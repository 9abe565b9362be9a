// A key or a finger in the moment in which a window leaves.
#include "common/records/FunPlayRecords.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

class BackKeyTest : public PlayTest {
protected:
    static void OpenFunMode() {
        UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
        UntilShown(EWindow::FunPlayChooseMode);
        const FunPlayInfo* drunk = FunPlays().GetFunPlayInfo(FunPlayType::drunkBowling);
        ASSERT_TRUE(drunk);
        Press(PartOf(Find(drunk->isOpen ? "drunk" : "domino"), "play"));
        UntilShown(EWindow::FunPlayStart);
    }
    static void OpenLevel() {
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
        UntilShown(EWindow::ChooseLevel);
        SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Tables().GetLevelConfig(0));
        Frames(30);
    }
    static bool IsInLobby() { return Shown() == EWindow::MainPage && IsGameState(EGameState::Running); }
    static Object* GiveUpButton() { // in front; null: there is none
        for (const char* name : {"giveUp", "exit"})
            if (Object* button = InFront().FindDeep(name); button && button->IsActive()) return button;
        return nullptr;
    }
    // As a player would who wants to get out.
    static void Leave() {
        for (int tries = 0; tries < 12 && !IsInLobby(); tries++) {
            if (Object* button = GiveUpButton())
                Press(*button);
            else
                GoBack();
            Frames(60);
        }
    }
};

}

TEST_F(BackKeyTest, AfterStartItLeavesNoDeadLane) {
    const std::pair<void (*)(), int> cases[] = {{OpenFunMode, 6}, {OpenFunMode, 12}, {OpenLevel, 3},
                                                {OpenLevel, 10},  {OpenLevel, 16},   {OpenLevel, 40}};
    for (const auto& [open, frames] : cases) {
        SCOPED_TRACE(frames);
        ASSERT_NO_FATAL_FAILURE(open());
        Press("start");
        Frames(frames);
        GoBack();
        Frames(200);
        Leave();
        ASSERT_TRUE(IsInLobby()) << NameOf(Shown());
    }
}

TEST_F(BackKeyTest, AButtonThatIsHeldWhileItsWindowLeavesDoesNothing) {
    UIManager::Instance().ShowWindow(EWindow::Tournament);
    UntilShown(EWindow::Tournament);
    Until([] { return Find("start").IsActive(); });
    Frames(60);
    const Vec2 place = WhereReached(Find("start").Need<Button>()).value();
    Input::Press(0, place);
    Frames(3);
    GoBack();
    Frames(2);
    Input::Release(0, place);
    Frames(200);
    EXPECT_TRUE(IsInLobby()) << NameOf(Shown());
    EXPECT_EQ(Cups().tournamentInfo->stage, EStage::NotEnter);
}
