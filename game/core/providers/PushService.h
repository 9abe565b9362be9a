// Notifications that servers send to the device. A port brings its own; the desktop gets none.
#pragma once
#include "game/core/providers/Provided.h"

#include <functional>
#include <string>

namespace game {

class PushService : public Provided<PushService> {
public:
    using IdsHandler = std::function<void(const std::string& playerId, const std::string& pushToken)>;

    virtual ~PushService() = default;
    virtual void AskPermission(std::function<void(bool accepted)>) {}
    // Answers on the main thread, with empty texts while there are none.
    virtual void RequestIds(IdsHandler) {}
    virtual void ClearNotifications() {}
    virtual void PauseInAppMessages(bool) {}
};

}
