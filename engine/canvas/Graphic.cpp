#include "engine/canvas/Graphic.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace engine {

DEFINE_FIELDS(Graphic, color, tone, touchable)

void Graphic::OnAttach() {
    RectTransform& rect = RectTransform::Of(Owner());
    if (rect.graphic) throw Fault(Concat("\"", Owner().name, "\" has two graphics"));
    rect.graphic = this;
}
void Graphic::OnDetach() {
    if (Owner().rect->graphic == this) Owner().rect->graphic = nullptr; // a second one was refused
}
void Graphic::OnEnable() { GetRect().MarkLayout(); }
void Graphic::OnDisable() { GetRect().MarkLayout(); }

}
