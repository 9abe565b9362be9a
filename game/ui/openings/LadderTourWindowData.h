#pragma once

namespace game {

struct LadderTourWindowData {
    int eloId = 0; // the league that is shown first
};

}
