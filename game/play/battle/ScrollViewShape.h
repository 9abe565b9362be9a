// The racks that a lane may have, one below the other. While a match is being sought they run past, until
// they stop at the one that it has.
#pragma once
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

namespace game {

class UIPinShapePanel;

class ScrollViewShape final : public View {
public:
    // A cell for each rack of a lane, wherever they are wanted. Returns their ids.
    static constexpr const char* kCell = "Cell/PinShape";
    static std::vector<int> SetPinShape(engine::Object& parent, int sceneId, const char* cell = kCell);

    void SetPinAnim();              // those of the lane that the player will be on, running
    void SetSinglePinShape(int id); // of whichever lane
    void Dispose();                 // stays where it is

    COMPONENT_FIELDS()
    void OnUpdate() override;

private:
    void Build();
    void Place();

    float interval = 184; // from one to the next
    std::vector<int> shapes;
    bool isRunning = false;
    float top = 0; // which of them, counted on when they have run through
    engine::Tween settling;
};

}
