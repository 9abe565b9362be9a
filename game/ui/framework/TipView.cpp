#include "game/ui/framework/TipView.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"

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

// A window may have a place called "notices", where they cover nothing that has just changed.
Vec2 TipView::FindPlace() const {
    const WindowBase* front = UIManager::Instance().Front();
    const Object* place = front ? front->Owner().FindDeep("notices") : nullptr;
    return place ? Owner().Parent()->ToLocal(place->Position()).XY() : Vec2{0, tipInitPosY};
}

void TipView::ShowNow(const std::string& text) {
    constexpr float kMove = 0.3f, kLeast = 2; // seconds
    constexpr float kBytesRead = 18;          // a second; a letter of Chinese has three
    const float stay = std::max(kLeast, float(text.size()) / kBytesRead);
    const Vec2 place = FindPlace(), way{0, tipOffsetY};
    motion.Kill();
    Owner().SetActive(true);
    label->SetText(text);
    RectTransform& rect = *Owner().rect;
    rect.SetAnchoredPosition(place - way);
    group->alpha = 0;

    motion = Sequence::Create(*this);
    motion.Append(Tween::Anchored(rect, place, kMove).SetEase(Ease::OutCubic))
        .Join(Tween::Fade(*group, 1, kMove))
        .AppendInterval(stay)
        .Append(Tween::Anchored(rect, place + way, kMove).SetEase(Ease::InCubic))
        .Join(Tween::Fade(*group, 0, kMove));
    motion.SetRealTime(); // it also goes during a pause
    motion.OnComplete(Guarded(this, &TipView::ShowNext));
}

void TipView::ShowNext() {
    Owner().SetActive(false);
    if (waiting.empty()) return;
    const std::string text = std::move(waiting.front());
    waiting.pop_front();
    ShowNow(text);
}

}
