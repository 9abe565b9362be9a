// Shows one of its child objects at a time; the others are switched off. Tabs, buttons and, with `swipes`, a
// finger change it. For cards side by side see Carousel.
#pragma once
#include "engine/canvas/TouchTarget.h"
#include "engine/tween/Tween.h"

namespace game {

class PageDots;
class TabBar;

class PageView final : public engine::TouchTarget {
public:
    engine::Event<int> changing; // the page that begins to come in

    int Current() const { return current; }
    int Count() const;
    void ChangeTo(int page, bool animate = true); // it comes in from the side on which it lies

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnDisable() override; // a page on its way is there at once

    bool TakesPress() const override { return false; }
    bool TakesDrag(engine::Vec2 way) const override;
    void OnDragBegin(const engine::CanvasTouch& touch) override;
    void OnDrag(const engine::CanvasTouch& touch) override;
    void OnDragEnd(const engine::CanvasTouch& touch) override;

private:
    enum Side { Left = -1, None = 0, Right = 1 }; // where the coming page lies; None: it doesn't move

    engine::Object& Page(int index) const { return *Owner().Children().at(std::size_t(index)); }
    void TurnRound(Side from);
    void Change(int page, Side from); // the former page goes to the other side
    void Move(int leaving, int coming, Side from, float pulledBy);
    void ShowCurrent();
    void TellOfChange();
    bool MayTurnTo(int page) const;

    engine::Handle<TabBar> tabs;                // in the order of the pages
    engine::Handle<engine::Object> left, right; // without tabs: push the page to their side, round and round
    engine::Handle<PageDots> dots;
    bool swipes = false;

    int current = 0;
    float grabbedAt = 0; // where a finger has begun to pull
    float pulled = 0;    // how far the page has followed it
    int neighbour = -1;  // the page that it pulls in; -1: none lies there
};

}
