// One of the two who are about to play, with their club.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

struct PlayerInfo;

class DuelPlayer final : public View {
public:
    void SetPlayer(const PlayerInfo& player);
    engine::Vec3 Place() const { return avatar->Position(); } // in the world, of the picture

private:
    Part<> avatar{this, "avatar"}, club{this, "club"};
    Part<engine::Image> clubIcon{this, "clubIcon"};
    Part<engine::Text> clubName{this, "clubName"}, clubBonus{this, "clubBonus"};
};

}
