// Faces that run past while an opponent is being sought, until they slow down on the opponent's.
// Its five children take turns: three are seen.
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
    float StopAt(const PlayerInfo& opponent); // gives the seconds until that face rests in the middle

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Place();
    engine::Image& Picture(int face) const;

    float interval = 370, shrink = 0.63f; // from one to the next; the size of those at the sides
    std::vector<int> avatars;             // shuffled
    std::size_t next = 0;
    float passed = 0; // faces that have, since it began to run
    bool isRunning = false;
};

}
