/*
 * Keeps the one object that stands for the device's services, which at first, and after Provide is
 * given null, only logs warnings when asked to share or to open the store page.
 */
#include "game/core/services/NativeServices.h"

#include "game/core/log/GameLog.h"

namespace game {

namespace {
std::unique_ptr<NativeServices>& Provided() {
    static std::unique_ptr<NativeServices> services = std::make_unique<NativeServices>();
    return services;
}
}

NativeServices& NativeServices::Instance() { return *Provided(); }

void NativeServices::Provide(std::unique_ptr<NativeServices> services) {
    // Never stores null, because Instance dereferences without a check.
    Provided() = services ? std::move(services) : std::make_unique<NativeServices>();
}

void NativeServices::Share(const std::string& title, const std::string&) {
    GameLog::LogWarning("This device can't share " + title);
}
void NativeServices::OpenStorePage() { GameLog::LogWarning("This device has no store page"); }

}
