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
    // ---- set by the layout
    engine::Handle<engine::Object> left, right; // buttons to the neighbours
    engine::Handle<PageDots> dots;
    bool wraps = false;        // the cards form a ring; else the row springs back at its ends
    float dim = 1, shrink = 1; // light and size of the neighbours

    // ---- places
    std::vector<engine::RectTransform*> Cards() const;
    float PlaceOf(const engine::RectTransform& card) const; // of its middle, from the middle of the view
    float Step() const;                                     // from one card to the next
    float RingLength() const { return Step() * float(Count()); }
    bool MakeRoom();
    void CloseRing();

    // ---- turning
    void SetUpArrow(engine::Object& arrow, int by);
    void ShowArrow(engine::Object& arrow, int lastCard) const; // the card at which it leads nowhere
    bool IsLocked() const;
    void Turn(int by);
    void GoToCurrent(bool animate);
    void OnDragBegan();
    void OnDragEnded();
    int CardAfterDrag() const; // may be beyond the ends

    // ---- neighbours
    void DrawNeighbours();
    void PutBackNeighbours();

    engine::ScrollView& View() const { return Owner().Need<engine::ScrollView>(); }

    int current = 0;
    float rowAtDragBegin = 0;
    engine::Tween moving; // of the row

    // A card that is drawn closer to the middle than the row has it. PutBackNeighbours comes before all that
    // asks where cards are.
    struct Moved {
        engine::Handle<engine::RectTransform> card;
        float from, to;
    };
    std::vector<Moved> movedCloser;
};

}
