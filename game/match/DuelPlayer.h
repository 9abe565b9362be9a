// One of the two players who are about to meet, in the window that looks for an opponent
// (MatchSearchWindow.cpp): who it is, and the club with its advantage.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

struct PlayerInfo;

class DuelPlayer final : public View {
public:
    void SetPlayer(const PlayerInfo& player);
    engine::Vec3 Place() const { return avatar->Position(); } // where the picture is, in the world

private:
    Part<> avatar{this, "avatar"}, club{this, "club"};
    Part<engine::Image> clubIcon{this, "clubIcon"};
    Part<engine::Text> clubName{this, "clubName"}, clubBonus{this, "clubBonus"};
};

}
