/*
 * Compares the player's money in three places: the texts of the top bar, the numbers that the game
 * holds and those passed in from the server. The comparison needs the main page in front, which
 * IsLobbyQuiet checks together with the sign-in and the loading display.
 */
#include "tools/src/monkey/Balances.h"

#include "engine/canvas/Text.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/Need.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"

using namespace engine;
using namespace game;

bool IsLobbyQuiet() {
    const UIManager& ui = UIManager::Instance();
    return GameFramework::IsLoginSuccess && FrontWindow(EWindow::MainPage) && !ui.loadingShow();
}

std::string DifferenceOfBalances(const StageServers::Money& onServer) {
    const TopBar* bar = NeedFront(EWindow::MainPage).GetInChildren<TopBar>();
    if (!bar) return "";
    const auto [coins, cash] = onServer;
    const UserInfoKeeper& player = Player();
    const auto shown = [bar](const char* name) {
        return NeedInside<engine::Text>(PartOf(bar->Owner(), name), true).Shown();
    };
    const std::string seen = shown("coin") + ", " + shown("cash");
    const std::string due = GameUtil::FormatCurrency(coins) + ", " + GameUtil::FormatCurrency(cash);
    // Numbers and texts must both agree: a bar that still shows an old amount counts as a
    // difference even when the game already knows the new one.
    if (player.coin == coins && player.cash == cash && seen == due) return "";
    return Concat("the balances differ: seen ", seen, ", known ", player.coin, ", ", player.cash,
                  ", on the server ", coins, ", ", cash);
}
