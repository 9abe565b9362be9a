// Whatever goes wrong in a play, the back key leads to the lobby.
#include "game/data/managers/BowlingChallengeManager.h"
#include "tests/game/play/DamagedFiles.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

class WaysHomeTest : public PlayTest {};

TEST_F(WaysHomeTest, LeadOutOfEachPlayThatCantBegin) {
    const std::pair<const char*, void (*)()> plays[] = {
        {"level", [] { GameFramework::StartSinglePlay(0); }},
        {"challenge", [] { Challenge().TryPlayChallenge(false); }},
        {"drunk bowling", &GameFramework::StartDrunkBowling},
        {"domino", &GameFramework::StartDominoBowling},
        {"strike master", &GameFramework::StartStrikeMaster},
        {"lessons", &GameFramework::StartTutorial},
    };
    for (const char* damaged : {"Scene/Hall/", "SceneSetup/", "Prefab/Ball/", "Prefab/Pin/"})
        for (const auto& [play, start] : plays) {
            SCOPED_TRACE(Concat(play, " without ", damaged));
            UntilShown(EWindow::MainPage);
            CloseWhatCovers();
            {
                const DamagedFiles files(damaged);
                start();
                Until([] {
                    return IsGameState(EGameState::Running) &&
                           UIManager::Instance().InFront() == EFront::Page;
                });
            }
            for (int key = 0; key < 3 && Shown() != EWindow::MainPage; key++) {
                Frames(60);
                Input::PressKey({Key::Back});
                Frames(60);
            }
            ASSERT_EQ(Shown(), EWindow::MainPage);
        }
}

}
