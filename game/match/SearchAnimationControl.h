// Faces that run past while the game looks for an opponent, until they slow down on the opponent's. Three
// of its five child objects are seen; whichever leaves the row comes back at the other end with another
// face.
#pragma once
#include "common/records/CommonRecords.h"
#include "game/ui/framework/View.h"

namespace engine {
class Image;
}

namespace game {

class SearchAnimationControl final : public View {
public:
    void Run();
    float StopAt(const PlayerInfo& opponent); // returns the seconds until that face rests in the middle

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Place();
    void ShowNextAvatar(int face);
    engine::Image& Picture(int face) const; // `face`: the child object

    // ---- set by the layout
    float interval = 370; // from one face to the next, in canvas units
    float shrink = 0.63f; // the scale of those at the sides

    std::vector<int> avatars; // all there are, shuffled
    std::size_t next = 0;     // how many of them were shown, round and round
    float passed = 0;         // how many faces have passed the middle since Run
    bool isRunning = false;
};

}
