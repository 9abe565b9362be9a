// Where the program begins: on an object of the first scene, which then lasts until the end.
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
    // No two games write there. This one keeps it until it ends.
    static const engine::FileLock& LockFolder();

    // ---- switches of the first scene, for makers
    bool debugLog = false;   // log everything; players log errors only
    bool heartLog = false;   // also the requests that repeat all the time
    bool testVideos = false; // rewarded ones are always there, and count as watched
    COMPONENT_FIELDS()

    void Reload(); // a new GameFramework in place of the old one

    void OnAwake() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnApplicationPause(bool paused) override;
    void OnFocus(bool focused) override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    void GiveWay();
    void StartFramework();
    void EndFramework();
    void GetPushUserId();
    void OnIdsAvailable(const std::string& playerId, const std::string& pushToken);

    static inline std::optional<engine::FileLock> folder;
    SavingWatch saving;
    std::shared_ptr<GameFramework> framework;
    int idAnswers = 0;
};

// Waits for some game time, then calls.
engine::Task DelayCall(float delay, std::function<void()> call);

}
