// What the game may offer by itself. Each is true when it has opened a popup; UIManager::Follow and
// OfferInLobby find the moment for it.
#pragma once

namespace game {

bool CheckOffers(); // the gift of the day, then bags, then packages
bool CheckShowSevenDayReward();
bool CheckGiftBag();
bool CheckDisplayPackage(bool check); // with `check` three times a day at most
bool CheckLobbyDisplayQuest();
// About what the player has just seen, unless it was answered. Chests come first.
void OfferQuestion(int id);

}
