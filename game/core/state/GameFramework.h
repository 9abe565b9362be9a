// The application: its states and the services that outlast them. A restart replaces it whole.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/state/GameState.h"
#include "game/core/state/StateManager.h"

namespace game {

struct DailyChallengeCfg;

// What the player would lose by leaving.
struct Stake {
    std::function<std::string()> price = {}; // the question that names it; empty: nothing
    // What the server has yet to hear, such as a level that is won: calls `then` afterwards. False: nothing.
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
    static inline bool IsLoginSuccess = false; // until the next restart

    // For tasks that belong to no object: they outlive windows, states and restarts.
    static engine::TaskHandle RunTask(engine::Task task);

    // ---- plays; each leaves the windows
    static void StartSinglePlay(int levelId); // from 0
    // The match that MatchInfoKeeper describes. `callback` comes shortly before the intro.
    static void StartChallenge(std::function<void()> callback = {});
    static void StartMatchPlay(); // the same, over HTTP; for makers
    static void StartDrunkBowling();
    static void StartDominoBowling();
    static void StartStrikeMaster();
    static void StartBowlingChallenge(const DailyChallengeCfg& config);
    static void StartTestDataPlay(); // for makers
    static void StartTutorial();
    static void FinishTutorial(); // on to the lobby

    static void ReloadGame(); // back to sign-in; also from within anything that this ends
    static void ReloadWithNotice(std::string text); // and says why, unless the server has closed
    static inline std::string reloadNotice;         // until it is said
    static void QuitGame();

    // ---- leaving what goes on: the game closes, or signs in anew
    // Whoever has something to lose by it holds this.
    [[nodiscard]] static std::shared_ptr<void> Hold(Stake stake);
    static std::string PriceOfLeaving(); // now
    // Calls it once the player has agreed to that; at once where it costs nothing.
    static void AskToLeave(std::function<void()> leave);
    // When the game is to close. The player is asked first where it costs something; whoever closes it again
    // doesn't wait any longer. What the server has yet to hear goes out in any case.
    static bool MayQuit(bool byPlayer = true);
    static inline bool isShutDown = false; // it closes though nobody was asked, such as with the computer
    static void SignInAnew();              // in the same way

private:
    StateManager states{this};
};

}
