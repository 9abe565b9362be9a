#include "engine/canvas/CanvasGroup.h"

namespace engine {

REGISTER_COMPONENT(CanvasGroup)
DEFINE_FIELDS(CanvasGroup, alpha, light, tone, interactable, blocksTouches)
REGISTER_COMPONENT(Mask)
DEFINE_FIELDS(Mask, shaped, showsGraphic)

CanvasGroup& CanvasGroup::Of(Object& object) {
    CanvasGroup* group = object.Get<CanvasGroup>();
    return group ? *group : object.Add<CanvasGroup>();
}

}
