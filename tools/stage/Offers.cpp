#include "tools/stage/Offers.h"

#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"

using namespace game;

namespace {

bool IsOfferInFront() {
    constexpr EWindow kOffers[] = {EWindow::GiftBag,         EWindow::PackagePopup, EWindow::Quest,
                                   EWindow::SkyFallPackage,  EWindow::PettyWnd,     EWindow::Bonus,
                                   EWindow::BowlingChallenge}; // that of a new day
    return std::ranges::any_of(kOffers, [](EWindow offer) { return FrontWindow(offer) != nullptr; });
}

}

bool RefuseOffers(Stage& stage) {
    constexpr float kPatience = 20, kQuiet = 3; // seconds until the first, and between two
    constexpr int kMostOffers = 30;
    const auto isThere = [] { return IsOfferInFront() || FrontWindow(EWindow::MainPage); };
    bool isLost = !stage.RunUntil(isThere, kPatience);
    for (int offers = 0; !isLost && stage.RunUntil(IsOfferInFront, kQuiet); offers++) {
        stage.TakePicture("Offer");
        const char* wayOut = FrontWindow(EWindow::BowlingChallenge) ? "back" : "close"; // the only page
        stage.Tap(PartOf(UIManager::Instance().Front()->Owner(), wayOut)); // the offer is in front
        isLost = offers == kMostOffers;
    }
    if (isLost) stage.TakePicture("lost");
    return !isLost && FrontWindow(EWindow::MainPage);
}

bool ReachLobby(Stage& stage) {
    constexpr float kPatience = 20; // seconds
    const auto isThere = [] { return FrontWindow(EWindow::MainPage); };
    return (RefuseOffers(stage) && stage.RunUntil(isThere, kPatience)) || stage.TellMissing("The lobby");
}
