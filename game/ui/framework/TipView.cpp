#include "game/ui/framework/TipView.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TipView)
DEFINE_FIELDS(TipView, tipInitPosY, tipOffsetY)

TipView::TipView() : group(this, "."), label(this, "label") {}

void TipView::Show(const std::string& text, bool instantShow) {
    if (instantShow || !Owner().IsActiveSelf())
        ShowNow(text);
    else
        waiting.push_back(text);
}

void TipView::Clear() {
    waiting.clear();
    motion.Kill();
    Owner().SetActive(false);
}

void TipView::ShowNow(const std::string& text) {
    constexpr float kMove = 0.3f, kStay = 2;
    motion.Kill();
    Owner().SetActive(true);
    label->SetText(text);
    auto rise = [this](float from, float to, Ease ease) {
        return Tween::Number(*this, from, to, kMove,
                             [this](float y) {
                                 Owner().rect->SetAnchoredPosition({0, y});
                             })
            .SetEase(ease);
    };
    auto fade = [this](float from, float to) {
        return Tween::Number(*this, from, to, kMove, [this](float alpha) { group->alpha = alpha; });
    };
    group->alpha = 0;
    motion = Sequence::Create(*this);
    motion.Append(rise(tipInitPosY - tipOffsetY, tipInitPosY, Ease::OutCubic))
        .Join(fade(0, 1))
        .AppendInterval(kStay)
        .Append(rise(tipInitPosY, tipInitPosY + tipOffsetY, Ease::InCubic))
        .Join(fade(1, 0));
    motion.OnComplete(Guarded(this, &TipView::ShowNext));
}

void TipView::ShowNext() {
    Owner().SetActive(false);
    if (waiting.empty()) return;
    std::string text = std::move(waiting.front());
    waiting.pop_front();
    ShowNow(text);
}

}
