/*
 * Follows the scene behind the lobby as the player's league changes. Entering loads the league's
 * hall, and leaving turns its camera off but keeps the scene, so that the same league finds it
 * again. Another league replaces it, and the old scene is unloaded.
 */
#include "game/simulation/LobbyBackdrop.h"

#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class LobbyBackdropTest : public GameWindowTest {};

TEST_F(LobbyBackdropTest, IsTheHallOfThePlayersLeague) {
    SceneManager& scenes = *Module<SceneManager>::Instance();
    LobbyBackdrop backdrop;
    const auto enter = [&](int league) {
        Player().userEloLevel = league;
        backdrop.OnEnterMainLobby();
        Run(0.5);
        return backdrop.displayScene ? backdrop.displayScene->name : "";
    };
    // Needs a loaded scene, which is why the first name is asserted before it is called.
    const auto isSeen = [&] { return backdrop.displayScene->FindOnRoots<engine::Camera>()->IsActive(); };
    const std::string first = enter(1);
    ASSERT_NE(first, "");
    EXPECT_TRUE(isSeen());
    backdrop.OnLeaveMainLobby();
    EXPECT_FALSE(isSeen());
    const auto same = backdrop.displayScene;
    EXPECT_EQ(enter(1), first);
    EXPECT_EQ(backdrop.displayScene.Get(), same.Get()) << "it isn't loaded again";
    EXPECT_TRUE(isSeen());
    EXPECT_NE(enter(5), first);
    EXPECT_FALSE(scenes.IsSceneLoaded(first));

    { // nobody waits until it is there
        // It is destroyed at the end of this block, before a frame has run. The half second below
        // would be enough to load the hall, so a forgotten load would show.
        LobbyBackdrop shortly;
        Player().userEloLevel = 1;
        shortly.OnEnterMainLobby();
    }
    Run(0.5);
    EXPECT_FALSE(scenes.IsSceneLoaded(first));
}

}
