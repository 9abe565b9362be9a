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
               IsOpen(EWindow::Bonus);
    };
    if (!stage.RunUntil([&] { return isOffer() || IsOpen(EWindow::MainPage); }, kPatience)) return false;
    while (stage.RunUntil(isOffer, kQuiet)) {
        stage.TakePicture("Offer");
        stage.Tap(*UIManager::Instance().Front()->Owner().FindDeep("close"));
    }
    return IsOpen(EWindow::MainPage);
}
