// What players have got is seen, whatever takes the screen before: it is shown after that.
#pragma once
#include "engine/scene/Component.h"

#include <any>
#include <functional>

namespace game {

// On a popup that shows what the player has got.
class ShowsGains final : public engine::Component {
public:
    std::function<std::any()> unseen; // what to open it with again; empty once all has been seen
};

// Calls it when the player is on a page next, away from lanes. It waits through a new sign-in, too.
void ShowUnseen(std::function<void()> show);

}
