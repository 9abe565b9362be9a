// What the window with the path through all leagues is opened with.
#pragma once

namespace game {

struct LadderTourWindowData {
    int eloId = 0; // row of EloData: the league that is shown first
};

}
