// The part of UIManager that dims and covers what lies behind the popup on top, other popups too.
//
// The mask lies right behind that popup. When it has to go on behind another one, the former mask takes over
// in the old place as dark as it was there, and fades while the new one darkens.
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

// Lets `mask` get as dark as `to`, and `former` vanish, so that all below both darkens or brightens evenly.
void FadeMasks(Graphic& mask, Graphic& former, float to) {
    constexpr float kSeconds = 0.15f;
    const float from = 1 - LightThrough(mask) * LightThrough(former);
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

}

void UIManager::PlacePopupMask() {
    constexpr float kDark = 0.8f; // below 1, since FadeMasks divides by the light that passes
    Graphic &mask = *popupMask->rect->graphic, &former = *formerMask->rect->graphic;
    const WindowBase* top = TopPopup(popupWindows);
    const auto isRightBehindTop = [&](const Object& place) {
        return std::ranges::all_of(popupWindows, [&](auto& popup) {
            return !popup || IsAbove(*popup, place) == (popup.Get() == top);
        });
    };
    const bool moves = top && !isRightBehindTop(*popupMask);
    const bool comesOrGoes = mask.touchable != bool(top);
    if (moves) {
        const float dark = mask.color.a, formerDark = former.color.a;
        const bool goesBack = isRightBehindTop(*formerMask); // to where it has just been: both change places
        former.SetAlpha(goesBack ? dark : 1 - LightThrough(mask) * LightThrough(former));
        mask.SetAlpha(goesBack ? formerDark : 0);
        formerMask->SetSiblingIndex(popupMask->SiblingIndex());
        popupMask->SetAsLastSibling(); // or leaving its place would shift the popup's
        popupMask->SetSiblingIndex(top->Owner().SiblingIndex());
    }
    mask.touchable = top;
    if (moves || comesOrGoes) FadeMasks(mask, former, top ? kDark : 0);
    if (comesOrGoes) SignalMgr::Raise<EGameEvent::DisplayPopupMask>(bool(top));
}

}
