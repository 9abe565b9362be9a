// Beside a ScrollView that moves sideways: its cards come to rest with one in the middle, and the neighbours
// are seen at the edges. The cards are the children of the scrolled row.
#pragma once
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"

namespace game {

class PageDots;

class Carousel final : public engine::Component {
public:
    static constexpr int kUpdateOrder = 1; // after the ScrollView has moved
    engine::Event<int> changed;            // the card that is, or is going to be, in the middle

    int Current() const { return current; }
    int Count() const { return int(Cards().size()); }
    void ChangeTo(int card, bool animate = true); // also once cards were added

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnLateUpdate() override;

private:
    std::vector<engine::RectTransform*> Cards() const;
    float PlaceOf(const engine::RectTransform& card) const; // of its middle, from the middle of the view
    void GoTo(int card, bool animate);
    void OnDragBegan();
    void OnDragEnded();
    void KeepEnds();
    float Step() const;  // from one card to the next
    float Round() const; // the length of all cards
    void CloseRing();
    void DrawNeighbours();
    void PutBack(); // those that were moved closer
    engine::ScrollView& View() const { return Owner().Need<engine::ScrollView>(); }

    bool IsLocked() const;
    void Turn(int by); // to a neighbour

    engine::Handle<engine::Object> left, right; // buttons; there while there are several cards
    bool wraps = false; // the first card follows the last one. Otherwise it springs back at the ends
    engine::Handle<PageDots> dots;
    float dim = 1, shrink = 1; // light and size of the neighbours
    int current = 0;
    float grabbed = 0;
    engine::Tween moving;

    struct Moved {
        engine::Handle<engine::RectTransform> card;
        float from, to;
    };
    std::vector<Moved> closer;
};

}
