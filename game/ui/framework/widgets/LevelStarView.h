// A row of stars, the children of its object: as many as the level are bright.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class LevelStarView final : public engine::Component {
public:
    void SetLevel(int level);
    void ShowLevelAnim(int level); // sets it, and plays the transition of the last bright star

    COMPONENT_FIELDS()

private:
    std::string starBright = "ico-star", starDark = "ico-star-off"; // sprites
};

}
