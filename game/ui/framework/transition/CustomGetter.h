// A start or end value of a transition that no layout can know, such as where something flies to. A
// transition is linked to such a component by `initGetter` or `destGetter`, and asks it each time it plays.
// Those of a single number use x.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class CustomGetter : public engine::Component {
public:
    virtual engine::Vec3 GetValue() = 0;
};

}
