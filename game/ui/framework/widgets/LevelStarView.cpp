#include "game/ui/framework/widgets/LevelStarView.h"

#include "engine/canvas/Image.h"
#include "engine/scene/Object.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LevelStarView)
DEFINE_FIELDS(LevelStarView, starBright, starDark)

void LevelStarView::SetLevel(int level) {
    int place = 0;
    for (auto& star : Owner().Children()) {
        star->Need<Image>().SetSprite(place < level ? starBright : starDark);
        place++;
    }
}

void LevelStarView::ShowLevelAnim(int level) {
    SetLevel(level);
    const auto& stars = Owner().Children();
    if (level < 1 || level > int(stars.size())) return;
    auto* transition = stars[std::size_t(level - 1)]->Get<MonoTransition>();
    if (transition) transition->Play();
}

}
