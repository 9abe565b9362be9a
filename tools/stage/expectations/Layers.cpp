/*
 * Reads what is open from the UI's object tree into a list of names, back to front. AreChanging
 * takes such a list from its caller and compares it with a new one, made after some seconds in a
 * supposed run.
 */
#include "tools/stage/expectations/Layers.h"

#include "engine/base/Log.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/GuideOverlay.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"

using namespace engine;
using namespace game;

namespace {

std::string PageWithInside(const WindowBase& window) {
    std::string name = NameOf(window.WindowId());
    // A controller without a top window adds nothing, so the page may keep its bare name.
    for (const auto* inside : window.Owner().AllInChildren<StackWindowController>(false))
        if (const WindowBase* top = inside->GetTop()) name += Concat(' ', NameOf(top->WindowId()));
    return name;
}

}

Layers SeenLayers() {
    const UIManager& ui = UIManager::Instance(); // which always has "popups" and "bubbles"
    Layers layers;
    if (const WindowBase* top = ui.GetTop()) layers.push_back(PageWithInside(*top));
    for (const WindowBase* popup : ui.Owner().Find("popups")->AllInChildren<WindowBase>(false))
        layers.emplace_back(NameOf(popup->WindowId()));
    if (const auto* guide = GuideOverlay::Current(); guide && guide->IsSeen()) layers.emplace_back("guide");
    if (ui.Owner().GetInChildren<RewardPanel>(false)) layers.emplace_back("rewards");
    // This stays last: RedDots looks at back() to learn whether a bubble is open.
    if (ui.Owner().Find("bubbles")->GetInChildren<BubblePopupWindow>(false)) layers.emplace_back("bubbles");
    return layers;
}

std::string Told(const Layers& layers) {
    std::string told;
    for (const std::string& layer : layers) told += (told.empty() ? "" : ", ") + layer;
    return told;
}

bool AreChanging(const Layers& layers) {
    constexpr float kSoon = 5; // seconds
    // Only the state after those five seconds counts: what comes and goes in between is missed,
    // while a difference from an outdated `layers` counts as a change.
    return SupposeWhether([&] {
        Go(kSoon);
        return SeenLayers() != layers;
    });
}
