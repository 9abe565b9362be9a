/*
 * Keeps the one push service, which does nothing until Provide brings another.
 */
#include "game/core/services/PushService.h"

namespace game {

namespace {
std::unique_ptr<PushService>& Provided() {
    static std::unique_ptr<PushService> service = std::make_unique<PushService>();
    return service;
}
}

PushService& PushService::Instance() { return *Provided(); }

void PushService::Provide(std::unique_ptr<PushService> service) {
    // Null brings the default back, so Instance can dereference unchecked.
    Provided() = service ? std::move(service) : std::make_unique<PushService>();
}

}
