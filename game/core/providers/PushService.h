// The service that brings notifications from servers to the device. A port brings it; the desktop gets none.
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
    // Servers find devices by these ids. A port answers on the main thread, with empty texts if it has none.
    virtual void RequestIds(IdsHandler) {}
    virtual void ClearNotifications() {}
    virtual void PauseInAppMessages(bool) {}
};

}
