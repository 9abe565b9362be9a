// The game as a whole: its stack of states, and the ways from one to another that everybody may use, such as
// beginning a play, restarting and quitting. GameBoot makes it, calls Initialize once, Update in each frame
// and Dispose at the end; a restart replaces it by a new one. Most of it is defined in game/boot:
// PlayStarts.cpp begins plays, Leaving.cpp asks before they are left, and GameFramework.cpp has the rest.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/state/GameState.h"
#include "game/core/state/StateManager.h"

namespace game {

struct DailyChallengeCfg;

// What is at stake when the player leaves a play or its result.
struct Stake {
    // A question for the player that names what leaving costs now; empty while it costs nothing.
    std::function<std::string()> price = {};
    // Tells the server what it has yet to hear, such as that a level is won, and then calls `then`. False if
    // there is nothing to tell: `then` isn't called.
    std::function<bool(std::function<void()> then)> lastWord = {};
};

class GameFramework final : public StateOwner {
public:
    GameFramework();
    ~GameFramework() override;
    void Initialize();
    void Update(); // once a frame: states, then requests
    void Dispose();

    // Null before the game has started.
    static StateManager* gameStateManager();
    static inline bool IsLoginSuccess = false; // from the sign-in to the next restart

    // For tasks that belong to no object. They go on whatever windows and states end, also after a restart.
    static engine::TaskHandle RunTask(engine::Task task);

    // ---- plays. Each takes the place of the windows.
    static void StartSinglePlay(int levelId); // the first level is 0
    // The match that MatchInfoKeeper describes. Calls back shortly before the players are introduced.
    static void StartChallenge(std::function<void()> callback = {});
    static void StartMatchPlay(); // the same match, but over HTTP; for makers
    static void StartDrunkBowling();
    static void StartDominoBowling();
    static void StartStrikeMaster();
    static void StartBowlingChallenge(const DailyChallengeCfg& config);
    static void StartTestDataPlay(); // for makers
    static void StartTutorial();
    static void FinishTutorial(); // goes on to the lobby

    // ---- ending all that goes on, without a question
    // Restarts the game, which then signs in anew. Also whatever ends by this may call it.
    static void ReloadGame();
    static void ReloadWithNotice(std::string text); // and the sign-in window then tells the player why
    static inline std::string reloadNotice;         // that text; the sign-in window takes it
    static void QuitGame();

    // ---- ending it when the player has agreed to what that costs
    // The stake counts as long as what this gives is held; of several, the latest does.
    [[nodiscard]] static std::shared_ptr<void> Hold(Stake stake);
    static std::string PriceOfLeaving(); // the question of the stake; empty if leaving costs nothing
    // Asks that question, and calls `leave` if the player agrees. Calls it at once if leaving costs nothing.
    static void AskToLeave(std::function<void()> leave);
    // The window's close button, or the system, wants to end the program. True if it may end at once. If
    // not, the game quits by itself once the player has agreed, and the server has heard what it has yet to
    // hear. Who closes the window a second time doesn't wait for either.
    static bool MayQuit(bool byPlayer = true);
    // MayQuit sets it when the program ends without a question, such as with the computer.
    static inline bool isShutDown = false;
    static void SignInAnew(); // restarts after the same question

private:
    static void UpdateLeaving(); // notes that the player has seen the question
    StateManager states{this};
};

}
