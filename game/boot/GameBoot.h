// Where the game begins, and what it does when the program is paused or ends. This component lies on an
// object of the first scene, which then stays until the program ends.
#pragma once
#include "engine/base/FileLock.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "game/boot/SavingWatch.h"

#include <memory>

namespace game {

class GameFramework;

class GameBoot final : public engine::Component {
public:
    static GameBoot* Get(); // null before the game has started
    // Locks the folder with the player's data, until the game ends, so that no two games write there. The
    // lock tells whether another game was first. Calling it again gives the same lock or, if the folder
    // wasn't locked, tries anew.
    static const engine::FileLock& LockFolder();

    // ---- switches for makers, which the first scene's layout sets
    bool debugLog = false;   // prints everything in the terminal, not only errors
    bool heartLog = false;   // logs also the requests that are sent again and again
    bool testVideos = false; // there are always videos for a reward, and they count as watched
    COMPONENT_FIELDS()

    void Reload(); // puts a new GameFramework in place of the old one

    void OnAwake() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnApplicationPause(bool paused) override;
    void OnFocus(bool focused) override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    void ProvideTestServices();
    void GiveWay();
    void StartFramework();
    void EndFramework();
    void GetPushUserId();
    void OnIdsAvailable(const std::string& playerId, const std::string& pushToken);

    static inline std::optional<engine::FileLock> folder;
    SavingWatch saving;
    std::shared_ptr<GameFramework> framework; // null if there is another game, which has the folder
    int idAnswers = 0;                        // of the push service, which at first may have no ids
};

engine::Task DelayCall(float delay, std::function<void()> call); // calls after so many seconds of game time

}
