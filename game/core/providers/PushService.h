// Brings notifications from servers to the device. Ports answer on the main thread; the desktop never does.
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
    virtual void RequestIds(IdsHandler) {} // by which servers find the device; empty texts: it has none
    virtual void ClearNotifications() {}
    virtual void PauseInAppMessages(bool) {}
};

}
