// Where the player aims and throws. It takes no gestures yet.
#pragma once
#include "game/ui/framework/View.h"

namespace game {

class BowlingOperationUI final : public View {
public:
    void Hide() { Owner().SetActive(false); }
};

}
