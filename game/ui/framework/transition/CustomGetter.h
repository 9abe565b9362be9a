// Where something moves, fades or grows to, when no layout can know: a component that a transition is linked
// to with `initGetter` or `destGetter`. It is asked each time the transition plays. Transitions of a single
// number use x.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class CustomGetter : public engine::Component {
public:
    virtual engine::Vec3 GetValue() = 0;
};

}
