// Faces that run past while the game looks for an opponent, until they slow down on the opponent's. Three
// of its five child objects are seen; whichever leaves comes back at the other end with another face.
#pragma once
#include "common/records/CommonRecords.h"
#include "game/ui/framework/View.h"

namespace game {

class SearchAnimationControl final : public View {
public:
    void Run();
    float StopAt(const PlayerInfo& opponent); // returns the seconds until that face rests in the middle

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;

private:
    static constexpr int kFaces = 5; // the child objects

    void Place();
    // The faces are a ring. They are numbered as they come to the middle, from 0 and round after round.
    engine::Object& Face(int number) const { return *Owner().Children().at(std::size_t(number % kFaces)); }
    void ShowNextAvatar(int number);

    // ---- set by the layout
    float interval = 370; // from one face to the next, in canvas units
    float shrink = 0.63f; // the scale of those at the sides

    std::vector<int> avatars; // all there are (some always are), shuffled
    std::size_t next = 0;     // which of them to show next; after the last comes the first again
    float passed = 0;         // how many faces have passed the middle since Run
    bool isRunning = false;
};

}
