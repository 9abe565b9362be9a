// A row of small dots, one for each page of something. The bright one is that of the page which is seen.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class PageDots final : public engine::Component {
public:
    void Show(int count, int current); // cheap if nothing has changed: it may be called in each frame

private:
    int shownCount = 0, shownPage = -1;
};

}
