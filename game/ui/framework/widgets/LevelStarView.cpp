#include "game/ui/framework/widgets/LevelStarView.h"

#include "engine/canvas/Image.h"
#include "engine/scene/Object.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LevelStarView)
DEFINE_FIELDS(LevelStarView, starBright, starDark)

void LevelStarView::SetLevel(int level) {
    for (auto& star : Owner().Children()) star->Need<Image>().SetSprite(level-- > 0 ? starBright : starDark);
}

void LevelStarView::ShowLevelAnim(int level) {
    SetLevel(level);
    if (level < 1 || level > int(Owner().Children().size())) return;
    if (auto* transition = Owner().Children()[std::size_t(level - 1)]->Get<MonoTransition>())
        transition->Play();
}

}
