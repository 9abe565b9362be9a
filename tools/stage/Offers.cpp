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
    const auto isThere = [] { return IsOfferInFront() || FrontWindow(EWindow::MainPage); };
    if (!stage.RunUntil(isThere, kPatience)) {
        stage.TakePicture("lost");
        return false;
    }
    while (stage.RunUntil(IsOfferInFront, kQuiet)) {
        stage.TakePicture("Offer");
        const char* wayOut = FrontWindow(EWindow::BowlingChallenge) ? "back" : "close"; // the only page
        stage.Tap(PartOf(UIManager::Instance().Front()->Owner(), wayOut)); // the offer is in front
    }
    return FrontWindow(EWindow::MainPage);
}
