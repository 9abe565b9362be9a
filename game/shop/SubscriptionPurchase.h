// How both windows sell subscriptions.
#pragma once
#include "common/records/PurchaseRecords.h"

#include <functional>

namespace engine {
class Button;
}

namespace game {

// Asks the server first what the player has. `bought` is called unless the window has gone.
void Subscribe(std::function<bool()> isOpen, ESubsriptionType tier, std::function<void()> bought);
std::string SubscriptionPerks();
void ShowPrivacyPolicy();
void ShowTermsOfUse();
void OfferPages(engine::Button& privacy, engine::Button& terms); // those that there are

}
