// Popups that open by themselves: gifts, offers, questions. UIManager::OfferNext and OfferInLobby find the
// moment. Each Check function opens its popup if one is due, and returns whether it has.
#pragma once

namespace game {

bool CheckOffers();             // the first that is due of the next three
bool CheckShowSevenDayReward(); // the gift of the day; once after each sign-in
bool CheckGiftBag();
// The shop's next package that hasn't opened by itself yet. `isCounted`: as one of three a day; else it
// follows another package that the player has just closed.
bool CheckDisplayPackage(bool isCounted);

bool CheckLobbyDisplayQuest(); // the first question that is due in the lobby
// Asks about what the player has just seen, unless answered before, once nothing else is to be shown.
void OfferQuestion(int id);

}
