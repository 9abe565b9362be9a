#include "tools/stage/Offers.h"

#include "game/ui/framework/UIManager.h"

using namespace game;

namespace {

bool IsOpen(EWindow id) {
    const WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable();
}

}

bool RefuseOffers(Stage& stage) {
    constexpr float kPatience = 20, kQuiet = 3;
    const auto isOffer = [] {
        return IsOpen(EWindow::GiftBag) || IsOpen(EWindow::PackagePopup) || IsOpen(EWindow::Quest) ||
               IsOpen(EWindow::SkyFallPackage) || IsOpen(EWindow::PettyWnd) || IsOpen(EWindow::Bonus) ||
               IsOpen(EWindow::BowlingChallenge); // a new day's
    };
    if (!stage.RunUntil([&] { return isOffer() || IsOpen(EWindow::MainPage); }, kPatience)) {
        stage.TakePicture("lost");
        return false;
    }
    while (stage.RunUntil(isOffer, kQuiet)) {
        stage.TakePicture("Offer");
        const bool isPage = IsOpen(EWindow::BowlingChallenge);
        stage.Tap(*UIManager::Instance().Front()->Owner().FindDeep(isPage ? "back" : "close"));
    }
    return IsOpen(EWindow::MainPage);
}
