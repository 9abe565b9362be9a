#include "game/play/battle/UIRoundPanel.h"

#include "engine/canvas/Canvas.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIRoundPanel)
DEFINE_FIELDS(UIRoundPanel, itemInterval)

static const char* CardStyleOf(UIRoundPanel::Card kind) {
    switch (kind) {
    case UIRoundPanel::Card::Match:
        return "card-match";
    case UIRoundPanel::Card::Level:
        return "card-single";
    case UIRoundPanel::Card::Named:
        break;
    }
    return "card-named";
}

void UIRoundPanel::SetupPanel(int rounds, Card kind) {
    ApplyStyle(Owner(), CardStyleOf(kind));
    const float width = std::min(itemInterval, labels->rect->Size().x / float(rounds));
    DestroyChildren(*labels);
    for (int round = 1; round <= rounds; round++) {
        Object& label = NeedNew("Cell/RoundLabel", *labels);
        label.rect->SetSize({width, label.rect->Size().y});
        label.Need<Text>().SetText(std::to_string(round));
    }
    for (UIScoreRow* row : {local.Get(), remote.Get()}) row->Build(rounds, width);
    remote->Owner().SetActive(kind == Card::Match);
    Slide(kind == Card::Named);          // matches and levels begin with a turn, in which the card is hidden
    Tween::KillAll(card->Owner(), true); // at once
}

void UIRoundPanel::MarkRound(int current, EPlayer thrower) {
    for (int i = 0; i < int(labels->Children().size()); i++)
        ApplyStyle(*labels->Children()[i], i + 1 == current ? "round-label-current" : "round-label");
    for (EPlayer player : kBothPlayers) Row(player).MarkRound(player == thrower ? current : 0);
}

void UIRoundPanel::Slide(bool show) {
    constexpr float kSeconds = 0.25f;
    RectTransform& place = *card->Owner().rect;
    const float besideScreen = (place.Size().x + place.FindCanvas()->Owner().rect->Size().x) / 2;
    // The hidden card stays active, so that its scores go on counting up.
    const auto reveal = [this](bool visible) {
        card->alpha = visible ? 1.f : 0.f;
        card->blocksTouches = visible;
    };
    reveal(true);
    for (auto* button : {&open, &close}) (*button)->Owner().SetActive(false); // they come back at the end
    Tween::KillAll(card->Owner());
    Tween::Anchored(place, {show ? 0 : besideScreen, kKeep}, kSeconds)
        .SetEase(show ? Ease::OutCubic : Ease::InCubic)
        .OnComplete(Guarded(this, [this, reveal, show] {
            reveal(show);
            open->Owner().SetActive(!show);
            close->Owner().SetActive(show);
        }));
}

}
