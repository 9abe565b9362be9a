// Notifications that servers send to the device. A port brings its own; the desktop gets none.
#pragma once
#include <functional>
#include <memory>
#include <string>

namespace game {

class PushService {
public:
    using IdsHandler = std::function<void(const std::string& playerId, const std::string& pushToken)>;

    virtual ~PushService() = default;
    virtual bool IsAvailable() const { return false; }
    virtual void AskPermission(std::function<void(bool accepted)>) {}
    virtual void RequestIds(IdsHandler) {
    } // answers on the main thread, with empty texts while there are none
    virtual void ClearNotifications() {}
    virtual void PauseInAppMessages(bool) {}

    static PushService& Instance();
    static void Provide(std::unique_ptr<PushService> service); // null: none again
};

}
