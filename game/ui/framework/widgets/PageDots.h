// A row of small dots, one for each page; the bright one is seen.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class PageDots final : public engine::Component {
public:
    void Show(int count, int current); // as often as one likes

private:
    int shown = 0, bright = -1;
};

}
