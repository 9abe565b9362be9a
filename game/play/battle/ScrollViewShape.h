// Small pictures of the racks that a lane may have, one below the other. While a match is being sought they
// run past, and then they stop at the rack that the match has.
#pragma once
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

namespace game {

class UIPinShapePanel;

class ScrollViewShape final : public View {
public:
    static constexpr const char* kCell = "Cell/PinShape";
    // Fills `parent` with a cell for each rack of a lane, also for other windows. Returns the racks' ids.
    static std::vector<int> SetPinShape(engine::Object& parent, int sceneId, const char* cell = kCell);

    void SetPinAnim();              // the racks of the player's lane in the ladder begin to run past
    void SetSinglePinShape(int id); // they stop at this one, which may also be of another lane
    void Dispose();                 // they stop where they are

    COMPONENT_FIELDS()
    void OnUpdate() override;

private:
    void Build();
    void Place();

    float interval = 184;    // canvas units from one to the next
    std::vector<int> shapes; // the racks' ids
    bool isRunning = false;
    float top = 0; // which of them is at the top; after the last one it counts on
    engine::Tween settling;
};

}
