// A bar that says how far the player is from the next level of the season pass.
#pragma once
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/View.h"

namespace game {

class TokenVialityItem final : public View {
public:
    void RefreshItem(bool isAnim); // whether the bar moves there
    // Where points fly to, in the world, and their picture.
    engine::Vec3 GetTargetPos() const { return star->Position(); }
    static const engine::Assets::Sprite& GetVialitySprite() { return GameResManager::GetStarBright(); }

private:
    Part<> star{this, "star"};
    Part<engine::Text> next{this, "next"}, points{this, "progress"};
    Part<engine::Slider> progress{this, "progress"};
};

}
