// What PettyWnd and PettyExplainWnd share: they sell subscriptions, and lead to the pages about them.
#pragma once
#include "common/records/PurchaseRecords.h"

#include <functional>

namespace engine {
class Button;
}

namespace game {

// Sells the subscription `tier`, Basic or Premium. First it asks the server what the player has by now.
// `isOpen` tells whether the window is still open; `bought` is only called while it is.
void Subscribe(std::function<bool()> isOpen, ESubsriptionType tier, std::function<void()> bought);
std::string SubscriptionPerks(); // what subscribers get, in words

void ShowPrivacyPolicy(); // in the browser, like the terms of use
void ShowTermsOfUse();
// Shows only those of the two buttons that have a page to open.
void OfferPages(engine::Button& privacy, engine::Button& terms);

}
