#include "game/social/RowBubble.h"

#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

static void PutBesideRow(Object& bubble, const Object& row) {
    constexpr float kGap = 24;
    ApplyStyle(bubble, "bubble-above");
    bubble.rect->Rebuild();
    Object& page = *bubble.Parent();
    const Rect rows = row.rect->LocalRect();
    const auto edge = [&](float y) { return page.ToLocal(row.ToWorld({rows.Center().x, y, 0})); };
    const float above = edge(rows.Max().y).y + kGap;
    const bool fits = above + bubble.rect->Size().y <= page.rect->LocalRect().Max().y;
    if (!fits) ApplyStyle(bubble, "bubble-below");
    bubble.SetLocalPosition({0, fits ? above : edge(rows.Min().y).y - kGap, 0});
}

void ShowBesideRow(BubblePopupWindow& bubble, Object& row) {
    // The function is called before this returns.
    UIManager::Instance().ShowBubblePopupWindow(bubble, [&] { PutBesideRow(bubble.Owner(), row); });
}

}
