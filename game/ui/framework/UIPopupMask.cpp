// The part of UIManager that dims and covers what lies behind the popup on top, other popups too.
//
// The mask lies right behind that popup. When it moves behind another one, a second mask, `former`, stays in
// its old place: as dark as it was there, it fades out while the first one darkens. The layout has both.
#include "engine/canvas/Graphic.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

bool IsAbove(const WindowBase& popup, const Object& other) {
    return popup.Owner().SiblingIndex() > other.SiblingIndex();
}

const WindowBase* TopPopup(const std::vector<Handle<WindowBase>>& popups) {
    const WindowBase* top = nullptr;
    for (auto& popup : popups)
        if (popup && (!top || IsAbove(*popup, top->Owner()))) top = popup.Get();
    return top;
}

float LightThrough(const Graphic& mask) { return 1 - mask.color.a; }
float DarknessOfBoth(const Graphic& a, const Graphic& b) { return 1 - LightThrough(a) * LightThrough(b); }

// Darkens or brightens `mask`, and lets `former` vanish: all below both changes evenly.
void FadeMasks(Graphic& mask, Graphic& former, bool isOpen) {
    constexpr float kSeconds = 0.15f;
    constexpr float kDark = 0.8f; // below 1, since the light that passes is divided by
    const float to = isOpen ? kDark : 0;
    const float from = DarknessOfBoth(mask, former);
    const bool isMaskAbove = mask.Owner().SiblingIndex() > former.Owner().SiblingIndex();
    Graphic& upper = isMaskAbove ? mask : former;
    Graphic& lower = isMaskAbove ? former : mask;
    const float upperFrom = upper.color.a, upperTo = isMaskAbove ? to : 0;
    const auto show = [=, &upper, &lower](float way) {
        upper.SetAlpha(Lerp(upperFrom, upperTo, way));
        const float wanted = Lerp(from, to, way); // of both together
        lower.SetAlpha(std::max(0.f, 1 - (1 - wanted) / LightThrough(upper)));
    };
    mask.Owner().SetActive(true);
    former.Owner().SetActive(true);
    Tween::KillAll(mask.Owner());
    Tween::Number(mask.Owner(), 0, 1, kSeconds, show).OnComplete([&mask, &former] {
        mask.Owner().SetActive(mask.touchable);
        former.Owner().SetActive(false);
    });
}

// Puts `mask` right behind the popup, and `former` where `mask` was. `goesBack`: `former` has just been
// there, so that both change places.
void MoveMask(Graphic& mask, Graphic& former, const Object& popup, bool goesBack) {
    const float dark = mask.color.a, formerDark = former.color.a;
    former.SetAlpha(goesBack ? dark : DarknessOfBoth(mask, former));
    mask.SetAlpha(goesBack ? formerDark : 0);
    former.Owner().SetSiblingIndex(mask.Owner().SiblingIndex());
    mask.Owner().SetAsLastSibling();                    // or leaving its place would shift the popup's
    mask.Owner().SetSiblingIndex(popup.SiblingIndex()); // which moves up by one
}

}

void UIManager::PlacePopupMask() {
    Graphic &mask = *popupMask->rect->graphic, &former = *formerMask->rect->graphic;
    const WindowBase* top = TopPopup(popupWindows);
    const auto isRightBehindTop = [&](const Object& place) { // below the one on top, above all others
        return std::ranges::all_of(popupWindows, [&](auto& popup) {
            const bool shouldBeAbove = popup.Get() == top;
            return !popup || IsAbove(*popup, place) == shouldBeAbove;
        });
    };
    const bool moves = top && !isRightBehindTop(*popupMask);
    if (moves) MoveMask(mask, former, top->Owner(), isRightBehindTop(*formerMask));
    const bool wasOpen = mask.touchable, isOpen = top; // it takes touches while any popup is open
    mask.touchable = isOpen;
    if (moves || wasOpen != isOpen) FadeMasks(mask, former, isOpen);
    if (wasOpen != isOpen) SignalMgr::Raise<EGameEvent::DisplayPopupMask>(isOpen);
}

}
