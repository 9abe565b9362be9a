// A row of stars: the children of its object, as far as the level goes.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class LevelStarView final : public engine::Component {
public:
    void SetLevel(int level);
    void ShowLevelAnim(int level); // plays the transitions on that star

    COMPONENT_FIELDS()

private:
    std::string starBright = "ico-star", starDark = "ico-star-off";
};

}
