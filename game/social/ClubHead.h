// What the pages about the player's club have above their lists: its emblem, name, president and notice.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class ClubHead final : public View {
public:
    void Show(); // nothing changes while the player has no club

private:
    Part<engine::Image> emblem{this, "emblem"};
    Part<engine::Text> name{this, "name"}, president{this, "president"}, notice{this, "notice"};
};

}
