// Popups that open by themselves: gifts, offers, and questions to the player. Whoever calls these has found
// the moment for it, by UIManager::OfferNext or OfferInLobby. Each Check function opens its popup if one is
// due, and returns whether it has: then the others wait for another time.
#pragma once

namespace game {

bool CheckOffers();             // the first that is due of the next three
bool CheckShowSevenDayReward(); // the gift of the day; once after each sign-in
bool CheckGiftBag();
// The next package of the shop that hasn't opened by itself yet. `isCounted`: only three of these open a day.
// Without it, the popup opens in any case: it follows another package that the player has just closed.
bool CheckDisplayPackage(bool isCounted);

bool CheckLobbyDisplayQuest(); // the first question that is due in the lobby
// Asks this question, about what the player has just seen, unless it was answered before. It waits until
// nothing else is to be shown, such as a chest.
void OfferQuestion(int id);

}
